// Notices when something saved has changed that the host doesn't know as a parameter.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <functional>

// A restored state is no change, nor is what follows from it. [UI side]
class StateWatch {
public:
    void OnHiddenParamChanged() { hasChanged = true; }

    void OnStateRestored() { isRestored = true; }

    using GetContextState = std::function<Util::TypedDictionary()>;

    // In each idle pass. Only an editor changes the context's part of the state.
    bool TakeChange(const GetContextState& getContextState, bool isEditorOpen);

private:
    bool hasChanged = false;
    bool isRestored = true; // or new
    bool wasEditorOpen = false;
    int passes = 0;
    Util::TypedDictionary former;
};
