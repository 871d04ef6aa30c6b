/*
 * Readies the element set, then remakes what depends on the audio configuration. Processor A
 * survives each Setup, and setupDone fires last, when all is in place.
 */
#include "DSP/Set/Transform/StudioTransformBase.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Set/DSPSetBase.h"

namespace DSP {

void StudioTransformBase::Setup(ChannelConfig config, float sampleRate) {
    GetDSPSet().Initialize(sampleRate, config);
    if (delay)
        delayBuffers.emplace(config, sampleRate, delay->host->GetMaxBlockSize(),
                             static_cast<float>(delay->maxMilliseconds));
    processingMode = UsesModeZero() || modeFlag ? ProcessingMode::Zero : ProcessingMode::Two;
    // Remade only if there is one, so a transform whose MakeProcessorB gave null stays without.
    if (processorB)
        processorB = MakeProcessorB();
    setupDone();
}

void StudioTransformBase::CreateProcessors() {
    processorA = MakeProcessorA();
    processorB = MakeProcessorB();
}

void StudioTransformBase::OnIdle() {
    if (processorB)
        processorB->OnIdle();
}

} // namespace DSP
