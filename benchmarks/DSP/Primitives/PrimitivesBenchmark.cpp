// What the audio thread runs, in blocks of 512 stereo frames; 10.7 ms of sound at 48 kHz.
#include "DSP/Primitives/Convolution/Crossover.h"
#include "DSP/Primitives/Filter/Enveloper.h"
#include "DSP/Primitives/Levels/LevelMatcher.h"
#include "DSP/Primitives/Levels/LoudnessModel.h"
#include "DSP/Primitives/Spectral/AutoNodePlacementProcessor.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

constexpr std::uint32_t frames = 512;

// Two channels of noise from a fixed seed, so each run processes the same samples. The generator
// runs on from the first channel into the second, so the channels differ.
struct Noise {
    Noise() {
        std::mt19937 random(1);
        std::normal_distribution<float> value(0, 0.1f);
        for (std::uint32_t c = 0; c < 2; ++c)
            for (std::uint32_t i = 0; i < frames; ++i)
                buffer.GetChannel(c)[i] = value(random);
    }

    DSP::MultichannelBuffer<float> buffer{2, frames};
    // Points into buffer, which therefore has to be declared before it.
    const DSP::MultichannelBufferView<float> view = buffer.GetView();
};

void envelope(benchmark::State& state) {
    Noise noise;
    std::vector<float> result(frames);
    // One for each channel, so that no channel's signal runs into the envelope of the other. An
    // iteration covers both.
    DSP::Enveloper envelopers[2];
    for (auto _ : state)
        for (std::uint32_t c = 0; c < 2; ++c) {
            envelopers[c].Process(frames, noise.view.GetChannel(c), result.data());
            benchmark::DoNotOptimize(result.data());
        }
}

void matchLevel(benchmark::State& state) {
    // The noise in result is only a start value; the object serves as an output buffer of the
    // right size.
    Noise noise, result;
    DSP::LevelMatcher matcher(48000, {.referenceTime = 0.28f, .attackTime = 0.1f, .releaseTime = 0.8f});
    for (auto _ : state) {
        matcher.Process(noise.view.GetChannel(0), noise.view, result.view);
        benchmark::DoNotOptimize(result.view.GetChannel(0));
    }
}

void partialLoudness(benchmark::State& state) {
    std::vector<float> centres(110), signal(110, 1e5f), masker(110, 1e4f), result(110);
    // The centres lie almost evenly at the bottom and grow by a nearly constant ratio at the top:
    // the first is 650 * sinh(0.5 / 28), about 11.6, and the last 650 * sinh(109.5 / 28), about
    // 16200.
    for (std::size_t i = 0; i < centres.size(); ++i)
        centres[i] = 650 * std::sinh((float(i) + 0.5f) / 28);
    const DSP::LoudnessModelParameters model(centres);
    const auto view = [](std::vector<float>& values) {
        float* const channel = values.data();
        return DSP::MultichannelBufferView<float>(1, std::uint32_t(values.size()), &channel);
    };
    for (auto _ : state) {
        computePartialLoudness(model, view(signal), view(masker), view(result));
        benchmark::DoNotOptimize(result.data());
    }
}

void splitBands(benchmark::State& state) {
    Noise noise;
    // Two crossover frequencies make three bands, so each output channel has room for 3 * 512 =
    // 1536 samples.
    DSP::MultichannelBuffer<float> bands(2, 3 * frames);
    const float frequencies[] = {200, 2000};
    Crossover crossover;
    // Initialize fixes channels, rate and block size; the frequencies follow in Setup, and both
    // come before the first Process.
    crossover.Initialize(2, 48000, frames);
    crossover.Setup(frequencies, {.filterLength = 32768});
    float* out[] = {bands.GetChannel(0), bands.GetChannel(1)};
    for (auto _ : state) {
        crossover.Process(noise.view.GetChannelPointers(), frames, out);
        benchmark::DoNotOptimize(out[0]);
    }
}

void placeNodes(benchmark::State& state) {
    Noise noise;
    // Eight equal node settings. The four named indices point into them, so they have to stay
    // below 8, and nodes below has one entry for each setting.
    DSP::AutoNodePlacementProcessor processor(
        48000, 2, std::vector<DSP::AutoNodePlacementProcessor::NodeSettings>(8, {50, 10000, 300, true}),
        {.highest = 4, .low = 5, .lowest = 6, .high = 7});
    std::vector<DSP::AutoNodePlacementProcessor::Node> nodes(8);
    for (auto _ : state)
        processor.Process(noise.view, nodes);
}

BENCHMARK(envelope);
BENCHMARK(matchLevel);
BENCHMARK(partialLoudness);
BENCHMARK(splitBands);
BENCHMARK(placeNodes);

} // namespace
