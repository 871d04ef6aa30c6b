#include "DSP/Primitives/Convolution/PartConv.h"

#include "DSP/Primitives/Convolution/DirectConvolution.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

namespace {

using TestSupport::ConvolveAt;
using TestSupport::MakeNoise;

TEST(PartConv, ConvolvesWithoutLatency) {
    const struct {
        std::uint32_t length, blockSize, frames;
    } cases[] = {{1, 64, 64},    {60, 64, 17},      {64, 64, 64},       {65, 64, 64},  {300, 64, 64},
                 {2000, 64, 64}, {20000, 100, 100}, {5000, 1024, 1024}, {9000, 16, 16}};

    for (const auto& test : cases) {
        const auto left = MakeNoise(test.length, 1), right = MakeNoise(test.length, 2);
        PartConv convolver;
        convolver.Initialize(3, 48000, test.blockSize);
        const float* const responses[] = {left.data(), right.data()};
        convolver.SetImpulseResponse(responses, test.length, 2);

        const auto input = MakeNoise(test.length + 3000, 3);
        std::vector<float> output[3]{input, input, input};
        for (std::size_t done = 0; done + test.frames <= input.size(); done += test.frames) {
            float* channels[] = {output[0].data() + done, output[1].data() + done, output[2].data() + done};
            TestSupport::RealtimeGuard guard;
            convolver.Process(channels, test.frames, channels);
            ASSERT_STREQ(guard.Violation(), nullptr);
        }
        const auto whole = input.size() / test.frames * test.frames;
        for (std::size_t n = 0; n < whole; n += 37) {
            const double expected = ConvolveAt(input, right, n);
            ASSERT_NEAR(output[0][n], ConvolveAt(input, left, n), 1e-3) << test.length << ' ' << n;
            ASSERT_NEAR(output[1][n], expected, 1e-3) << test.length << ' ' << n;
            ASSERT_NEAR(output[2][n], expected, 1e-3) << test.length << ' ' << n;
        }
    }
}

TEST(PartConv, KeepsItsSoundOnlyWhileTheSizesStay) {
    std::vector<float> response(40);
    const auto load = [&](PartConv& convolver) {
        const float* const responses[] = {response.data()};
        convolver.SetImpulseResponse(responses, 40, 1);
    };
    PartConv convolver;
    response[20] = 1;
    load(convolver);
    convolver.Initialize(1, 48000, 8);
    std::vector<float> buffer{1, 0, 0, 0, 0, 0, 0, 0, 0};
    float* channels[] = {buffer.data()};
    convolver.Process(channels, 8, channels);
    response[20] = 0;
    load(convolver);
    for (int i = 0; i < 2; ++i)
        convolver.Process(channels, 8, channels);
    EXPECT_EQ(buffer[4], 0); // the new response came first

    response[1] = 1;
    load(convolver);
    buffer = {0, 0, 0, 0, 0, 0, 0, 1, 0};
    convolver.Process(channels, 8, channels);
    std::fill(buffer.begin(), buffer.end(), 0.0f);
    auto next = buffer;
    float* nextChannels[] = {next.data()};
    convolver.Process(nextChannels, 0, nextChannels);
    convolver.Process(nextChannels, 8, nextChannels);
    EXPECT_NEAR(next[0], 1, 1e-6);
    next[7] = 1;
    convolver.Process(nextChannels, 8, nextChannels);
    convolver.Process(channels, 9, channels); // another size starts over
    for (const float sample : buffer)
        EXPECT_EQ(sample, 0);
}

} // namespace
