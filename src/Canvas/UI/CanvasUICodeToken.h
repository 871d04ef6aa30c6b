// The shared lifetime token of a plug-in's UI side, entered around every stretch of UI code.
#pragma once

#include "Platform/Base/RunLoopLock.h"
#include "VyxBase/Util/Types.h"

#include <atomic>
#include <cstdint>

namespace Atomic {
class CriticalSection;
}

namespace UI {

// Timers, windows and the product's context hold it, some of them longer than the plug-in instance lives.
class CanvasUICodeToken : public Platform::RunLoopLock, public noncopyable {
public:
    // The lock under which all UI code of the instance runs.
    virtual Atomic::CriticalSection& GetLock() = 0;
    // Whether the UI is about to be rebuilt or has no instance any more: then it isn't drawn.
    virtual bool IsUIGone() const = 0;

    // Stretches of UI code nest. Hold the main lock, or two threads could share one.
    void BeginStretch();
    void EndStretch();

    class Stretch : noncopyable {
    public:
        explicit Stretch(CanvasUICodeToken& uiToken) : token(uiToken) { token.BeginStretch(); }

        ~Stretch() { token.EndStretch(); }

    private:
        CanvasUICodeToken& token;
    };

    bool IsEntered() const { return entries != 0; }

    Levels GiveUp() final;
    void TakeBack(Levels levels) final;

private:
    // Called at the outermost entry and exit.
    virtual void Enter() = 0;
    virtual void Leave() = 0;

    std::atomic<std::uint32_t> entries = 0;
};

} // namespace UI
