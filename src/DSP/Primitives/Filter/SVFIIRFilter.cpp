/*
 * Turns digital second-order sections into state-variable parameters and runs them one after
 * another, in place, on the channels' buffers. SetCoefficients sets the targets, and Process moves
 * the current values towards them. A section that has arrived and doesn't saturate takes the
 * linear loop, while the others go sample by sample through the saturating solver.
 */
#include "DSP/Primitives/Filter/SVFIIRFilter.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"

#include <algorithm>
#include <cmath>

namespace DSP {

SVFIIRFilter::SVFIIRFilter(std::uint32_t channelCount, std::uint32_t sectionCount, float sampleRate)
    : sections(sectionCount), glideFactor(ToSmoothingCoefficient(0.05f * sampleRate)) {
    for (auto& section : sections)
        section.states.resize(channelCount);
}

void SVFIIRFilter::SetSaturation(double positive, double negative) {
    saturationPositive = positive;
    saturationNegative = negative;
}

// Finds the parameters of a digital section. One that passes its input, or whose denominator isn't above 0 at
// 0 Hz and at half the sample rate, leaves frequency and damping alone.
SVFIIRFilter::Params SVFIIRFilter::FindParams(const FilterSection& section, const Params& before) {
    const double a0 = section[3];
    const double b0 = section[0] / a0, b1 = section[1] / a0, b2 = section[2] / a0;
    const double a1 = section[4] / a0, a2 = section[5] / a0;
    // The denominator at z = 1 and at z = -1. Both go under square roots and into divisions below,
    // and the negated test also turns away NaN.
    const double atDC = 1 + a1 + a2, atNyquist = 1 - a1 + a2;
    const bool passes = std::fabs(b0 - 1) < 1e-12 && std::fabs(b1 - a1) < 1e-12 && std::fabs(b2 - a2) < 1e-12;
    if (passes || !(atDC > 0 && atNyquist > 0))
        return {before.g, before.k, 1, before.k, 1};
    const double root = std::sqrt(atDC * atNyquist);
    // For example, b = {0.25, 0.5, 0.25} over a = {1, 0, 0} gives g = 1, k = 2 and gains {0, 0,
    // 1}, a pure low-pass.
    return {std::sqrt(atDC / atNyquist), 2 * (1 - a2) / root, (b0 - b1 + b2) / atNyquist,
            2 * (b0 - b2) / root, (b0 + b1 + b2) / atDC};
}

void SVFIIRFilter::SetCoefficients(std::span<const FilterSection> newSections) {
    const std::size_t oldCount = activeCount;
    activeCount = std::min(newSections.size(), sections.size());
    for (std::size_t i = 0; i < sections.size(); ++i) {
        auto& [current, target, states] = sections[i];
        // Out of use and done gliding, so Process may have skipped it and its states may be stale.
        const bool wasOff = i >= oldCount && current == target;
        target = FindParams(i < activeCount ? newSections[i] : unitySection, target);
        if (fresh) {
            current = target;
        } else if (wasOff) {
            std::ranges::fill(states, State{});
            // Takes the new g and k at once but with passing gains, so the section comes in
            // without a jump and just its gains glide.
            current = {target.g, target.k, 1, target.k, 1};
        }
    }
}

void SVFIIRFilter::Reset() {
    fresh = true;
    for (auto& section : sections) {
        section.current = section.target;
        std::ranges::fill(section.states, State{});
    }
}

void SVFIIRFilter::Glide(double& current, double target) const {
    const double next = current + (target - current) * glideFactor;
    // Once a step is too small to change the double, the value snaps to the target. Without this,
    // current might never equal target and the section would stay on the slow path.
    current = next == current ? target : next;
}

void SVFIIRFilter::Process(std::uint32_t frames, double* const* channels) {
    fresh = false;
    const bool saturates = saturationPositive != 0 || saturationNegative != 0;
    for (std::size_t i = 0; i < sections.size(); ++i) {
        auto& [current, target, states] = sections[i];
        const bool steady = current == target;
        if (steady && i >= activeCount)
            return;
        if (steady && !saturates) {
            for (std::size_t c = 0; c < states.size(); ++c)
                ProcessLinear(current, states[c], frames, channels[c]);
            continue;
        }
        // Frames are the outer loop because all channels share one set of gliding parameters,
        // which must advance once per frame.
        for (std::uint32_t frame = 0; frame < frames; ++frame) {
            Glide(current.high, target.high);
            Glide(current.band, target.band);
            Glide(current.low, target.low);
            for (std::size_t c = 0; c < states.size(); ++c)
                channels[c][frame] = ProcessSample(current, states[c], channels[c][frame]);
            Glide(current.g, target.g);
            Glide(current.k, target.k);
        }
    }
}

void SVFIIRFilter::ProcessLinear(const Params& params, State& state, std::uint32_t frames,
                                 double* samples) const {
    const auto [g, k, high, band, low] = params;
    auto [s1, s2] = state;
    // Solves the loop without a delay: putting bp = g * hp + s1 and lp = g * bp + s2 into hp =
    // input - k * bp - lp leaves hp * (1 + g * (g + k)) on one side.
    const double scale = 1 / (1 + g * (g + k));
    for (std::uint32_t i = 0; i < frames; ++i) {
        const double hp = (samples[i] - (g + k) * s1 - s2) * scale;
        const double bp = g * hp + s1;
        const double lp = g * bp + s2;
        samples[i] = high * hp + band * bp + low * lp;
        s1 += 2 * g * hp;
        s2 += 2 * g * bp;
    }
    state = {s1, s2};
}

// Solves h + loopGain * f(h) = input for the saturating f(h) = h / (1 + amount * |h|).
double SVFIIRFilter::Saturate(double input, double loopGain) const {
    const double amount = input < 0 ? saturationNegative : saturationPositive;
    const double size = std::fabs(input);
    // The positive root of amount * h * h - a * h - size = 0. The form for negative a avoids
    // cancellation and also covers amount 0, where it gives size / (1 + loopGain). Input 2, loop
    // gain 1 and amount 1 give a = 0 and h = 1.414, and indeed 1.414 + 1.414 / 2.414 = 2.
    const double a = amount * size - (1 + loopGain);
    const double d = std::sqrt(a * a + 4 * amount * size);
    return std::copysign(a >= 0 ? (a + d) / (2 * amount) : 2 * size / (d - a), input);
}

double SVFIIRFilter::ProcessSample(const Params& params, State& state, double input) const {
    const auto [g, k, high, band, low] = params;
    auto& [s1, s2] = state;
    const double hp = Saturate(input - (g + k) * s1 - s2, g * (g + k));
    const double amount = hp < 0 ? saturationNegative : saturationPositive;
    // The integrators get the saturated value, as the solver assumed, while the output mix takes
    // hp itself. With both amounts 0 this equals ProcessLinear, so Process can switch between the
    // two.
    const double driven = hp / (1 + amount * std::fabs(hp));
    const double bp = g * driven + s1;
    const double lp = g * bp + s2;
    const double output = high * hp + band * bp + low * lp;
    s1 += 2 * g * driven;
    s2 += 2 * g * bp;
    return output;
}

} // namespace DSP
