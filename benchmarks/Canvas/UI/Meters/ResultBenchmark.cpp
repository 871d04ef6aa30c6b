// What a result of a meter costs its view. Nothing is allocated for it after the first one.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Meters/CollisionEventMeter.h"
#include "Canvas/UI/Meters/MaskingMeterUI.h"
#include "Canvas/UI/Meters/SmoothDataStreamQueue.h"
#include "Canvas/UI/Meters/SpectrumRenderer.h"
#include "DSP/Meter/FakeProvider.h"
#include "support/AllocationCounter.h"

#include <benchmark/benchmark.h>

namespace UI {
namespace {

// Calls takeResult once before it starts counting, so that buffers made for the first result don't
// show up. The counter is the total over all iterations and not an average, so a single stray
// allocation is visible.
template <typename Function>
void Measure(benchmark::State& state, Function takeResult) {
    takeResult();
    const std::size_t before = TestSupport::allocations;
    for (auto _ : state)
        takeResult();
    state.counters["allocations"] = static_cast<double>(TestSupport::allocations - before);
}

// View and Result are named by the caller, while Options are deduced and handed on as the last
// arguments of the view's constructor.
template <typename View, typename Result, typename... Options>
void TakeBands(benchmark::State& state, const char* property, const Options&... options) {
    const auto canvas =
        std::make_shared<Canvas>("Benchmark", 0, 0, String(), String(), false, FontCacheOptions{});
    FakeProvider<Result> provider;
    // The provider is registered under the name that the view's property is set to below; the two
    // strings have to match.
    canvas->AddKVCObject("Meter", static_cast<DSP::Meter::MeterResultProvider<Result>*>(&provider));
    const auto scale = SpectrumRenderer::MakeFreqScale();
    const std::vector<DSP::Psychoacoust::BarkBand> bands(40, {500, 400, 600});
    // The view gets a bare pointer to the scale, which is declared earlier and so outlives it.
    View view(canvas->GetOffscreenFrame(), nullptr, "", bands, scale.get(), options...);
    view.SetWindowRect(0, 0, 300, 100);
    view.template SetProperty<String>(property, "Meter");
    Result result;
    // One value for each of the 40 bands.
    result.values.assign(bands.size(), 30);
    const std::vector<Result*> batch{&result};
    // The same result is sent each time. Capturing by reference is fine, because Measure makes its
    // calls before it returns.
    Measure(state, [&] { provider.EmitPointers(batch); });
}

void TakeMaskedBands(benchmark::State& state) {
    TakeBands<MaskingMeterUI, DSP::Meter::LoudnessResult>(state, "Masking Data Result Delegate");
}

void TakeCollisions(benchmark::State& state) {
    TakeBands<CollisionEventMeter, DSP::Meter::CollisionResult>(state, "Collision Meter Result Delegate",
                                                                CollisionEventMeter::Options{});
}

void TakeAudio(benchmark::State& state) {
    constexpr std::uint32_t frames = 1024;
    SmoothDataStreamQueue queue({14400, {"Input", "Output"}});
    DSP::MultichannelBuffer<float> buffer(2, frames);
    // Both streams read the same buffer, so each Append takes in 1024 frames of two channels
    // twice.
    const SmoothDataStreamQueue::StreamDataMap views{{"Input", buffer.GetView()},
                                                     {"Output", buffer.GetView()}};
    Measure(state, [&] { queue.Append(views, {0, frames}); });
}

BENCHMARK(TakeMaskedBands);
BENCHMARK(TakeCollisions);
BENCHMARK(TakeAudio);

} // namespace
} // namespace UI
