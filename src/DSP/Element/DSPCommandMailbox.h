// Where commands for an element are posted.
#pragma once

namespace DSP {

class DSPCommand;

class DSPCommandMailbox {
public:
    virtual ~DSPCommandMailbox() = default;

    // Takes ownership. Runs the command at once if no audio has been processed lately, else before the next
    // block, or in an idle pass if none comes. [main thread]
    virtual void PostCommand(DSPCommand* command) = 0;
};

} // namespace DSP
