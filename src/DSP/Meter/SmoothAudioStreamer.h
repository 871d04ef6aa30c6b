// Publishes the audio that passes through.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/MeterResultDelegate.h"
#include "DSP/Meter/StreamState.h"

namespace DSP::Meter {

// Cuts it into blocks of 1024 frames, whatever the host's block size.
//
// Stream: "SmoothAudioDataStream", which holds one data stream of that name.
class SmoothAudioStreamer final : public ElementDispatcher {
public:
    SmoothAudioStreamer(ElementHost* host, ChannelConfig config, String name, float sampleRate);

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;

private:
    MeterResultDelegate<DataStreamResult> stream;
    StreamState state;
};

} // namespace DSP::Meter
