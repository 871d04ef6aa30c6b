// What the plug-in as it is shipped costs its host.
#include "Plugin/Sound.h"

#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <ctime>
#include <deque>
#include <memory>
#include <thread>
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

// Includes loading the libraries, each time in a process of its own. Has to run before anything loads them
// here. The least processor time stays the same on a busy machine.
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

// A host in a process of its own, which plays what it has opened.
class PlayingHost {
public:
    // Has to be made before anything is loaded here, too.
    PlayingHost() {
        int forHost[2], fromHost[2];
        if (pipe(forHost) != 0 || pipe(fromHost) != 0)
            std::abort();
        process = fork();
        if (process == 0)
            Run(forHost[0], fromHost[1]);
        orders = forHost[1];
        answers = fromHost[0];
        close(forHost[0]);
        close(fromHost[1]);
    }

    ~PlayingHost() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        close(orders);
        close(answers);
    }

    PlayingHost(const PlayingHost&) = delete;
    PlayingHost& operator=(const PlayingHost&) = delete;

    // Has it open a project with this many instances.
    void Open(int instanceCount) const {
        if (write(orders, &instanceCount, sizeof instanceCount) < 0)
            std::abort();
    }

    // The time that the slowest of them took, in seconds; infinite when the host has died.
    double WaitUntilOpen() const {
        double slowest = 0;
        return read(answers, &slowest, sizeof slowest) == sizeof slowest ? slowest : HUGE_VAL;
    }

private:
    [[noreturn]] static void Run(int orders, int answers) {
        std::vector<std::unique_ptr<Instance>> instances(1000);
        std::atomic<std::size_t> count = 0;
        std::thread([&] {
            constexpr std::uint32_t frames = 512;
            Sound sound(frames);
            for (;;) {
                const auto next = Clock::now() + std::chrono::microseconds(1'000'000 * frames / 48000);
                for (std::size_t i = 0; i < count; ++i)
                    sound.FillWithNoise(0.25f).Play(*instances[i], frames);
                std::this_thread::sleep_until(next);
            }
        }).detach();
        for (int wanted; read(orders, &wanted, sizeof wanted) == sizeof wanted;) {
            double slowest = 0;
            for (; wanted > 0; --wanted) {
                const auto start = Clock::now();
                auto& instance = *(instances[count] = std::make_unique<Instance>());
                instance.Restore(instance.Save());
                ++count;
                slowest = std::max(slowest, std::chrono::duration<double>(Clock::now() - start).count());
            }
            if (write(answers, &slowest, sizeof slowest) < 0)
                break;
        }
        _exit(0);
    }

    pid_t process;
    int orders, answers;
};

// The hosts open their projects at the same time. Afterwards one of them gets one more instance, and then a
// new host its first.
void Projects(benchmark::State& state) {
    for (auto _ : state) {
        std::deque<PlayingHost> hosts(static_cast<std::size_t>(state.range(0)));
        const auto start = Clock::now();
        for (const auto& host : hosts)
            host.Open(static_cast<int>(state.range(1)));
        double slowest = 0;
        for (const auto& host : hosts)
            slowest = std::max(slowest, host.WaitUntilOpen());
        if (slowest == HUGE_VAL) {
            state.SkipWithError("A host has died");
            break;
        }
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
        state.counters["slowest_instance_ms"] = 1000 * slowest;
        hosts[0].Open(1);
        state.counters["next_instance_ms"] = 1000 * hosts[0].WaitUntilOpen();
        hosts.emplace_back().Open(1);
        state.counters["next_host_ms"] = 1000 * hosts.back().WaitUntilOpen();
    }
}

BENCHMARK(Projects)
    ->ArgNames({"hosts", "instances"})
    ->Args({1, 50})
    ->Args({1, 200})
    ->Args({4, 50})
    ->Args({6, 50})
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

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

// The share of its own duration that the slowest block takes. Other programs disturb single blocks, so each
// counts with the best of its runs.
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
