#include "DSP/Primitives/Filter/SmoothIIRFilter.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace DSP {

SmoothIIRFilter::SmoothIIRFilter(std::uint32_t channelCount, std::uint32_t maxSections, float sampleRate)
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

void SmoothIIRFilter::SetCoefficients(std::span<const FilterSection> sections) {
    pending.assign(sections.begin(), sections.end());
    for (FilterSection& section : pending)
        if (const double a0 = section[3]; a0 != 0 && a0 != 1)
            for (double& coefficient : section)
                coefficient /= a0;
    isPending = true;
}

void SmoothIIRFilter::Reset() {
    fresh = true;
    fadeFrame = fadeLength;
    std::ranges::fill(current.states, State{});
}

bool SmoothIIRFilter::IsTransparent() const {
    return !fresh && !isPending && fadeFrame == fadeLength &&
           std::ranges::all_of(current.sections, [](const auto& section) { return section == unitySection; });
}

void SmoothIIRFilter::StartPending() {
    if (!fresh) {
        std::swap(previous, current);
        fadeFrame = 0;
    }
    std::swap(current.sections, pending);
    std::ranges::fill(current.states, State{});
    isPending = false;
}

void SmoothIIRFilter::Process(std::uint32_t frames, double* const* samples) {
    if (!enabled)
        return;
    for (std::uint32_t done = 0; done < frames;) {
        if (isPending && fadeFrame == fadeLength)
            StartPending();
        fresh = false;
        const bool fading = fadeFrame < fadeLength;
        const std::uint32_t count = std::min(frames - done, fading ? fadeLength - fadeFrame : frames);
        std::uint32_t c = 0;
        for (; c + 2 <= channels; c += 2)
            ProcessChannels<2>(c, count, std::array{samples[c] + done, samples[c + 1] + done}.data());
        if (c < channels)
            ProcessChannels<1>(c, count, std::array{samples[c] + done}.data());
        if (fading)
            fadeFrame += count;
        done += count;
    }
}

template <std::size_t channelCount>
void SmoothIIRFilter::ProcessChannels(std::uint32_t firstChannel, std::uint32_t frames,
                                      double* const* samples) {
    if (fadeFrame == fadeLength) {
        ProcessLane<channelCount>(current, firstChannel, frames, samples);
        return;
    }
    constexpr std::uint32_t chunk = 64;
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
                const double weight = std::max((fadeFrame + done + i) / fadeHalf - 1, 0.0);
                newSamples[c][i] = old[c][i] + (newSamples[c][i] - old[c][i]) * weight;
            }
    }
}

// Two channels at a time hide the latency of the feedback.
template <std::size_t channelCount>
void SmoothIIRFilter::ProcessLane(Lane& lane, std::uint32_t firstChannel, std::uint32_t frames,
                                  double* const* samples) const {
    for (std::size_t s = 0; s < lane.sections.size(); ++s) {
        if (lane.sections[s] == unitySection)
            continue;
        const auto [b0, b1, b2, a0, a1, a2] = lane.sections[s];
        State* const stored = &lane.states[s * channels + firstChannel];
        std::array<State, channelCount> state;
        std::copy_n(stored, channelCount, state.begin());
        for (std::uint32_t i = 0; i < frames; ++i)
            for (std::size_t c = 0; c < channelCount; ++c) {
                auto& [w1, w2] = state[c];
                const double w = (samples[c][i] - a2 * w2) - a1 * w1;
                samples[c][i] = b0 * w + (b1 * w1 + b2 * w2);
                w2 = w1;
                w1 = w;
            }
        std::copy_n(state.begin(), channelCount, stored);
    }
}

} // namespace DSP
