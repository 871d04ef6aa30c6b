// The whole reverb in stereo at 44.1 kHz. "realtime" says how many times faster than the music it is.
#include "PluginCore/Audio/FloatingPointMode.h"
#include "Product/DSP/Reverb/Reverb.h"
#include "support/RecordingElementHost.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

namespace {

constexpr float sampleRate = 44100;
constexpr std::uint32_t blockSize = 512;

class RunningReverb {
public:
    RunningReverb() {
        std::mt19937 random(1);
        std::normal_distribution<float> value(0, 0.2f);
        std::ranges::generate(noise, [&] { return value(random); });
        // 500 blocks of 512 frames are about 5.8 seconds of noise, so timing starts with a reverb
        // that is already full of sound.
        for (unsigned i = 0; i < 500; ++i)
            ProcessNoise();
    }

    void ProcessNoise() {
        std::ranges::copy(noise, block);
        Process();
    }

    // The block holds the last output, as the reverb works in place, so it has to be cleared each
    // time.
    void ProcessSilence() {
        std::ranges::fill(block, 0.f);
        Process();
    }

private:
    void Process() {
        float* const channels[] = {block, block + blockSize};
        reverb.Process(blockSize, channels);
        benchmark::DoNotOptimize(block);
    }

    // Members are made in this order and destroyed in reverse: this one is in place before the
    // reverb is built and warmed up, and outlasts it. The host must also precede the reverb, which
    // takes its address.
    const FloatingPointMode flushing;
    TestSupport::RecordingElementHost host;
    OrvelReverb::Reverb reverb{&host, DSP::ChannelConfig::Stereo, "Reverb", sampleRate};
    float noise[2 * blockSize];
    float block[2 * blockSize]; // left, then right
};

void report(benchmark::State& state) {
    // kIsRate divides the seconds of audio by the time measured. 1000 iterations are 11.6 seconds
    // of audio; done in 0.1 seconds, they give 116.
    state.counters["realtime"] =
        benchmark::Counter(double(state.iterations()) * blockSize / sampleRate, benchmark::Counter::kIsRate);
}

void reverbDuringMusic(benchmark::State& state) {
    RunningReverb reverb;
    for (auto _ : state)
        reverb.ProcessNoise();
    report(state);
}

// The tail fades through ever smaller numbers into silence.
void reverbAfterMusic(benchmark::State& state) {
    RunningReverb reverb;
    for (auto _ : state)
        reverb.ProcessSilence();
    report(state);
}

} // namespace

BENCHMARK(reverbDuringMusic);
BENCHMARK(reverbAfterMusic);
