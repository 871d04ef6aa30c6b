/*
 * Filters blocks of samples in place through a cascade of IIR sections and crossfades when the
 * coefficients change. SetCoefficients only fills a waiting list; Process takes it up as soon as
 * no fade runs, lets the old cascade run on in a second lane and mixes the two outputs. The filter
 * states get their size in the constructor, so a cascade may have at most maxSections sections.
 * Nothing here locks, so calls on one object must not overlap.
 */
#include "DSP/Primitives/Filter/SmoothIIRFilter.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace DSP {

namespace {

// The numerator starts at index 0 and the denominator at order + 1, so this section gives y = x.
// Sections are compared with it exactly, not within a tolerance.
template <std::size_t order>
constexpr FilterSectionOf<order> unity = [] {
    FilterSectionOf<order> section{};
    section[0] = section[order + 1] = 1;
    return section;
}();

} // namespace

// At 48000 Hz fadeHalf is 960 and fadeLength 1920 frames.
template <std::size_t order>
SmoothIIRFilterOf<order>::SmoothIIRFilterOf(std::uint32_t channelCount, std::uint32_t maxSections,
                                            float sampleRate)
    : channels(channelCount),
      fadeHalf(sampleRate > 0 ? 0.02f * sampleRate : 1),
      fadeLength(static_cast<std::uint32_t>(std::ceil(2 * fadeHalf))),
      fadeFrame(fadeLength) {
    pending.reserve(maxSections);
    for (Lane* const lane : {&current, &previous}) {
        lane->sections.reserve(maxSections);
        lane->states.resize(std::size_t(maxSections) * channels);
    }
}

template <std::size_t order>
void SmoothIIRFilterOf<order>::SetCoefficients(std::span<const Section> sections) {
    pending.assign(sections.begin(), sections.end());
    // ProcessLane never reads a[0], so the division has to happen here. a0 is a copy because the
    // loop overwrites its source as well: {2, 0, 0, 2, 1, 0} becomes {1, 0, 0, 1, 0.5, 0}.
    for (Section& section : pending)
        if (const double a0 = section[order + 1]; a0 != 0 && a0 != 1)
            for (double& coefficient : section)
                coefficient /= a0;
    isPending = true;
}

// Waiting coefficients survive and take hold in the next Process. The previous lane needs no
// clearing: StartPending replaces it before another fade can use it.
template <std::size_t order>
void SmoothIIRFilterOf<order>::Reset() {
    fresh = true;
    fadeFrame = fadeLength;
    std::ranges::fill(current.states, State{});
}

template <std::size_t order>
bool SmoothIIRFilterOf<order>::IsTransparent() const {
    return !fresh && !isPending && fadeFrame == fadeLength &&
           std::ranges::all_of(current.sections, [](const auto& section) { return section == unity<order>; });
}

template <std::size_t order>
void SmoothIIRFilterOf<order>::StartPending() {
    if (!fresh) {
        // The old cascade moves with its states, so it sounds on without a break.
        std::swap(previous, current);
        fadeFrame = 0;
    }
    // Swapping avoids an allocation. What lands in pending is stale until SetCoefficients
    // overwrites it.
    std::swap(current.sections, pending);
    std::ranges::fill(current.states, State{});
    isPending = false;
}

template <std::size_t order>
void SmoothIIRFilterOf<order>::Process(std::uint32_t frames, double* const* samples) {
    if (!enabled)
        return;
    for (std::uint32_t done = 0; done < frames;) {
        if (isPending && fadeFrame == fadeLength)
            StartPending();
        fresh = false;
        const bool fading = fadeFrame < fadeLength;
        // Ends the step where the fade ends, so that a waiting cascade starts on the very next
        // frame. With 20 frames of fade left, a block of 512 runs as 20 and 492.
        const std::uint32_t count = std::min(frames - done, fading ? fadeLength - fadeFrame : frames);
        std::uint32_t c = 0;
        for (; c + 2 <= channels; c += 2)
            ProcessChannels<2>(c, count, std::array{samples[c] + done, samples[c + 1] + done}.data());
        if (c < channels)
            ProcessChannels<1>(c, count, std::array{samples[c] + done}.data());
        // Moves on only after all channels are done, so that they share the same weights.
        if (fading)
            fadeFrame += count;
        done += count;
    }
}

template <std::size_t order>
template <std::size_t channelCount>
void SmoothIIRFilterOf<order>::ProcessChannels(std::uint32_t firstChannel, std::uint32_t frames,
                                               double* const* samples) {
    if (fadeFrame == fadeLength) {
        ProcessLane<channelCount>(current, firstChannel, frames, samples);
        return;
    }
    constexpr std::uint32_t chunk = 64;
    // Both lanes filter in place, so the old one gets its own copy of the input.
    double old[channelCount][chunk];
    std::array<double*, channelCount> oldSamples, newSamples;
    for (std::uint32_t done = 0; done < frames; done += chunk) {
        const std::uint32_t count = std::min(chunk, frames - done);
        for (std::size_t c = 0; c < channelCount; ++c) {
            oldSamples[c] = old[c];
            newSamples[c] = samples[c] + done;
            std::copy_n(newSamples[c], count, old[c]);
        }
        ProcessLane<channelCount>(previous, firstChannel, count, oldSamples.data());
        ProcessLane<channelCount>(current, firstChannel, count, newSamples.data());
        for (std::size_t c = 0; c < channelCount; ++c)
            for (std::uint32_t i = 0; i < count; ++i) {
                // With fadeHalf 960 the weight is 0 up to frame 960, 0.5 at 1440 and just below 1
                // at the last frame, 1919.
                const double weight = std::max((fadeFrame + done + i) / fadeHalf - 1, 0.0);
                newSamples[c][i] = old[c][i] + (newSamples[c][i] - old[c][i]) * weight;
            }
    }
}

// Two channels at a time hide the latency of the feedback.
template <std::size_t order>
template <std::size_t channelCount>
void SmoothIIRFilterOf<order>::ProcessLane(Lane& lane, std::uint32_t firstChannel, std::uint32_t frames,
                                           double* const* samples) const {
    for (std::size_t s = 0; s < lane.sections.size(); ++s) {
        if (lane.sections[s] == unity<order>)
            continue;
        // Local copies of coefficients and states cannot alias the samples, which are doubles too.
        const Section section = lane.sections[s];
        const double* const b = section.data();
        const double* const a = b + order + 1;
        State* const stored = &lane.states[s * channels + firstChannel];
        std::array<State, channelCount> state;
        std::copy_n(stored, channelCount, state.begin());
        for (std::uint32_t i = 0; i < frames; ++i)
            for (std::size_t c = 0; c < channelCount; ++c) {
                auto& past = state[c];
                double w = samples[c][i], sum = b[order] * past[order - 1];
                // Direct form II with one delay line. Going down from the oldest value lets each
                // be used before it is overwritten; at k = 1 w is complete and becomes the latest.
                // The term for k = order is already in sum.
                for (std::size_t k = order; k > 0; --k) {
                    w -= a[k] * past[k - 1];
                    if (k < order)
                        sum += b[k] * past[k - 1];
                    past[k - 1] = k > 1 ? past[k - 2] : w;
                }
                samples[c][i] = b[0] * w + sum;
            }
        std::copy_n(state.begin(), channelCount, stored);
    }
}

// The members are defined in this source file, so another order needs its own line here to link.
template class SmoothIIRFilterOf<1>;
template class SmoothIIRFilterOf<2>;
template class SmoothIIRFilterOf<3>;
template class SmoothIIRFilterOf<4>;

} // namespace DSP
