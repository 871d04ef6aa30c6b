// The values that the editor and the assistant keep apart from the sound.
#pragma once

#include <memory>

namespace Controller {
class SerializedParamsHolder;
}

namespace OrvelReverb {

// Saved with the instance's state, but for the features.
std::unique_ptr<Controller::SerializedParamsHolder> MakeGlobalUIParams();
std::unique_ptr<Controller::SerializedParamsHolder> MakeAssistantParams();
std::unique_ptr<Controller::SerializedParamsHolder> MakeFeatureParams();

} // namespace OrvelReverb
