#include "PluginCore/State/StateWatch.h"

#include <utility>

bool StateWatch::TakeChange(const GetContextState& getContextState, bool isEditorOpen) {
    constexpr int passesBetweenLooks = 8; // some quarter of a second
    const bool hasClosed = std::exchange(wasEditorOpen, isEditorOpen) && !isEditorOpen;
    const bool looks = isRestored || hasClosed || (isEditorOpen && ++passes % passesBetweenLooks == 0);
    if (looks) {
        auto state = getContextState();
        hasChanged |= state != former;
        former = std::move(state);
    }
    const bool wasRestored = std::exchange(isRestored, false);
    return std::exchange(hasChanged, false) && !wasRestored;
}
