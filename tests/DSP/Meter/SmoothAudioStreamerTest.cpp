/*
 * Checks how audio is cut into fixed blocks and sent to listeners as data stream results. The
 * samples are numbered, so a value in a result tells which input sample it came from and shows
 * gaps, shifts or swapped channels at once. The first test goes through the whole streamer, the
 * second works on the stream state with its delay and decimation, and the third looks at the
 * buffers of a single result.
 */
#include "DSP/Meter/SmoothAudioStreamer.h"

#include "Listener.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

namespace {

using DSP::Meter::DataStreamResult;
using TestSupport::Block;

TEST(SmoothAudioStreamer, CutsTheAudioIntoBlocks) {
    // Smaller than the 1024 frames of a result, not a divisor of it, and larger than it.
    for (const std::uint32_t blockSize : {256u, 1000u, 4096u}) {
        TestSupport::RecordingElementHost host;
        host.processingActive = true;
        DSP::Meter::SmoothAudioStreamer streamer(&host, DSP::ChannelConfig::Stereo, "Streamer", 48000.5f);
        Listener<DataStreamResult> listener(streamer, "SmoothAudioDataStream");
        Block block(2, blockSize);
        // Lets the audio side learn of the listener before sample 1 arrives, since the first
        // result has to begin there.
        streamer.Process(0, nullptr);
        streamer.ProcessReturnedCommands();

        std::int64_t position = 500;
        for (int value = 1; value < 20000;) {
            host.samplePosition = position;
            for (std::uint32_t n = 0; n < blockSize; ++n, ++value) {
                // The right side carries the negative number, so mixed-up channels would show.
                // Numbers this small are exact as floats.
                block[0][n] = float(value);
                block[1][n] = float(-value);
            }
            position += blockSize;
            {
                TestSupport::RealtimeGuard guard(true);
                block.Process(streamer);
                EXPECT_STREQ(guard.Violation(), nullptr);
            }
            EXPECT_EQ(block[0][0], float(value - int(blockSize))); // the audio stays as it is
            streamer.ProcessReturnedCommands();
        }
        ASSERT_GE(listener.results.size(), 16u);
        std::int64_t first = 1;
        for (const auto& result : listener.results) {
            const auto view = result.GetNamedViews().at("SmoothAudioDataStream");
            ASSERT_EQ(view.GetChannelCount(), 2u);
            ASSERT_EQ(view.GetFrames(), 1024u);
            EXPECT_EQ(view.GetChannel(0)[0], float(first));
            EXPECT_EQ(view.GetChannel(1)[1023], float(-first - 1023));
            // Sample 1 was played at position 500, so sample first belongs at first + 499.
            EXPECT_EQ(result.time, first + 499);
            first += 1024;
        }
    }
}

TEST(StreamState, DelaysStreamsAndKeepsOneBlockOfSeveral) {
    TestSupport::RecordingElementHost host;
    TestSupport::GainElement element(&host);
    // Key 0 has two channels and key 4 has one, laid out one after the other as channels 0, 1 and
    // 2 of the block.
    const std::map<std::uint32_t, std::uint32_t> channels{{0, 2}, {4, 1}};
    DSP::Meter::MeterResultDelegate<DataStreamResult> delegate(
        element, "", [&](DataStreamResult& result) { result.SetData({{0, "a"}, {4, "b"}}, channels, 4); });
    delegate.SetDecimationFactor(2);
    DSP::Meter::StreamState state(delegate, channels, 4);
    state.SetDelay(4, 3);
    state.alignmentOffset = 10;
    state.resultTag = 6;
    // Subscribes before processing is switched on. No Process call comes before StreamBlock, so
    // the flow has to be running by then.
    Listener<DataStreamResult> listener(delegate);
    host.processingActive = true;

    Block block(3, 8);
    for (std::uint32_t n = 0; n < 8; ++n)
        for (std::uint32_t c = 0; c < 3; ++c)
            block[c][n] = float(100 * c + n + 1);
    // 8 frames make two blocks of 4, and a decimation factor of 2 keeps the second. It starts at
    // frame 4, and the alignment offset takes off 10, so its time is -6.
    state.StreamBlock({3, 8, block.GetChannels()}, 0);
    element.Process(0, nullptr);
    element.ProcessReturnedCommands();

    ASSERT_EQ(listener.results.size(), 1u);
    EXPECT_EQ(listener.results[0].time, 4 - 10);
    EXPECT_EQ(listener.results[0].tag, 6u);
    const auto views = listener.results[0].GetNamedViews();
    EXPECT_EQ(views.at("a").GetChannel(0)[0], 5);
    EXPECT_EQ(views.at("a").GetChannel(1)[3], 108);
    // Frame 4 delayed by 3 is frame 1, whose value is 200 + 1 + 1 = 202.
    EXPECT_EQ(views.at("b").GetChannel(0)[0], 202);
    // The delay works in place: the caller's channel now starts with three zeros.
    EXPECT_EQ(block[2], (std::vector<float>{0, 0, 0, 201, 202, 203, 204, 205}));
}

TEST(DataStreamResult, KeepsItsBuffersWhenSetUpAgain) {
    DataStreamResult result;
    result.SetData({{0, "a"}, {1, "a"}}, {{0, 2}, {1, 1}}, 256);
    EXPECT_EQ(result.GetDataSize(), 768u);
    // Four channels would need 1024 samples, but the buffers from the first call stay: (2 + 1) *
    // 256 = 768, and key 0 still shows two channels.
    result.SetData({{0, "a"}, {1, "a"}}, {{0, 4}}, 256);
    EXPECT_EQ(result.GetDataSize(), 768u);
    EXPECT_EQ(result.GetNamedViews().size(), 1u);
    EXPECT_EQ(result.GetNamedViews().at("a").GetChannelCount(), 2u);

    // Key 9 was never set up. Its view is empty and takes no data, yet from then on GetNamedViews
    // throws, as 9 has no name.
    EXPECT_EQ(result.GetBufferView(9).GetChannelCount(), 0u);
    EXPECT_EQ(result.GetDataSize(), 768u);
    EXPECT_THROW(result.GetNamedViews(), std::out_of_range);
}

} // namespace
