// Brackets UI code that runs outside the host's calls.
#pragma once

#include "Canvas/UI/CanvasUICodeToken.h"
#include "PluginCore/Audio/FloatingPointMode.h"

#include <memory>
#include <optional>

class Plugin;

// Holds the instance's UI lock for the stretch and tells the host of it. Others may keep the token longer
// than the instance lives.
class PluginUICodeToken final : public UI::CanvasUICodeToken {
public:
    PluginUICodeToken(Plugin& owner, std::shared_ptr<Atomic::CriticalSection> lock);

    Atomic::CriticalSection& GetLock() override { return *uiLock; }

    bool IsUIGone() const override;

    // The instance goes away. [main thread]
    void Detach();

private:
    void Enter() override;
    void Leave() override;

    Plugin* instance; // guarded by the lock
    const std::shared_ptr<Atomic::CriticalSection> uiLock;
    std::optional<FloatingPointMode> floatingPointMode;
    bool hostKnows = false; // that the stretch has begun
};
