#include "DSP/Primitives/Filter/Enveloper.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

namespace {

TEST(Enveloper, FindsTheAmplitudeOfASine) {
    for (const double frequency : {50.0, 440.0, 15000.0}) {
        std::vector<float> sine(48000), envelope(48000);
        for (std::size_t i = 0; i < sine.size(); ++i)
            sine[i] = static_cast<float>(0.5 * std::sin(2 * std::numbers::pi * frequency * i / 48000));
        sine[10] = std::numeric_limits<float>::quiet_NaN(); // does no lasting harm
        DSP::Enveloper enveloper;
        enveloper.Process(101, sine.data(), envelope.data());
        enveloper.Process(47899, sine.data() + 101, envelope.data() + 101);
        for (std::size_t i = 24000; i < envelope.size(); ++i)
            ASSERT_NEAR(envelope[i], 0.5, 0.005) << frequency;
    }
}

} // namespace
