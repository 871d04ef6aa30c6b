// What the plug-in as it is shipped costs its host.
#include "Plugin/Sound.h"

#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <vector>

using TestSupport::Instance;
using TestSupport::Sound;

namespace {

using Clock = std::chrono::steady_clock;

struct Cost {
    double duration, processor; // s
};

Cost MeasureInstance() {
    const auto start = Clock::now();
    const auto used = std::clock();
    const Instance instance;
    return {std::chrono::duration<double>(Clock::now() - start).count(),
            double(std::clock() - used) / CLOCKS_PER_SEC};
}

// With the loading of the libraries, each time in a process of its own. Has to come before all that loads
// them here. The least processor time stays the same on a busy machine.
void FirstInstance(benchmark::State& state) {
    double least = HUGE_VAL;
    for (auto _ : state) {
        int channel[2];
        Cost cost{};
        if (pipe(channel) == 0 && fork() == 0) {
            cost = MeasureInstance();
            _exit(write(channel[1], &cost, sizeof(cost)) < 0);
        }
        close(channel[1]);
        if (read(channel[0], &cost, sizeof(cost)) != sizeof(cost))
            state.SkipWithError("No instance was made");
        close(channel[0]);
        wait(nullptr);
        state.SetIterationTime(cost.duration);
        least = std::min(least, cost.processor);
    }
    state.counters["least_processor_ms"] = 1000 * least;
}

BENCHMARK(FirstInstance)->UseManualTime()->Unit(benchmark::kMillisecond);

void NewInstance(benchmark::State& state) {
    double least = HUGE_VAL;
    for (auto _ : state)
        least = std::min(least, MeasureInstance().processor);
    state.counters["least_processor_ms"] = 1000 * least;
}

BENCHMARK(NewInstance)->Unit(benchmark::kMillisecond);

enum Signal { Noise, Silence, Automated };

class Automation {
public:
    explicit Automation(Instance& target) : instance(target), parameters(target.GetParameters()) {}

    // The next parameter, at another value each time round.
    void Move() {
        const auto index = step++ % parameters.size();
        const auto& range = parameters[index];
        const float share = static_cast<float>(step % 17) / 16;
        instance.SetValue(Instance::Audio, static_cast<std::uint32_t>(index),
                          range.minimum + share * (range.maximum - range.minimum));
    }

private:
    Instance& instance;
    const std::vector<HostParameterInfo> parameters;
    std::size_t step = 0;
};

void Block(benchmark::State& state, Signal signal) {
    const auto frames = static_cast<std::uint32_t>(state.range(0));
    Instance instance;
    Automation automation(instance);
    Sound sound(frames);
    for (auto _ : state) {
        state.PauseTiming();
        sound.FillWithNoise(signal == Silence ? 0 : 0.25f);
        state.ResumeTiming();
        if (signal == Automated)
            automation.Move();
        sound.Play(instance, frames);
    }
}

BENCHMARK_CAPTURE(Block, noise, Noise)->Arg(64)->Arg(512);
BENCHMARK_CAPTURE(Block, silence, Silence)->Arg(64)->Arg(512);
BENCHMARK_CAPTURE(Block, automated, Automated)->Arg(64)->Arg(512);

// What the dearest block takes of its own duration. Other programs disturb single blocks, so each counts with
// the best of its runs.
void DearestBlock(benchmark::State& state) {
    constexpr std::uint32_t frames = 64;
    std::vector<Clock::duration> costs(5000, Clock::duration::max());
    for (auto _ : state) {
        Instance instance;
        Automation automation(instance);
        Sound sound(frames);
        for (auto& cost : costs) {
            sound.FillWithNoise(0.25f);
            const auto start = Clock::now();
            automation.Move();
            sound.Play(instance, frames);
            cost = std::min(cost, Clock::now() - start);
        }
    }
    const std::chrono::duration<double> dearest = *std::ranges::max_element(costs);
    state.counters["percent"] = 100 * dearest.count() * 48000 / frames;
}

BENCHMARK(DearestBlock)->Iterations(10)->Unit(benchmark::kMillisecond);

} // namespace
