// Each kind of element in the chain by itself, switched on: 512 frames of noise in stereo at 48 kHz.
#include "DSP/Element/Element.h"
#include "Product/DSP/Transform.h"
#include "support/RecordingElementHost.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

namespace {

constexpr std::uint32_t blockSize = 512;

// Builds the whole chain, then looks up one element by name and calls it directly, so the cost of
// the others stays out of the result.
void process(benchmark::State& state, const char* name) {
    TestSupport::RecordingElementHost host;
    OrvelReverb::Transform transform(&host, DSP::ChannelConfig::Stereo, 48000);
    const auto element = transform.GetDSPSet().GetElement(name);
    element->SetParamByName(DSP::ElementThreadID::UI, "Bypass", false);

    // The fixed seed gives each run the same noise, which keeps results comparable.
    std::minstd_rand random{1};
    std::uniform_real_distribution<float> value(-0.25f, 0.25f);
    float noise[2 * blockSize], block[2 * blockSize];
    std::ranges::generate(noise, [&] { return value(random); });
    float* const channels[] = {block, block + blockSize};
    for (auto _ : state) {
        // The element writes its output over its input. Without a fresh copy it would be fed its
        // own result in the next iteration. The copy is timed too.
        std::ranges::copy(noise, block);
        element->Process(blockSize, channels);
        benchmark::DoNotOptimize(block);
    }
}

// Registered from a list during static initialization. The name is both the label and the element
// to look up.
const bool registered = [] {
    for (const char* name : {"PreEqualizer", "Shaper", "Reverb", "PostEqualizer", "OutputElement",
                             "MaskingMeter", "DryPowerSpectrum", "SmoothAudioStreamer"})
        benchmark::RegisterBenchmark(name, process, name);
    return true;
}();

} // namespace
