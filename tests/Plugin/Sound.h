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

    // Makes each sample of both channels.
    template <typename Function>
    Sound& Fill(Function function) {
        for (auto& channel : samples)
            std::generate(channel.begin(), channel.end(), function);
        return *this;
    }

    Sound& FillWithNoise(float amplitude = 0.5f) {
        return Fill([this, amplitude] {
            return std::uniform_real_distribution<float>(-amplitude, amplitude)(random);
        });
    }

    // In blocks of so many frames, or each of another length for 0.
    Sound& Play(Instance& instance, std::uint32_t blockSize, const HookMusicalContext* context = nullptr) {
        const auto frames = static_cast<std::uint32_t>(samples[0].size());
        for (std::uint32_t done = 0; done < frames;) {
            const auto wanted = blockSize ? blockSize : std::uint32_t(1) << random() % 14;
            const auto count = std::min(frames - done, wanted - (blockSize ? 0 : wanted / 3));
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

    const std::vector<float>& GetChannel(std::size_t index) const { return samples[index]; }

private:
    std::vector<float> samples[2];
    std::minstd_rand random{1};
};

} // namespace TestSupport
