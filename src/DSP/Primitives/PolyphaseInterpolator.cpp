/*
 * Designs one long windowed sinc and deals its taps out to the phases, each taking every phases-th
 * tap, so that every position has its own short filter.
 */
#include "DSP/Primitives/PolyphaseInterpolator.h"

#include "DSP/Primitives/KaiserWindow.h"
#include "Platform/Math/VectorMath.h"

#include <cmath>
#include <numbers>

namespace DSP {

namespace {

// A windowed sinc whose taps sum to the number of phases.
std::vector<float> designPrototype(const PolyphaseInterpolatorSettings& settings, std::uint32_t taps) {
    std::vector<float> prototype(taps);
    if (taps == 0)
        return prototype;
    const std::uint32_t centre = taps / 2;
    const double step = std::numbers::pi / settings.phases * settings.cutoff;
    for (std::uint32_t k = 0; k < centre; ++k) {
        const double x = (centre - k) * step;
        prototype[k] = prototype[taps - 1 - k] = static_cast<float>(std::sin(x) / x);
    }
    prototype[centre] = 1;
    ApplyKaiserWindow(prototype.data(), taps, KaiserNormalisation::Mean, settings.beta);
    // Comes after the window, which changes the sum. Shared among the phases, the total leaves
    // each with about 1.
    const float gain = static_cast<float>(settings.phases) / VectorMath::Sum(prototype.data(), taps);
    VectorMath::Scale(prototype.data(), gain, prototype.data(), taps);
    return prototype;
}

} // namespace

PolyphaseInterpolator designPolyphaseInterpolator(const PolyphaseInterpolatorSettings& settings) {
    const std::uint32_t phases = settings.phases;
    const std::uint32_t taps = settings.taps.value_or(16 * phases + 1);
    const std::uint32_t centre = taps / 2;
    const auto prototype = designPrototype(settings, taps);

    PolyphaseInterpolator result;
    result.phases = phases;
    result.baseOffset = centre / phases;
    // Unsigned steps may wrap on the way, yet the result is right: 4 phases and 65 taps have
    // centre 32 and baseOffset 8, so this is 1 - 8 + 17 = 10.
    result.length = 1 - result.baseOffset + (taps + phases - 1 - centre % phases) / phases;
    result.table.resize(phases + 1);
    for (std::uint32_t p = 0; p <= phases; ++p) {
        const std::uint32_t start = centre + phases - p; // one sample late, so as not to fall below 0
        auto& phase = result.table[p];
        // Takes back the added sample. In that example phase 1 starts at 35, which gives offset 7
        // and the taps 3, 7 and so on up to 63.
        phase.offset = static_cast<std::int32_t>(start / phases) - 1;
        for (std::uint32_t tap = start % phases; tap < taps; tap += phases)
            phase.taps.push_back(prototype[tap]);
    }
    return result;
}

} // namespace DSP
