// What the reverb assistant does to the sound.
#pragma once

#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <array>

namespace Controller {
class EnumParam;
class FloatParam;
class KeyValueCoding;
} // namespace Controller

namespace OrvelReverb {

enum class AssistantState : unsigned { Closed, Params, Learning };

enum class AutomaticJobSelectionSize : unsigned { ExtraSmall, Small, Medium, Large, ExtraLarge };

enum class GlobalToneControlTone : unsigned { Neutral, Dark, Bright, Airy };

// Follows the assistant's values: turns each choice into settings of the elements, and lets the equalisers
// learn one after the other. Missing values are skipped. [main thread]
class ReverbAssistant : noncopyable {
public:
    explicit ReverbAssistant(Controller::KeyValueCoding& values);

    // Off while a saved state is restored, which brings the sound that belongs to the values.
    void SetFollowing(bool follows) { isFollowing = follows; }

    // Sets all choices to medium or neutral, with the sound that belongs to them.
    void resetChoices();

    // From realistic, 0, to dramatic, 1.
    void applySpace(float style) const;
    void applySize(AutomaticJobSelectionSize choice) const;
    void applyTone(GlobalToneControlTone choice) const;

private:
    struct Tail {
        std::array<Controller::FloatParam*, 3> tone;
        Controller::EnumParam* dampingFactor;
    };

    void FindTails(Controller::KeyValueCoding& values);
    void ConnectChoices();
    void connectAutoLearnLogic(Controller::KeyValueCoding& values);

    Controller::FloatParam* const space;
    Controller::EnumParam* const size;
    Controller::EnumParam* const tone;

    // The parameters that the choices set, in the order of the tables.
    std::array<Controller::FloatParam*, 5> levels;
    std::array<Controller::FloatParam*, 9> sizes;
    std::array<Controller::FloatParam*, 9> userBands;
    std::array<Tail, 2> tails;
    Controller::EnumParam* const firstTailType;

    bool isFollowing = true;
    const Tracker tracker; // destroyed first
};

} // namespace OrvelReverb
