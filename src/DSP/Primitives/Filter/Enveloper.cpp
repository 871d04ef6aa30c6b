#include "DSP/Primitives/Filter/Enveloper.h"

#include "DSP/Primitives/BadSamples.h"

#include <cmath>

namespace DSP {

namespace {

constexpr float coefficients[4][2] = { // of the first and the second chain, in the order of passing
    {0.997499228f, 0.990599155f},
    {0.976597548f, 0.945349634f},
    {0.876218498f, 0.733028889f},
    {0.479400903f, 0.161758497f}};

} // namespace

// A single sample passes in the even lanes, but the state keeps it in the odd ones, whose former values move
// to the even ones.
template <bool single>
Enveloper::Lanes Enveloper::Pass(Lanes samples) {
    for (int i = 0; i < 4; ++i) {
        auto& [in, out] = sections[i];
        const auto [a, b] = coefficients[i];
        const Lanes result = Lanes{a, a, b, b} * (samples + out) - in;
        if constexpr (single) {
            out = __builtin_shufflevector(out, result, 1, 4, 3, 6);
            in = __builtin_shufflevector(in, samples, 1, 4, 3, 6);
        } else {
            out = result;
            in = samples;
        }
        samples = result;
    }
    return samples * samples;
}

void Enveloper::Process(std::uint32_t frames, const float* samples, float* envelope) {
    std::uint32_t i = 0;
    for (; i + 2 <= frames; i += 2) {
        const float first = DropBadSample(samples[i]), second = DropBadSample(samples[i + 1]);
        const Lanes squares = Pass<false>(Lanes{previous, first, first, second});
        envelope[i] = std::sqrt(squares[0] + squares[2]);
        envelope[i + 1] = std::sqrt(squares[1] + squares[3]);
        previous = second;
    }
    if (i < frames) {
        const float last = DropBadSample(samples[i]);
        const Lanes squares = Pass<true>(Lanes{previous, 0, last, 0});
        envelope[i] = std::sqrt(squares[0] + squares[2]);
        previous = last;
    }
}

} // namespace DSP
