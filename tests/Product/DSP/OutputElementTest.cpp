/*
 * Feeds a constant wet signal of 1 and a constant dry one of 3 through the output stage, so that
 * each output sample directly shows the mix and the gain in force. At 0 dB the output is 3 minus
 * twice the wet share: 3 when dry, 2 at half, 1 when wet. The tests set a parameter, run blocks
 * and follow how the output moves to its new value, which it takes at once at the start and glides
 * to later.
 */
#include "Product/DSP/OutputElement.h"

#include "Product/DSP/Signal.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

#include <iterator>

namespace OrvelReverb {
namespace {

using testing::Each;
using testing::FloatNear;
using TestSupport::Signal;

class OutputElementTest : public testing::Test {
protected:
    void Set(const char* param, DSP::ParamValueVariant value) {
        output.SetParamByName(DSP::ElementThreadID::UI, param, value);
    }

    // Mixes wet samples of 1 with dry ones of 3.
    Signal Mix(std::uint32_t frames, bool hasDry = true) {
        Signal wet(2, std::vector<float>(frames, 1));
        const std::vector<float> dry(frames, 3);
        const float* const dryChannels[] = {dry.data(), dry.data()};
        // The view points at a vector that ends with this call, so it is handed over anew for each
        // block.
        if (hasDry)
            output.SetDryInput(DSP::MultichannelBufferView<const float>(2, frames, dryChannels));
        TestSupport::Process(output, wet, frames);
        EXPECT_EQ(wet[0], wet[1]);
        return wet;
    }

    TestSupport::RecordingElementHost host;
    OutputElement output{&host, DSP::ChannelConfig::Stereo, "OutputElement", 48000};
};

TEST_F(OutputElementTest, GlidesToANewMixWithinTwoMilliseconds) {
    constexpr std::uint32_t glide = 96, length = 4096;
    // Sets the mix once, then plays at least 4096 frames in blocks of the given size. Blocks of 8
    // take 512 calls and must give exactly the same samples as one long block.
    const auto turn = [this](float percentage, std::uint32_t blockSize) {
        Set("DryWetMix", percentage);
        std::vector<float> mixed;
        while (mixed.size() < length)
            std::ranges::copy(Mix(blockSize)[0], std::back_inserter(mixed));
        return mixed;
    };
    EXPECT_THAT(turn(50, length), Each(2));
    const auto gliding = turn(100, length);
    EXPECT_NEAR(gliding[0], 2, 0.01);
    // An even glide from 2 to 1 in 96 samples has steps of about 0.0104.
    EXPECT_LT(TestSupport::GetSteepest(gliding), 0.03f);
    EXPECT_NEAR(gliding[glide], 1, 0.01);
    EXPECT_EQ(gliding.back(), 1);
    turn(50, length);
    EXPECT_EQ(turn(100, 8), gliding);
}

TEST_F(OutputElementTest, FollowsAutomationInBlocksOfAnyLength) {
    constexpr std::uint32_t latest = 96, length = 4800;
    for (const std::uint32_t blockSize : {1, 16, 480}) {
        // Each round starts again at a mix of zero instead of gliding down from the end of the
        // last one.
        output.ResetProcessingState();
        for (std::uint32_t start = 0; start < length; start += blockSize) {
            Set("DryWetMix", 100 * float(start) / length);
            const float wet = (3 - Mix(blockSize)[0].back()) / 2;
            // Solves the mix for the wet share, which may lag behind the automation by up to 96
            // samples but never lead it. With blocks of 480, the one starting at 480 must end
            // between 0.08 and 0.1.
            ASSERT_LE(wet, float(start) / length + 1e-6f) << blockSize;
            // The conversion to float comes first, since an unsigned start below 96 would wrap
            // around.
            ASSERT_GE(wet, (float(start) - latest) / length) << blockSize;
        }
    }
}

TEST_F(OutputElementTest, BeginsWithItsMix) {
    Set("DryWetMix", 100.f);
    EXPECT_THAT(Mix(10)[0], Each(1));
    // After a reset, the next mix is taken at once again, with no glide from the old one.
    output.ResetProcessingState();
    Set("DryWetMix", 0.f);
    EXPECT_THAT(Mix(10)[0], Each(3));
}

TEST_F(OutputElementTest, GlidesToANewGain) {
    Set("DryWetMix", 100.f);
    Mix(10);
    Set("OutputGain", -60.f);
    const auto gliding = Mix(8000)[0];
    EXPECT_NEAR(gliding[0], 1, 0.003);
    // -60 dB is a factor of 0.001. After 480 samples the gain is 0.001 + 0.999 / e, about 0.3685.
    EXPECT_NEAR(gliding[479], std::exp(-1), 0.002); // 63 % of the way in 10 ms
    EXPECT_NEAR(gliding.back(), 0.001, 1e-6);
    EXPECT_THAT(Mix(10, false)[0], Each(1)); // without a dry signal, nothing is done
}

TEST_F(OutputElementTest, TakesTheFirstGainAtOnce) {
    Set("OutputGain", 10.f);
    // 10 dB is a factor of 3.1622777, applied to the 2 of the initial mix of one half.
    EXPECT_THAT(Mix(10)[0], Each(FloatNear(2 * 3.1622777f, 1e-5f)));
}

TEST_F(OutputElementTest, MixesFromTheFirstSampleAfterABypass) {
    Set("DryWetMix", 100.f);
    Mix(10);
    Set("GlobalBypass", true);
    // Long enough for the fade to the dry signal to end before the next block is checked.
    Mix(1000);
    EXPECT_THAT(Mix(10)[0], Each(3));
    Set("GlobalBypass", false);
    // The way back takes 480 samples, from 3 through 2 in the middle to 1. A mix that glided too
    // would bend this curve.
    const auto back = Mix(480)[0];
    EXPECT_NEAR(back[0], 3, 1e-4);
    EXPECT_NEAR(back[240], 2, 0.01);
    EXPECT_NEAR(back[479], 1, 1e-4);
}

} // namespace
} // namespace OrvelReverb
