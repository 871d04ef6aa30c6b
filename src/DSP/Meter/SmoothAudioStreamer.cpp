// Set-up of the one stream.
#include "DSP/Meter/SmoothAudioStreamer.h"

#include "DSP/Element/ElementHost.h"

namespace DSP::Meter {

namespace {

// Hands the passing audio to a StreamState, which sends it through the one stream while somebody
// subscribes. The layout given to the results and the one given to the state have to agree in
// index, channels and block size, so both are built from these constants.
constexpr std::uint32_t streamIndex = 0;
constexpr std::uint32_t blockSize = 1024;
constexpr const char* streamName = "SmoothAudioDataStream";

} // namespace

SmoothAudioStreamer::SmoothAudioStreamer(ElementHost* host, ChannelConfig config, String name,
                                         float sampleRate)
    : ElementDispatcher(host, std::move(name), config, {}, sampleRate),
      stream(*this, streamName,
             [channels = GetChannelCount()](DataStreamResult& result) {
                 result.SetData({{streamIndex, streamName}}, {{streamIndex, channels}}, blockSize);
             }),
      state(stream, {{streamIndex, GetChannelCount()}}, blockSize) {
    nameMap[streamName] = &stream;
    CommitParamRegistrations();
}

void SmoothAudioStreamer::ProcessImpl(std::uint32_t frames, float* const* channels) {
    // Without subscribers the block is dropped before any work is done on it.
    if (stream.HasSubscribers())
        state.StreamBlock({GetChannelCount(), frames, channels}, GetElementHost()->GetSamplePosition());
}

} // namespace DSP::Meter
