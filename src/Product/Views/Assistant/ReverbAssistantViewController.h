// Turns the choices of the reverb assistant into a sound, and lets the equalisers learn one after the other.
#pragma once

#include "Controller/EnumToBool.h"
#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <memory>

namespace Controller {
class FloatParam;
class KeyValueCoding;
} // namespace Controller

namespace OrvelReverb {

enum class AssistantState : unsigned { Closed, Params, Learning };

// Of an equaliser's learner.
enum class LearnState : unsigned { NotLearned, WaitingForAudio, Learning, DidLearn, CouldNotLearn };

enum class AutomaticJobSelectionSize : unsigned { ExtraSmall, Small, Medium, Large, ExtraLarge };

enum class GlobalToneControlTone : unsigned { Neutral, Dark, Bright, Airy };

// What is missing among the values stays out of its work. [main thread]
class ReverbAssistantViewController : noncopyable {
public:
    explicit ReverbAssistantViewController(Controller::KeyValueCoding& values);

    // To the middle of everything, with the sound that belongs to it.
    void resetChoices();

    // From realistic, 0, to dramatic, 1.
    void applySpace(float style) const;
    void applySize(AutomaticJobSelectionSize choice) const;
    void applyTone(GlobalToneControlTone choice) const;

    // For the view's controls.
    Controller::FloatParam* const space;
    Controller::EnumParam* const size;
    Controller::EnumParam* const tone;
    Controller::FloatParam* const dryWet;
    Controller::EnumParam* const state;
    Controller::EnumParam* const preLearnState;
    Controller::EnumParam* const postLearnState;
    std::array<std::shared_ptr<Controller::EnumToBool>, 4> toneChoices; // each on while it is selected

private:
    struct Tail {
        std::array<Controller::FloatParam*, 3> tone;
        Controller::EnumParam* dampingFactor;
    };

    void connectAutoLearnLogic();

    // In the order of the tables.
    std::array<Controller::FloatParam*, 5> levels;
    std::array<Controller::FloatParam*, 9> sizes;
    std::array<Controller::FloatParam*, 9> userBands;
    std::array<Tail, 2> tails;
    Controller::EnumParam* const firstTailType;

    const Tracker tracker; // goes first
};

} // namespace OrvelReverb
