// Brackets UI code that runs outside the host's calls.
#pragma once

#include "Canvas/UI/CanvasUICodeToken.h"
#include "PluginCore/Audio/FloatingPointMode.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <thread>

class Plugin;

// Holds the instance's UI lock for the stretch and tells the host of it. Others may keep the token longer
// than the instance lives.
class PluginUICodeToken final : public UI::CanvasUICodeToken {
public:
    PluginUICodeToken(Plugin& owner, std::shared_ptr<Atomic::CriticalSection> lock);

    Atomic::CriticalSection& GetLock() override { return *uiLock; }

    bool IsUIGone() const override;

    // What a stretch needs besides the lock: onLeave takes it down, also for the time of a call to the host.
    void SetCallbacks(std::function<void()> onEnter, std::function<void()> onLeave);

    // Around a call to the host. They nest: onLeave then runs for each, onEnter only after the outermost.
    // Does nothing outside a stretch of the calling thread.
    void BeginHostCall();
    void EndHostCall();

    // Called when the instance is destroyed. [main thread]
    void Detach();

private:
    void Enter() override;
    void Leave() override;

    bool IsInStretch() const { return stretchThread == std::this_thread::get_id(); }

    Plugin* instance; // guarded by the lock
    const std::shared_ptr<Atomic::CriticalSection> uiLock;
    std::function<void()> enterCallback;
    std::function<void()> leaveCallback;
    std::atomic<std::thread::id> stretchThread{}; // none outside a stretch
    std::uint32_t hostCallDepth = 0;
    std::optional<FloatingPointMode> floatingPointMode;
    bool hostKnows = false; // that the stretch has begun
};
