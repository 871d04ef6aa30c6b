/*
 * Sets up and takes down what a stretch of UI code needs. Enter tells the host, locks, runs the
 * callback and sets the floating-point mode; Leave undoes this in reverse order. BeginHostCall and
 * EndHostCall suspend the callback's part for a call to the host, and Detach cuts the tie to the
 * instance.
 */
#include "PluginCore/Editor/PluginUICodeToken.h"

#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"

#include <mutex>
#include <utility>

PluginUICodeToken::PluginUICodeToken(Plugin& owner, std::shared_ptr<Atomic::CriticalSection> lock)
    : instance(&owner), uiLock(std::move(lock)) {}

bool PluginUICodeToken::IsUIGone() const { return !instance || instance->GetEditor().IsRebuildPending(); }

void PluginUICodeToken::Enter() {
    // The host hears of the stretch outside the lock, unless the caller holds that already, as timers do.
    hostKnows = instance;
    if (instance)
        instance->CallHost(HostCall::UICodeEntered, 1, nullptr);
    uiLock->Lock();
    if (enterCallback)
        enterCallback();
    floatingPointMode.emplace();
    hostCallDepth = 0;
    stretchThread = std::this_thread::get_id();
}

void PluginUICodeToken::Leave() {
    stretchThread = std::thread::id();
    floatingPointMode.reset();
    if (leaveCallback)
        leaveCallback();
    uiLock->Unlock();
    // If Detach ran during the stretch, it has already told the host and cleared the flag, so the
    // null instance isn't used here.
    if (std::exchange(hostKnows, false))
        instance->CallHost(HostCall::UICodeLeft, 1, nullptr);
}

void PluginUICodeToken::SetCallbacks(std::function<void()> onEnter, std::function<void()> onLeave) {
    enterCallback = std::move(onEnter);
    leaveCallback = std::move(onLeave);
}

void PluginUICodeToken::BeginHostCall() {
    if (!IsInStretch())
        return;
    ++hostCallDepth;
    if (leaveCallback)
        leaveCallback();
}

void PluginUICodeToken::EndHostCall() {
    // Only the stretch's own thread counts down, matching BeginHostCall.
    if (IsInStretch() && --hostCallDepth == 0 && enterCallback)
        enterCallback();
}

void PluginUICodeToken::Detach() {
    const std::lock_guard lock(*uiLock);
    // An instance may be deleted by its own UI code.
    if (std::exchange(hostKnows, false))
        instance->CallHost(HostCall::UICodeLeft, 1, nullptr);
    instance = nullptr;
}
