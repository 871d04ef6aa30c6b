#include "DSP/Primitives/Filter/Enveloper.h"

#include <cmath>

namespace DSP {

namespace {

// In the order in which a sample passes the sections, for the delayed and the direct chain.
constexpr std::array<std::array<float, 2>, 4> coefficients{{
    {0.997499228f, 0.990599155f},
    {0.976597548f, 0.945349634f},
    {0.876218498f, 0.733028889f},
    {0.479400903f, 0.161758497f},
}};

constexpr float largestSample = 1e18f;

} // namespace

void Enveloper::Process(std::uint32_t frames, const float* input, float* envelope) {
    for (std::uint32_t i = 0; i < frames; ++i) {
        const float sample = std::fabs(input[i]) <= largestSample ? input[i] : 0;
        std::array pair{previous, sample};
        previous = sample;
        for (std::size_t s = 0; s < sections.size(); ++s) {
            auto& [y1, y2, x1, x2] = sections[s];
            std::array<float, 2> output;
            for (std::size_t chain = 0; chain < 2; ++chain)
                output[chain] = coefficients[s][chain] * (pair[chain] + y2[chain]) - x2[chain];
            y2 = y1;
            y1 = output;
            x2 = x1;
            x1 = pair;
            pair = output;
        }
        envelope[i] = std::sqrt(pair[0] * pair[0] + pair[1] * pair[1]);
    }
}

} // namespace DSP
