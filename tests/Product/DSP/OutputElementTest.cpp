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

    // Wet ones with dry threes.
    Signal Mix(std::uint32_t frames, bool hasDry = true) {
        Signal wet(2, std::vector<float>(frames, 1));
        const std::vector<float> dry(frames, 3);
        const float* const dryChannels[] = {dry.data(), dry.data()};
        if (hasDry)
            output.SetDryInput(DSP::MultichannelBufferView<const float>(2, frames, dryChannels));
        TestSupport::Process(output, wet, frames);
        EXPECT_EQ(wet[0], wet[1]);
        return wet;
    }

    TestSupport::RecordingElementHost host;
    OutputElement output{&host, DSP::ChannelConfig::Stereo, "OutputElement", 48000};
};

TEST_F(OutputElementTest, FadesToANewMixInTwoMilliseconds) {
    constexpr std::uint32_t fade = 96, length = 2 * fade;
    const auto turn = [this](float percentage, std::uint32_t blockSize) {
        Set("DryWetMix", percentage);
        std::vector<float> mixed;
        while (mixed.size() < length)
            std::ranges::copy(Mix(blockSize)[0], std::back_inserter(mixed));
        return mixed;
    };
    EXPECT_THAT(turn(50, length), Each(2));
    auto fading = turn(100, length);
    EXPECT_EQ(fading[0], 2);
    EXPECT_NEAR(fading[fade / 2], 1.5f, 1e-6);
    EXPECT_LT(TestSupport::GetSteepest(fading), 1.6f / fade);
    EXPECT_THAT(std::vector(fading.begin() + fade, fading.end()), Each(1));
    turn(50, length);
    EXPECT_EQ(turn(100, 6), fading);

    // On the way it turns from where it is.
    fading = turn(0, length);
    Set("DryWetMix", 100.f);
    fading = Mix(fade / 2)[0];
    Set("DryWetMix", 0.f);
    EXPECT_NEAR(Mix(10)[0][0], fading.back(), 4.f / fade);
}

TEST_F(OutputElementTest, BeginsWithItsMix) {
    Set("DryWetMix", 100.f);
    EXPECT_THAT(Mix(10)[0], Each(1));
    output.ResetProcessingState();
    Set("DryWetMix", 0.f);
    EXPECT_THAT(Mix(10)[0], Each(3));
    Set("DryWetMix", 100.f);
    output.JumpToMix();
    EXPECT_THAT(Mix(10)[0], Each(1));
}

TEST_F(OutputElementTest, GlidesToANewGain) {
    Set("DryWetMix", 100.f);
    Mix(10);
    Set("OutputGain", -60.f);
    const auto gliding = Mix(8000)[0];
    EXPECT_NEAR(gliding[0], 1, 0.003);
    EXPECT_NEAR(gliding[479], std::exp(-1), 0.002); // 63 % of the way in 10 ms
    EXPECT_NEAR(gliding.back(), 0.001, 1e-6);
    EXPECT_THAT(Mix(10, false)[0], Each(1)); // without a dry signal, nothing is done
}

TEST_F(OutputElementTest, TakesTheFirstGainAtOnce) {
    Set("OutputGain", 10.f);
    EXPECT_THAT(Mix(10)[0], Each(FloatNear(2 * 3.1622777f, 1e-5f)));
}

TEST_F(OutputElementTest, MixesFromTheFirstSampleAfterABypass) {
    Set("DryWetMix", 0.f);
    Mix(10);
    Set("GlobalBypass", true);
    Mix(1000);
    EXPECT_THAT(Mix(10)[0], Each(1));
    Set("GlobalBypass", false);
    const auto back = Mix(480)[0];
    EXPECT_NEAR(back[0], 1, 1e-4);
    EXPECT_NEAR(back[240], 2, 0.01);
    EXPECT_NEAR(back[479], 3, 1e-4);
}

} // namespace
} // namespace OrvelReverb
