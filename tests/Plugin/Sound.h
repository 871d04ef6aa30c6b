// Stereo audio that a host has processed block by block.
#pragma once

#include "Plugin/Instance.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

namespace TestSupport {

class Sound {
public:
    explicit Sound(std::uint32_t frames) : samples{std::vector<float>(frames), std::vector<float>(frames)} {}

    // Makes each sample of both channels, frame by frame: a longer sound begins as a shorter one does.
    template <typename Function>
    Sound& Fill(Function function) {
        for (std::size_t i = 0; i < samples[0].size(); ++i)
            for (auto& channel : samples)
                channel[i] = function();
        return *this;
    }

    Sound& FillWithNoise(float amplitude = 0.5f) {
        return Fill([this, amplitude] {
            return std::uniform_real_distribution<float>(-amplitude, amplitude)(random);
        });
    }

    // Plays it in blocks of blockSize frames, or of random lengths for 0.
    Sound& Play(Instance& instance, std::uint32_t blockSize, const HookMusicalContext* context = nullptr) {
        const auto frames = static_cast<std::uint32_t>(samples[0].size());
        for (std::uint32_t done = 0; done < frames;) {
            const auto count = std::min(frames - done, blockSize ? blockSize : DrawBlockSize());
            float* const channels[] = {samples[0].data() + done, samples[1].data() + done};
            instance.Process(count, channels, context);
            done += count;
        }
        return *this;
    }

    // NaN when a sample isn't finite.
    float GetPeak() const {
        float peak = 0;
        for (const auto& channel : samples)
            for (const float sample : channel)
                peak = std::isfinite(sample) ? std::max(peak, std::fabs(sample)) : NAN;
        return peak;
    }

    // The greatest difference, as far as both sounds go; NaN when a sample isn't finite.
    float GetDifference(const Sound& other) const {
        Sound difference(std::uint32_t(std::min(samples[0].size(), other.samples[0].size())));
        for (std::size_t c = 0; c < std::size(samples); ++c)
            for (std::size_t i = 0; i < difference.samples[c].size(); ++i)
                difference.samples[c][i] = samples[c][i] - other.samples[c][i];
        return difference.GetPeak();
    }

private:
    // Any length up to 16384, and short ones as often as long ones.
    std::uint32_t DrawBlockSize() {
        const auto limit = std::uint32_t(1) << random() % 15;
        return 1 + std::uint32_t(random() % limit);
    }

    std::vector<float> samples[2];
    std::minstd_rand random{1};
};

} // namespace TestSupport
