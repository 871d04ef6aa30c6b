#include "DSP/Set/Transform/StudioTransformBase.h"

#include "DSP/Set/DSPSetBase.h"

namespace DSP {

void StudioTransformBase::Setup(ChannelConfig config, float sampleRate) {
    GetDSPSet().Initialize(sampleRate, config);
    setupDone();
}

} // namespace DSP
