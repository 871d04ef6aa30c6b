// Notices when something saved has changed that the host doesn't know as a parameter.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <chrono>
#include <functional>

// A restored state isn't a change, nor is what follows from it. [UI side]
class StateWatch {
public:
    void OnHiddenParamChanged() { hasChanged = true; }

    void OnStateRestored() { isRestored = true; }

    // The host has saved everything, with this as the context's part.
    void OnStateSaved(Util::TypedDictionary contextState);

    using GetContextState = std::function<Util::TypedDictionary()>;

    // Asked in each idle pass. Without an editor the context's part of the state rarely changes: only when
    // the host names the track, or another instance changes it. That is noticed once an editor is open.
    bool TakeChange(const GetContextState& getContextState, bool isEditorOpen);

private:
    bool hasChanged = false;
    bool isRestored = true; // or new
    bool wasEditorOpen = false;
    std::chrono::steady_clock::time_point lastLook;
    Util::TypedDictionary former;
};
