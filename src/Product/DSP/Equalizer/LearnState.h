// How far an equaliser is with learning: also the choices of its parameter of that name.
#pragma once

namespace OrvelReverb {

enum class LearnState : unsigned { NotLearned, WaitingForAudio, Learning, DidLearn, CouldNotLearn };

// Whatever came of it.
constexpr bool IsFinished(LearnState state) {
    return state == LearnState::DidLearn || state == LearnState::CouldNotLearn;
}

} // namespace OrvelReverb
