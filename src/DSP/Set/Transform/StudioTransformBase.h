// The base of transforms for studio effects: block processing in three stages, and buffers for latency.
#pragma once

#include "DSP/Primitives/DataTail.h"
#include "DSP/Primitives/MultichannelBuffer.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "VyxBase/Util/Object.h"

#include <memory>
#include <vector>

namespace DSP {

class DelayLine;

class StudioTransformBase : public Object, public TransformBase {
public:
    StudioTransformBase(TransformOwner* owner, std::uint32_t maxLatencyMs,
                        std::vector<String> paramListResources);
    ~StudioTransformBase() override;

    std::uint32_t GetLatency() const override { return latency; }

    Connectable<>& GetTransportSignal() { return transport; }

    Connectable<>& GetStateSaveSignal() { return stateSave; }

    Connectable<>& GetSetupDoneSignal() { return setupDone; }

    void OnTransportQueried() override { transport(); }

    void OnBeforeStateSave() override { stateSave(); }

protected:
    // [audio thread]
    virtual void PreProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {}

    virtual void ProcessAudio(std::uint32_t frames, float* const* channels) = 0;

    virtual void PostProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {
    }

    // Sets up the element set and the buffers below.
    void Setup(ChannelConfig config, float sampleRate) override;
    void ProcessBlock(std::uint32_t frames, float* const* channels) final;

    void OnReset() override { resetPending = true; }

    // For ProcessAudio.
    DataTail tailA;
    DataTail tailB;
    MultichannelBuffer<float> latencyBuffer;            // as long as the maximum latency
    std::vector<std::shared_ptr<DelayLine>> delayLines; // one for each host channel
    std::uint32_t latency = 0;
    bool resetPending = true;

private:
    const std::uint32_t maxLatencyMs;
    Signal<> transport;
    Signal<> stateSave;
    Signal<> setupDone;
};

} // namespace DSP
