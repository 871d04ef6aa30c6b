/*
 * Sets up the delays of one stage from lengths given at size 1 in reference samples. The
 * constructor makes the stretched delays long enough for the greatest size and works out the tap
 * delays once. SetSize then scales those lengths, while the chorus buffers keep theirs.
 */
#include "DSP/Valdor/Tail/NestedSection.h"

#include "DSP/Valdor/Limits.h"

namespace DSP::Valdor {

namespace {

constexpr std::int64_t longestChorusDelay = 441;

std::int64_t GetLongest(std::int64_t length) { return length * std::int64_t(maxSize); }

// The inner delay is part of the allpass: an end at 700 and an inner length of 300 leave 400 for
// the outer delay.
std::int64_t OuterLength(const SectionSettings& settings) {
    return settings.allpassEnd - settings.innerLength;
}

} // namespace

NestedSection::NestedSection(const SectionSettings& section, float sampleRate)
    : multitap(sampleRate, GetLongest(std::int64_t(section.multitapLength)), outputTapCount),
      outerDelay(sampleRate, GetLongest(OuterLength(section))),
      innerDelay(sampleRate, GetLongest(section.innerLength)),
      outerChorus(sampleRate, longestChorusDelay),
      outputChorus(sampleRate, longestChorusDelay),
      outputDelay(sampleRate, GetLongest(section.outputLength)),
      settings(section) {
    // A negative position is a delay by itself: -30 gives 30 samples, whereas 0.5 with a multitap
    // length of 1000 gives 500.
    for (unsigned t = 0; t < outputTapCount; ++t) {
        const float position = settings.tapPositions[t];
        tapDelays[t] = position < 0 ? -position : position * settings.multitapLength;
    }
}

void NestedSection::SetSize(bool immediate, float size) {
    const auto scaled = [size](std::int64_t length) { return std::int64_t(float(length) * size); };
    outerDelay.SetDelay(scaled(OuterLength(settings)), immediate);
    innerDelay.SetDelay(scaled(settings.innerLength), immediate);
    multitap.SetTapDelays(tapDelays.data(), size, immediate);
    outputDelay.SetDelay(scaled(settings.outputLength), immediate);
}

void NestedSection::Reset() {
    outerDelay.Reset();
    innerDelay.Reset();
    outerChorus.Clear();
    outputChorus.Clear();
    // These two keep their places and whatever crossfade is running.
    multitap.ClearSamples();
    outputDelay.ClearSamples();
}

} // namespace DSP::Valdor
