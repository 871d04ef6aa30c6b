// Where commands for an element are posted.
#pragma once

namespace DSP {

class DSPCommand;

class DSPCommandMailbox {
public:
    virtual ~DSPCommandMailbox() = default;

    // Takes ownership. Runs the command at once when no audio is being processed, else before the next
    // block. [main thread]
    virtual void PostCommand(DSPCommand* command) = 0;
};

} // namespace DSP
