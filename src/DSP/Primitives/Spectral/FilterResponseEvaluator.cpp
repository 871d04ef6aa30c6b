// Responses of sections and of taps, which add up in dB, radians and seconds.
#include "DSP/Primitives/Spectral/FilterResponseEvaluator.h"

#include "DSP/Primitives/FilterDesign/CascadeResponse.h"
#include "DSP/Primitives/FilterDesign/FilterSection.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

namespace DSP {

namespace {

constexpr double turn = 2 * std::numbers::pi;

// Follows a phase along ascending frequencies.
class Unwrapper {
public:
    // Adds whole turns until the step from the previous value is at most about half a turn: after
    // 3.0, a phase of -3.0 comes out as 3.28. The cap of 15 turns bounds the loops.
    double operator()(double phase) {
        // Half a turn itself is not a jump.
        constexpr double limit = std::numbers::pi - 1e-4;
        for (int i = 0; i < 15 && phase + offset - previous > limit; ++i)
            offset -= turn;
        for (int i = 0; i < 15 && phase + offset - previous < -limit; ++i)
            offset += turn;
        return previous = phase + offset;
    }

private:
    double offset = 0;
    double previous = 0;
};

} // namespace

// An empty span means that the output is not wanted. The others are added to, so that sections and
// taps build up one response.
struct FilterResponseEvaluator::Target {
    std::vector<float>& magnitude;
    std::span<float> phase;
    std::span<float> phaseDelay;
    std::span<float> groupDelay;

    bool WantsPhase() const { return !phase.empty() || !phaseDelay.empty(); }
};

// Stores for each frequency the factor of a delay by one sample; a quarter of the sample rate
// gives -i. The frequencies should ascend, as AddSection unwraps the phase from one to the next.
void FilterResponseEvaluator::SetFrequencies(std::vector<float> newFrequencies) {
    frequencies = std::move(newFrequencies);
    delays.clear();
    for (const float frequency : frequencies)
        delays.push_back(std::polar(1.0, -turn * frequency / sampleRate));
}

void FilterResponseEvaluator::Evaluate(const FilterResponseSpec& spec, std::vector<float>& magnitude,
                                       const Outputs& outputs) {
    magnitude.assign(frequencies.size(), 0);
    const auto accept = [this](std::span<float> output) {
        // An output of the wrong size is cleared too, but then left out.
        std::fill(output.begin(), output.end(), 0.0f);
        return output.size() == frequencies.size() ? output : std::span<float>();
    };
    const Target target{magnitude, accept(outputs.phase), accept(outputs.phaseDelay),
                        accept(outputs.groupDelay)};

    if (spec.kind != FilterResponseSpec::Kind::FIR) {
        const auto& sections = spec.sections;
        // A section has six coefficients, numerator before denominator. Four left over are one of
        // first order: ten values make one full section and a short one. With any other remainder,
        // no section is added at all.
        const auto rest = sections.size() % 6;
        if (rest == 0 || rest == 4)
            for (std::size_t i = 0; i + 6 <= sections.size(); i += 6)
                AddSection(&sections[i], target);
        if (rest == 4) {
            const double* last = &sections[sections.size() - 4];
            // The second-order coefficients become 0. The temporary lives until the call returns.
            AddSection(FilterSection{last[0], last[1], 0, last[2], last[3], 0}.data(), target);
        }
    }
    if (spec.kind != FilterResponseSpec::Kind::IIR && !spec.firTaps.empty())
        AddTaps(spec.firTaps, target);
}

void FilterResponseEvaluator::AddSection(const double* section, const Target& target) {
    const auto polynomial = [](const double* c, std::complex<double> delay) {
        return c[0] + (c[1] + c[2] * delay) * delay;
    };
    // Each section unwraps by itself; its phase then adds up with the others.
    Unwrapper unwrap;
    for (std::size_t i = 0; i < frequencies.size(); ++i) {
        const auto denominator = polynomial(section + 3, delays[i]);
        // On a pole the denominator is 0. Below a magnitude of 1e-12, or 1e-24 squared, the factor
        // stays at 1e12 instead of growing to infinity.
        const auto response =
            polynomial(section, delays[i]) * (std::norm(denominator) < 1e-24 ? 1e12 : 1.0 / denominator);
        target.magnitude[i] += static_cast<float>(Util::ToDecibels(std::abs(response)));
        if (target.WantsPhase()) {
            const double phase = unwrap(std::arg(response));
            if (!target.phase.empty())
                target.phase[i] += static_cast<float>(phase);
            // Avoids a division by 0: at 0 Hz, a phase of 0 gives a delay of 0.
            if (!target.phaseDelay.empty())
                target.phaseDelay[i] +=
                    static_cast<float>(phase / (-turn * std::max(frequencies[i], 1e-10f)));
        }
        if (!target.groupDelay.empty())
            target.groupDelay[i] +=
                sectionGroupDelay(section, 2, 1, static_cast<float>(turn * frequencies[i] / sampleRate)) /
                sampleRate;
    }
}

void FilterResponseEvaluator::AddTaps(const std::vector<float>& taps, const Target& target) {
    const auto count = static_cast<std::uint32_t>(taps.size());
    // 100 taps give a size of 512 and 257 bins.
    const auto size = std::bit_ceil(4 * count);
    fir.AddFloatFFT(size);
    std::vector<float> magnitude(size / 2 + 1), delay(magnitude.size()), phase(magnitude.size());
    fir.AnalyseSpectrum(taps.data(), count, size, magnitude.data());
    if (target.WantsPhase() || !target.groupDelay.empty())
        fir.GroupDelay(0, taps.data(), count, size, delay.data());
    // The phase is the negative integral of the group delay, summed by trapezoids from 0 at 0 Hz,
    // which needs no unwrapping. A constant delay of 10 samples at size 512 lowers it by 20 pi /
    // 512 per bin.
    for (std::size_t k = 1; k < phase.size(); ++k)
        phase[k] =
            static_cast<float>(phase[k - 1] - (double(delay[k - 1]) + delay[k]) * std::numbers::pi / size);

    for (std::size_t i = 0; i < frequencies.size(); ++i) {
        const double frequency = frequencies[i];
        const double position = frequency * size / sampleRate;
        // Leaves room for bin + 1: half the sample rate lies on the last bin and is reached with a
        // weight of 1.
        const auto bin = std::min(static_cast<std::size_t>(position), magnitude.size() - 2);
        const auto at = [&](const std::vector<float>& values) {
            return std::lerp(double(values[bin]), double(values[bin + 1]), position - double(bin));
        };
        target.magnitude[i] += static_cast<float>(Util::ToDecibels(at(magnitude)));
        if (!target.groupDelay.empty())
            target.groupDelay[i] += static_cast<float>(at(delay) / sampleRate);
        if (!target.phase.empty())
            target.phase[i] += static_cast<float>(at(phase));
        // At 0 Hz the phase is 0 too, and 0 / 0 would put NaN into the sum.
        if (!target.phaseDelay.empty() && frequency != 0)
            target.phaseDelay[i] -= static_cast<float>(at(phase) / (turn * frequency));
    }
}

} // namespace DSP
