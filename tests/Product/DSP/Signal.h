// Makes test signals, and runs them through whatever processes in place.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <random>
#include <vector>

namespace TestSupport {

using Signal = std::vector<std::vector<float>>; // by channel

inline Signal MakeNoise(std::uint32_t frames, float peak = 0.5f) {
    // The fixed seed repeats the same noise on each call, so runs can be compared. The channels
    // are filled one after the other from one generator, so they differ, and the second depends on
    // the number of frames.
    std::mt19937 generator(1);
    std::uniform_real_distribution<float> distribution(-peak, peak);
    Signal signal(2, std::vector<float>(frames));
    for (auto& channel : signal)
        for (float& sample : channel)
            sample = distribution(generator);
    return signal;
}

// Adds the same sine to both channels.
inline void AddSine(Signal& signal, double frequency, float peak, float sampleRate = 48000) {
    for (auto& channel : signal)
        for (std::size_t i = 0; i < channel.size(); ++i)
            channel[i] +=
                peak * float(std::sin(2 * std::numbers::pi * frequency * double(i) / double(sampleRate)));
}

// Starts at phase zero, so signals made of whole periods join without a step: for 100 Hz at 48000
// Hz, multiples of 480 frames.
inline Signal MakeSine(std::uint32_t frames, double frequency, float peak = 0.5f, float sampleRate = 48000) {
    Signal signal(2, std::vector<float>(frames));
    AddSine(signal, frequency, peak, sampleRate);
    return signal;
}

template <typename Processor>
void Process(Processor& processor, Signal& signal, std::uint32_t blockSize = 512) {
    // There must be at least one channel, and the others must be as long as the first.
    const auto frames = std::uint32_t(signal[0].size());
    std::vector<float*> channels(signal.size());
    for (std::uint32_t done = 0; done < frames; done += blockSize) {
        for (std::size_t c = 0; c < signal.size(); ++c)
            channels[c] = signal[c].data() + done;
        // The last block takes what remains: 4000 frames in blocks of 300 end with one of 100.
        processor.Process(std::min(blockSize, frames - done), channels.data());
    }
}

// The greatest step from one sample to the next: a click stands out.
inline float GetSteepest(const std::vector<float>& samples) {
    // Fewer than two samples give 0.
    float steepest = 0;
    for (std::size_t i = 1; i < samples.size(); ++i)
        steepest = std::max(steepest, std::abs(samples[i] - samples[i - 1]));
    return steepest;
}

} // namespace TestSupport
