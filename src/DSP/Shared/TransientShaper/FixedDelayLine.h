// Delays one channel by a fixed number of samples, in place.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace DSP::Shared::TransientShaper {

// A ring buffer as long as the delay, in which position marks the oldest sample. Process swaps
// input with it, while Push only overwrites; both leave position at the oldest again, so their
// calls can be mixed.
class FixedDelayLine {
public:
    explicit FixedDelayLine(std::uint32_t delay) : samples(delay) {}

    void Clear() {
        std::ranges::fill(samples, 0.0f);
        position = 0;
    }

    void Process(std::uint32_t frames, float* channel) {
        // With a delay of 0 the audio passes unchanged, and the remainder below never divides by
        // 0.
        while (frames > 0 && !samples.empty()) {
            // Stops at the buffer's end: with size 5 and position 3, 4 frames go as 2 and 2.
            const auto count = std::min(frames, static_cast<std::uint32_t>(samples.size()) - position);
            std::swap_ranges(channel, channel + count, samples.begin() + position);
            position = (position + count) % samples.size();
            channel += count;
            frames -= count;
        }
    }

    // Takes samples in without giving any out.
    void Push(std::uint32_t frames, const float* channel) {
        const auto size = static_cast<std::uint32_t>(samples.size());
        const auto kept = std::min(frames, size);
        // Earlier samples would be overwritten within this same call.
        const float* const newest = channel + (frames - kept);
        const auto run = std::min(kept, size - position);
        std::copy_n(newest, run, samples.begin() + position);
        std::copy_n(newest + run, kept - run, samples.begin());
        if (size > 0)
            position = (position + kept) % size;
    }

private:
    std::vector<float> samples;
    std::uint32_t position = 0;
};

} // namespace DSP::Shared::TransientShaper
