// The parameters that the reverb assistant's view binds its controls to, and the states that it shows.
#pragma once

#include "Controller/EnumToBool.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <memory>

namespace Controller {
class FloatParam;
class KeyValueCoding;
} // namespace Controller

namespace OrvelReverb {

// Missing parameters are null; the others must outlive this object. [main thread]
class ReverbAssistantViewController : noncopyable {
public:
    explicit ReverbAssistantViewController(Controller::KeyValueCoding& values);

    Controller::FloatParam* const space;
    Controller::EnumParam* const size;
    Controller::FloatParam* const dryWet;
    std::array<std::shared_ptr<Controller::EnumToBool>, 4> toneChoices; // each on while it is selected

    Controller::EnumParam* const state;
    Controller::EnumParam* const preLearnState;
    Controller::EnumParam* const postLearnState;
};

} // namespace OrvelReverb
