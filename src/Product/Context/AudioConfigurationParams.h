// Shows the current audio configuration as parameters.
#pragma once

#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

namespace DSP {
class DSPSetBase;
}

namespace OrvelReverb {

// [main thread]
class AudioConfigurationParams {
public:
    explicit AudioConfigurationParams(const DSP::DSPSetBase& set);

    // Updates the parameters after the host has reconfigured the elements.
    void Update(const DSP::DSPSetBase& set);

    Controller::FloatParam& GetSamplingRate() { return samplingRate; }

    Controller::EnumParam& GetChannelConfig() { return channelConfig; }

private:
    Controller::FloatParamMemory samplingRate;
    Controller::EnumParamMemory channelConfig; // its values are the host's codes
};

} // namespace OrvelReverb
