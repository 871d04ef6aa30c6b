// A piece of work that the UI side sends to an element's processing side and gets back.
#pragma once

#include "VyxBase/Util/Types.h"

namespace DSP {

// Made with new on the UI side and owned by the element from posting on. Only one side at a time uses a
// command, except that the UI side may cancel it at any time. It is always deleted on the UI side.
class DSPCommand : public noncopyable {
public:
    virtual ~DSPCommand() = default;

    // Runs on the audio side, under the processing lock: no allocation, no waiting, nothing destroyed. False
    // ends the command, true keeps it for its UI step.
    virtual bool Execute() = 0;

    // Runs after the command has come back. True sends it to the audio side once more.
    virtual bool ExecuteOnUIThread() { return false; }

    // Ends the command when it next comes back. One on its way to the audio side still executes: dropping
    // it would lose the change that it carries.
    virtual void Cancel() { cancelled = true; }

    bool IsPending() const { return pending; }

private:
    friend class CommandQueues;

    bool pending = true;
    bool cancelled = false;
    DSPCommand* nextKept = nullptr; // links the commands that found the way back full
};

} // namespace DSP
