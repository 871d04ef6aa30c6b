// Designs digital filter sections whose magnitude follows an analog prototype up to half the sample rate.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"
#include "DSP/Primitives/RealFFTSetup.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>

namespace DSP {

// The magnitude is sampled at 129 points that lie evenly on the frequency axis of a virtual reference rate.
// Chosen near the band's frequency, that rate puts most points where the band happens. One section is fitted
// there and carried over to the real rate.
//
// Its buffers are scratch of the running fit; a fit allocates nothing. [one thread at a time]
class IIRDesign {
public:
    static constexpr std::uint32_t gridSize = 129;

    explicit IIRDesign(float sampleRate);

    float GetSampleRate() const { return sampleRate; }

    // Fits a section to the target, which was sampled for the same reference rate. The result is stable and
    // of minimum phase.
    void FitMagnitude(FilterSection& section, float referenceRate);

    // Samples and fits an analog section, which may be the result itself. The reference rate defaults to the
    // sample rate.
    void ConvertAnalogSection(FilterSection& section, const FilterSection& analog,
                              std::optional<double> referenceRate = {});

    // Linear, one value per grid point: written before a fit.
    std::array<float, gridSize> targetMagnitude{};

    using Cache = std::map<float, std::shared_ptr<IIRDesign>>;

    // The cached design object for a rate, made if it is missing.
    static const std::shared_ptr<IIRDesign>& getShared(Cache& cache, float sampleRate);

private:
    void FindMinimumPhase();
    std::optional<std::array<double, 5>> SolveFit() const;

    float sampleRate;
    std::unique_ptr<const RealFFTSetup> fft;
    std::array<float, gridSize> minimumPhase{};
};

} // namespace DSP
