// The editor's and the assistant's own values, apart from those of the sound.
#pragma once

#include <memory>

namespace Controller {
class SerializedParamsHolder;
}

namespace OrvelReverb {

// Saved with the instance's state, except for the features.
std::unique_ptr<Controller::SerializedParamsHolder> MakeGlobalUIParams();
std::unique_ptr<Controller::SerializedParamsHolder> MakeAssistantParams();
std::unique_ptr<Controller::SerializedParamsHolder> MakeFeatureParams();

} // namespace OrvelReverb
