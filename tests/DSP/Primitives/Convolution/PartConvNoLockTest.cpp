#include "DSP/Primitives/Convolution/PartConvNoLock.h"

#include "DSP/Primitives/Convolution/DirectConvolution.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using TestSupport::ConvolveAt;
using TestSupport::MakeNoise;

TEST(PartConvNoLock, ConvolvesAtOnceInCallsOfAnyLength) {
    const struct {
        std::uint32_t length, smallestOrder, largestOrder;
    } cases[] = {{1000, 6, 8}, {256, 6, 6}, {1, 5, 9}, {100, 5, 9}, {33, 5, 5}, {700, 4, 7}};

    const auto left = MakeNoise(3000, 1), right = MakeNoise(3000, 2);
    for (const auto& test : cases) {
        const auto first = MakeNoise(test.length, 3), second = MakeNoise(test.length, 4);
        DSP::PartConvNoLock convolver(1000, 2, 2, test.smallestOrder, test.largestOrder);
        convolver.SetupPartitions(test.length);
        const float* const responses[] = {first.data(), second.data()};
        convolver.SetImpulseResponse(responses);

        std::vector<float> outputs[4];
        for (auto& output : outputs)
            output.assign(left.size(), 0);
        const std::uint32_t sizes[] = {1, 63, 64, 700, 5, 0, 33, 128, 2};
        std::size_t call = 0;
        for (std::uint32_t done = 0; done < left.size(); ++call) {
            const auto count = std::min(sizes[call % std::size(sizes)], std::uint32_t(left.size()) - done);
            const float* const input[] = {left.data() + done, right.data() + done};
            float* const firstOut[] = {outputs[0].data() + done, outputs[1].data() + done};
            float* const secondOut[] = {outputs[2].data() + done, outputs[3].data() + done};
            float* const* const out[] = {firstOut, secondOut};
            TestSupport::RealtimeGuard guard;
            convolver.Process(count, input, out);
            EXPECT_STREQ(guard.Violation(), nullptr);
            done += count;
        }
        for (std::size_t n = 0; n < left.size(); n += 7) {
            ASSERT_NEAR(outputs[0][n], ConvolveAt(left, first, n), 2e-4) << test.length << ' ' << n;
            ASSERT_NEAR(outputs[1][n], ConvolveAt(right, first, n), 2e-4) << test.length << ' ' << n;
            ASSERT_NEAR(outputs[3][n], ConvolveAt(right, second, n), 2e-4) << test.length << ' ' << n;
        }
    }
}

TEST(PartConvNoLock, KeepsItsSoundWhenTheResponseChanges) {
    DSP::PartConvNoLock convolver(64, 1, 1, 3, 4);
    std::vector<float> response(40);
    response[0] = 1;
    response[30] = 0.5f;
    const auto load = [&] {
        const float* const responses[] = {response.data()};
        convolver.SetImpulseResponse(responses);
    };
    convolver.SetupPartitions(40);
    load();
    std::vector<float> buffer(40);
    float* const channel[] = {buffer.data()};
    float* const* const output[] = {channel};

    buffer[0] = 1;
    convolver.Process(16, channel, output);
    response[0] = 2;
    load();
    std::fill(buffer.begin(), buffer.end(), 0.0f);
    buffer[0] = 1;
    const auto input = buffer;
    const float* const source[] = {input.data()};
    convolver.Process(40, source, output, true); // adds to what is there
    EXPECT_NEAR(buffer[0], 3, 1e-6);
    EXPECT_NEAR(buffer[14], 0.5, 1e-6);
    EXPECT_NEAR(buffer[30], 0.5, 1e-6);

    convolver.Process(1, source, output);
    convolver.Reset();
    std::fill(buffer.begin(), buffer.end(), 0.0f);
    convolver.Process(40, channel, output);
    for (const float sample : buffer)
        EXPECT_EQ(sample, 0);
}

} // namespace
