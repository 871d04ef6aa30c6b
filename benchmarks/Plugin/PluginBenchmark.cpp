// What the plug-in as it is shipped costs its host.
#include "Plugin/Sound.h"

#include <benchmark/benchmark.h>

using TestSupport::Instance;
using TestSupport::Sound;

namespace {

void NewInstance(benchmark::State& state) {
    for (auto _ : state)
        Instance();
}

BENCHMARK(NewInstance)->Unit(benchmark::kMillisecond);

enum Signal { Noise, Silence, Automated };

void Block(benchmark::State& state, Signal signal) {
    const auto frames = static_cast<std::uint32_t>(state.range(0));
    Instance instance;
    const auto parameters = instance.GetParameters();
    Sound sound(frames);
    std::uint32_t next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        sound.FillWithNoise(signal == Silence ? 0 : 0.25f);
        state.ResumeTiming();
        if (signal == Automated) {
            const auto index = next++ % parameters.size();
            const auto& range = parameters[index];
            const float share = static_cast<float>(next % 17) / 16;
            instance.SetValue(Instance::Audio, static_cast<std::uint32_t>(index),
                              range.minimum + share * (range.maximum - range.minimum));
        }
        sound.Play(instance, frames);
    }
}

BENCHMARK_CAPTURE(Block, noise, Noise)->Arg(64)->Arg(512);
BENCHMARK_CAPTURE(Block, silence, Silence)->Arg(64)->Arg(512);
BENCHMARK_CAPTURE(Block, automated, Automated)->Arg(64)->Arg(512);

} // namespace
