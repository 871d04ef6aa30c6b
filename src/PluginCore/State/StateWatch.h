// Notices when something saved has changed that the host doesn't know as a parameter.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <chrono>
#include <functional>

// A restored state is no change, nor is what follows from it. [UI side]
class StateWatch {
public:
    void OnHiddenParamChanged() { hasChanged = true; }

    void OnStateRestored() { isRestored = true; }

    // The host has all that there is, with this as the context's part.
    void OnStateSaved(Util::TypedDictionary contextState);

    using GetContextState = std::function<Util::TypedDictionary()>;

    // In each idle pass. The context's part of the state is changed in an editor, and hardly elsewhere: by
    // the host, which names the track, or by another instance. That is noticed when the next editor is open.
    bool TakeChange(const GetContextState& getContextState, bool isEditorOpen);

private:
    bool hasChanged = false;
    bool isRestored = true; // or new
    bool wasEditorOpen = false;
    std::chrono::steady_clock::time_point lastLook;
    Util::TypedDictionary former;
};
