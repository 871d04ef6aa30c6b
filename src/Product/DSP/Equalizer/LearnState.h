// How far an equaliser's learning has got. Also the choices of its parameter of that name.
#pragma once

namespace OrvelReverb {

enum class LearnState : unsigned { NotLearned, WaitingForAudio, Learning, DidLearn, CouldNotLearn };

// Whether learning has ended, successfully or not.
constexpr bool IsFinished(LearnState state) {
    return state == LearnState::DidLearn || state == LearnState::CouldNotLearn;
}

} // namespace OrvelReverb
