// Computes a filter's response at the frequencies that a view shows.
#pragma once

#include "DSP/Primitives/Fir.h"
#include "DSP/Primitives/Spectral/FilterResponseSpec.h"

#include <complex>
#include <span>
#include <vector>

namespace DSP {

// [one thread]
class FilterResponseEvaluator {
public:
    explicit FilterResponseEvaluator(float rate) : sampleRate(rate) {}

    // Each is wanted when it has room for as many values as there are frequencies; otherwise it is zeroed.
    struct Outputs {
        std::span<float> phase{};      // radians, unwrapped along the frequencies
        std::span<float> phaseDelay{}; // seconds
        std::span<float> groupDelay{}; // seconds
    };

    void SetFrequencies(std::vector<float> newFrequencies); // Hz

    // The magnitude is in dB, never below -400 for a section or the taps.
    void Evaluate(const FilterResponseSpec& spec, std::vector<float>& magnitude, const Outputs& outputs);

    void Evaluate(const FilterResponseSpec& spec, std::vector<float>& magnitude) {
        Evaluate(spec, magnitude, {});
    }

private:
    struct Target; // the outputs that are wanted

    void AddSection(const double* section, const Target& target);
    void AddTaps(const std::vector<float>& taps, const Target& target);

    const float sampleRate;
    std::vector<float> frequencies;
    std::vector<std::complex<double>> delays; // one sample's, at each frequency
    Fir fir;
};

} // namespace DSP
