// The slowest block of the product's chain while it learns and meters, and when something is switched: 64
// frames in stereo at 48 kHz.
#include "DSP/Element/Element.h"
#include "DSP/Meter/MeterResultDelegateBase.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"
#include "Product/DSP/Signal.h"
#include "Product/DSP/Transform.h"
#include "support/RecordingElementHost.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <list>
#include <numeric>

namespace {

using Clock = std::chrono::steady_clock;
using DSP::ElementThreadID;
using OrvelReverb::LearnState;

constexpr std::uint32_t sampleRate = 48000;
constexpr std::uint32_t frames = 64;
// Six seconds: 6 * 48000 / 64 = 4500 blocks.
constexpr std::uint32_t blockCount = 6 * sampleRate / frames;
// 25 blocks last 33.3 ms, so a run has 4500 / 25 = 180 idle turns.
constexpr std::uint32_t blocksAnIdleTurn = 25;
constexpr std::uint32_t startingTurn = 8; // so that the hops of the learners fall on those of the meters

// Each kind of work has its own bit, so that they can be combined with |.
enum Work : unsigned { Plain = 0, AutoCut = 1, Unmask = 2, Meters = 4, Switches = 8 };

// Short notes an octave apart, whose reverberation hides the noise between them.
TestSupport::Signal MakeNotes() {
    auto signal = TestSupport::MakeNoise(blockCount * frames, 0.1f);
    auto notes = TestSupport::MakeSine(blockCount * frames, 55, 0.08f);
    // Adds 110, 220 and so on up to 7040 Hz, as 14080 is past the limit. The amplitude falls with
    // the square root of the frequency, from 0.17 at 110 Hz to 0.02 at 7040 Hz.
    for (double frequency = 110; frequency < 8000; frequency *= 2)
        TestSupport::AddSine(notes, frequency, float(0.08 * std::sqrt(500 / frequency)));
    // The notes sound in the first 12000 of every 24000 samples; the quarter second after that has
    // the noise alone.
    for (std::size_t c = 0; c < signal.size(); ++c)
        for (std::size_t i = 0; i < signal[c].size(); ++i)
            if (i % (sampleRate / 2) < sampleRate / 4)
                signal[c][i] += notes[c][i];
    return signal;
}

class Chain {
public:
    explicit Chain(unsigned chosenWork) : work(chosenWork) {
        // Play dereferences this position to advance it, so it needs a value first.
        host.samplePosition = 0;
        Set("Reverb", "UseFixedSeed", true);
        if (work & Meters) {
            Set("OutputElement", "ProcessDryPowerSpectrum", true);
            // Subscribes to each stream of each element, so that all meters have a listener while
            // the chain runs.
            for (const auto& [name, element] : transform.GetDSPSet().GetElements())
                for (const auto& [streamName, stream] : element->GetNameMap())
                    subscriptions.emplace_back(dynamic_cast<DSP::Meter::MeterResultDelegateBase*>(stream));
        }
        host.processingActive = true;
    }

    // What the main thread does between blocks.
    void Idle(std::uint32_t turn) {
        // Done on every turn and before any parameter is set, so commands that the audio side has
        // returned are dealt with first.
        for (const auto& [name, element] : transform.GetDSPSet().GetElements())
            element->ProcessReturnedCommands();
        // Learning is started once in a run, at turn 8, which is block 200.
        if (turn == startingTurn && (work & AutoCut))
            Set("PreEqualizer", "LearnState", unsigned(LearnState::WaitingForAudio));
        if (turn == startingTurn && (work & Unmask))
            Set("PostEqualizer", "LearnState", unsigned(LearnState::WaitingForAudio));
        // Turns 0, 4, 8 and so on become steps 0, 1, 2. Reshape takes the turns halfway between,
        // so a switch and a change of shape never fall on the same block and their costs stay
        // apart.
        if (turn % 4 == 0 && (work & Switches))
            Switch(turn / 4);
        if (turn % 4 == 2 && (work & Switches))
            Reshape(turn / 4);
    }

    Clock::duration Play(float* const* channels) {
        // The clock covers nothing but the processing. The position moves on after it has stopped.
        const auto start = Clock::now();
        transform.Process(frames, channels);
        const auto cost = Clock::now() - start;
        *host.samplePosition += frames;
        return cost;
    }

    unsigned CountLearnedBands(const char* equalizer) const {
        const auto element = transform.GetDSPSet().GetElement(equalizer);
        unsigned count = 0;
        // Each flag adds 0 or 1. std::get throws if the parameter isn't a bool.
        for (int band = 0; band < 10; ++band)
            count += std::get<bool>(element->GetParamByName(
                ElementThreadID::Audio, String(fmt::format("Learned Band {} Enable", band))));
        return count;
    }

private:
    void Set(const char* element, const char* param, DSP::ParamValueVariant value) {
        transform.GetDSPSet().GetElement(element)->SetParamByName(ElementThreadID::UI, param, value);
    }

    // Each even step turns the next switch on, each odd one turns it off again.
    void Switch(std::uint32_t step) {
        constexpr std::pair<const char*, const char*> switches[] = {
            {"OutputElement", "GlobalBypass"},
            {"OutputElement", "ProcessDryPowerSpectrum"},
            {"PreEqualizer", "Bypass"},
            {"PostEqualizer", "Bypass"},
            {"Shaper", "Bypass"},
            {"Reverb", "ReverbEarlyOneBypass"},
            {"Reverb", "ReverbTailOneBypass"},
            {"Reverb", "ReverbTailTwoBypass"},
            {"MaskingMeter", "Clear Collisions On Toggle"}};
        // Steps 0 and 1 turn the first switch on and off, steps 2 and 3 the second. Step 18 gives
        // 9 % 9 = 0 and starts over. A run has 45 steps, so it goes through the nine switches two
        // and a half times.
        const auto& [element, param] = switches[step / 2 % std::size(switches)];
        Set(element, param, step % 2 == 0);
    }

    void Reshape(std::uint32_t step) {
        for (const std::string tail : {"ReverbTailOne", "ReverbTailTwo"}) {
            // The type goes through 0, 1 and 2 while the size alternates between 40 and 4, so the
            // six combinations repeat after six steps.
            Set("Reverb", (tail + "ReverbType").c_str(), step % 3);
            Set("Reverb", (tail + "ReverbSize").c_str(), step % 2 ? 4.0f : 40.0f);
        }
    }

    const unsigned work;
    TestSupport::RecordingElementHost host;
    OrvelReverb::Transform transform{&host, DSP::ChannelConfig::Stereo, sampleRate};
    // Declared after the transform, so the subscriptions end before the elements whose streams
    // they refer to are destroyed. A list never moves its items when it grows.
    std::list<DSP::Meter::MeterSubscriberSentry> subscriptions;
};

// Other programs disturb single blocks, so each counts with the best of its runs.
void DearestBlock(benchmark::State& state, unsigned work) {
    static const auto notes = MakeNotes();
    // Kept across all runs. The maximum as a start lets the first run replace every entry.
    std::vector<Clock::duration> costs(blockCount, Clock::duration::max());
    for (auto _ : state) {
        // A new chain and a new copy of the notes for each run, as processing overwrites the
        // signal. Thus a given block meets the same input and history every time, and its costs
        // can be compared.
        Chain chain(work);
        auto signal = notes;
        for (std::uint32_t block = 0; block < blockCount; ++block) {
            if (block % blocksAnIdleTurn == 0)
                chain.Idle(block / blocksAnIdleTurn);
            float* const channels[] = {&signal[0][block * frames], &signal[1][block * frames]};
            costs[block] = std::min(costs[block], chain.Play(channels));
        }
        // Replaced in each run, so the count of the last one is reported. It shows whether the
        // learners found anything to do.
        state.counters["bands"] =
            chain.CountLearnedBands("PreEqualizer") + chain.CountLearnedBands("PostEqualizer");
    }
    const auto toPercent = [](std::chrono::duration<double> cost) {
        // The share of a block's own duration, 64 / 48000 s = 1.33 ms, that processing it takes. A
        // cost of 0.1 ms gives 7.5 percent.
        return 100 * cost.count() * sampleRate / frames;
    };
    const auto dearest = std::ranges::max_element(costs);
    state.counters["percent"] = toPercent(*dearest);
    state.counters["block"] = double(dearest - costs.begin());
    // The mean of the best costs, not of all runs: their sum as a percentage of one block, divided
    // by the number of blocks.
    state.counters["meanPercent"] = toPercent(std::reduce(costs.begin(), costs.end())) / blockCount;
}

const bool registered = [] {
    const std::pair<const char*, unsigned> cases[] = {{"DearestBlock/plain", Plain},
                                                      {"DearestBlock/autoCut", AutoCut},
                                                      {"DearestBlock/unmask", Unmask},
                                                      {"DearestBlock/meters", Meters},
                                                      {"DearestBlock/all", AutoCut | Unmask | Meters},
                                                      {"DearestBlock/switches", Switches},
                                                      {"DearestBlock/switchesAndMeters", Switches | Meters}};
    // One iteration plays all 4500 blocks, so ten iterations give each block ten chances to run
    // undisturbed.
    for (const auto& [name, work] : cases)
        benchmark::RegisterBenchmark(name, DearestBlock, work)->Iterations(10)->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
