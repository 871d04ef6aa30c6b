// Arguments of the console's parameter commands that are missing or contradict each other.
#pragma once

#include "VyxBase/Util/BasicError.h"

namespace ConsoleCommand {

// New errors come from the named functions, since the constructor is private. Each needs a code of
// its own.
class ParseCommandParamArgsError : public Util::BasicError<ParseCommandParamArgsError> {
public:
    static ParseCommandParamArgsError MissingSeed() {
        return {1, "When comparing to a seed, a random seed must be given. We have a seed need that you need "
                   "to feed, agreed?"};
    }

    // For `scramble 3x 7`, where 7 is read as the seed.
    static ParseCommandParamArgsError SeedForRepetitions() {
        return {2, "When scrambling params with more than one repetition, don't provide a seed. Your seed "
                   "greed cannot proceed!"};
    }

private:
    // Not explicit, because the functions above return a braced list that is converted by it.
    ParseCommandParamArgsError(int errorCode, const char* errorMessage)
        : BasicError("ConsoleCommand::ParseCommandParamArgsError", errorCode, errorMessage) {}
};

} // namespace ConsoleCommand
