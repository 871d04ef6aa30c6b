// Gain estimate and the three ways to subtract.
#include "DSP/Meter/SpectralSubtractor.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <stdexcept>

namespace DSP {

// Removes a scaled masker spectrum from a source spectrum, bin by bin. Process first lets
// FollowGain update the gain from the masker's strongest peaks, if it is to be estimated, then
// scales the masker by it and has Subtract work in place on a copy of the source. The order
// matters, since the scaling uses the gain just found.
SpectralSubtractionMode ToSpectralSubtractionMode(unsigned number) {
    if (number > static_cast<unsigned>(SpectralSubtractionMode::LinearWithThreshold))
        throw std::runtime_error("SpectralSubtractionMode::_from_integral: invalid argument");
    return SpectralSubtractionMode{number};
}

SpectralSubtractor::SpectralSubtractor(std::uint32_t fftSize, float sampleRate, float timeConstant)
    : smoothing(ToSmoothingCoefficient(sampleRate / float(fftSize) * timeConstant)),
      remaining(fftSize / 2 + 1),
      scaled(remaining.size()) {
    // There are fewer peaks than bins, so FollowGain does not allocate.
    peaks.reserve(remaining.size());
}

SpectralSubtractor::Spectra SpectralSubtractor::Process(std::span<const float> source,
                                                        std::span<const float> masker) {
    // Spectra of another size are ignored, and the previous outcome is returned again.
    if (source.size() == remaining.size() && masker.size() == remaining.size()) {
        if (estimatesGain)
            FollowGain(source, masker);
        std::copy(source.begin(), source.end(), remaining.begin());
        VectorMath::Scale(masker.data(), GetGain(), scaled.data(), scaled.size());
        Subtract();
    }
    return {remaining, scaled};
}

void SpectralSubtractor::FollowGain(std::span<const float> source, std::span<const float> masker) {
    peaks.clear();
    // The first and last bins lack a neighbour and cannot be peaks; neither can a flat top, as
    // both comparisons are strict.
    for (std::uint32_t k = 1; k + 1 < masker.size(); ++k)
        if (masker[k] > 0.0001f && masker[k] > masker[k - 1] && masker[k] > masker[k + 1])
            peaks.emplace_back(masker[k], k);
    if (!peaks.empty()) {
        const auto count = std::min<std::size_t>(peaks.size(), 10);
        // Pairs compare by height first, so this brings the ten highest peaks to the front and
        // leaves the rest unsorted.
        std::partial_sort(peaks.begin(), peaks.begin() + std::ptrdiff_t(count), peaks.end(), std::greater());
        float common = 0;
        double own = 0;
        for (std::size_t i = 0; i < count; ++i) {
            const auto [height, bin] = peaks[i];
            common += source[bin] * height;
            own += double(source[bin]) * source[bin];
        }
        // A ratio of amplitudes: a source of 1 over a masker peak of 0.25 gives 1 / 0.5 = 2. The
        // small constant keeps the divisor above 0.
        const float estimate = static_cast<float>(std::sqrt(own)) / (std::sqrt(common) + 0.000001f);
        // The masker may come from elsewhere, and one broken spectrum would spoil the gain for good.
        if (std::isfinite(estimate))
            smoothedGain += smoothing * (estimate - smoothedGain);
    }
    // Also reached without peaks, when the last estimate goes on being used.
    gain = smoothedGain;
}

void SpectralSubtractor::Subtract() {
    const auto square = [](float value) { return value * value; };
    const auto subtract = [this](auto difference) {
        for (std::size_t k = 0; k < remaining.size(); ++k)
            remaining[k] = std::clamp(difference(remaining[k], scaled[k]), 0.0f, 1.0f);
    };
    switch (mode) {
    case SpectralSubtractionMode::Power:
        subtract([](float source, float masker) { return source - masker; });
        break;
    case SpectralSubtractionMode::Linear:
        // Subtracts amplitudes and squares again: 0.25 and 0.09 give (0.5 - 0.3)² = 0.04, where
        // Power leaves 0.16.
        subtract([&](float source, float masker) { return square(std::sqrt(source) - std::sqrt(masker)); });
        break;
    case SpectralSubtractionMode::LinearWithThreshold:
        subtract([&](float source, float masker) {
            const float wanted = std::sqrt(source);
            const float unwanted = std::sqrt(masker);
            // From 80 percent of the source's amplitude on, the masker is subtracted in full, down
            // to 0. Below that the subtraction is gentler: amplitudes of 0.25 and 0.1 leave a
            // power of about 0.048 instead of 0.0225.
            if (unwanted >= 0.8f * (wanted + 0.000001f))
                return square(std::max(0.0f, wanted - unwanted));
            return square(square(std::max(0.0f, std::sqrt(wanted) - 0.3122779f * unwanted)));
        });
        break;
    }
}

} // namespace DSP
