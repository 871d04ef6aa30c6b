// A cascade of second-order sections as state-variable filters, whose resonance can be driven.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// All channels have the same coefficients. Every parameter glides to its target with a time constant of
// 50 ms; a section that is not used glides to passing its input, and then neither it nor any after it runs.
// [audio thread]
class SVFIIRFilter {
public:
    SVFIIRFilter(std::uint32_t channelCount, std::uint32_t sectionCount, float sampleRate);

    // The first coefficients after construction or Reset hold at once. Sections beyond the given ones go out
    // of use.
    void SetCoefficients(std::span<const FilterSection> sections);

    // How much the high-pass output saturates for positive and negative values; 0 is linear.
    void SetSaturation(double positive, double negative);

    void Process(std::uint32_t frames, double* const* channels);

    void Reset();

private:
    // g: frequency, k: damping, then the gains of the three outputs. With gains of {1, k, 1} a section
    // passes its input.
    struct Params {
        double g = 0, k = 0, high = 1, band = 0, low = 1;

        friend bool operator==(const Params&, const Params&) = default;
    };

    struct State {
        double s1 = 0, s2 = 0;
    };

    struct Section {
        Params current, target;
        std::vector<State> states; // one per channel
    };

    static Params FindParams(const FilterSection& section, const Params& before);
    void Glide(double& current, double target) const;
    double Saturate(double input, double loopGain) const;
    double ProcessSample(const Params& params, State& state, double input) const;
    void ProcessLinear(const Params& params, State& state, std::uint32_t frames, double* samples) const;

    std::vector<Section> sections;
    std::size_t activeCount = 0;
    double glideFactor;
    double saturationPositive = 0, saturationNegative = 0;
    bool fresh = true; // nothing has been heard yet
};

} // namespace DSP
