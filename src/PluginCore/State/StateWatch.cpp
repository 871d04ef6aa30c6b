/*
 * Finds unsaved changes by comparing the context's state with the one last seen, and combines them
 * with the flag for hidden parameters.
 */
#include "PluginCore/State/StateWatch.h"

#include <utility>

void StateWatch::OnStateSaved(Util::TypedDictionary contextState) {
    hasChanged = false;
    former = std::move(contextState);
}

bool StateWatch::TakeChange(const GetContextState& getContextState, bool isEditorOpen) {
    constexpr std::chrono::milliseconds betweenLooks(250);
    const auto now = std::chrono::steady_clock::now();
    const bool hasClosed = std::exchange(wasEditorOpen, isEditorOpen) && !isEditorOpen;
    if (isRestored || hasClosed || (isEditorOpen && now - lastLook >= betweenLooks)) {
        lastLook = now;
        auto state = getContextState();
        hasChanged |= state != former;
        former = std::move(state);
    }
    // Both flags are used up here, so the pass after a restore renews former but reports nothing.
    const bool wasRestored = std::exchange(isRestored, false);
    return std::exchange(hasChanged, false) && !wasRestored;
}
