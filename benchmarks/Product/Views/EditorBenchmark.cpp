// What the user waits for in the whole editor, with layout and painting.
#include "Controller/BoolParam.h"
#include "Product/Views/OpenEditor.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

namespace OrvelReverb {

namespace {

// Includes making the instance, and what all editors share.
void OpeningFirst(benchmark::State& state) {
    for (auto _ : state)
        const OpenEditor editor;
}

// The editor is made and opened once before timing, so what is needed just the first time is left
// out. Each iteration includes the closing.
void Opening(benchmark::State& state) {
    OpenEditor editor;
    for (auto _ : state) {
        editor.Close();
        editor.Open();
    }
}

void Resting(benchmark::State& state) {
    OpenEditor editor;
    // Layers that move smoothly follow real time.
    for (int i = 0; i < 10; ++i) {
        // Ten real pauses of 33 ms, each followed by a picture, let such movements come to an end
        // before the measurement.
        std::this_thread::sleep_for(std::chrono::milliseconds(33));
        editor.Wait(33);
        editor.GetView().GetPicture();
    }
    for (auto _ : state) {
        editor.Wait(33);
        if (editor.GetView().IsInvalid()) {
            // SkipWithError marks the run as failed but doesn't leave the loop, hence the break.
            state.SkipWithError("There is nothing to paint");
            break;
        }
    }
}

// Drags there and back, by one point each time.
void Dragging(benchmark::State& state, Platform::Point start) {
    OpenEditor editor(static_cast<float>(state.range(0)));
    editor.GetValues().GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->Set(true);
    // Paints the changed parameter now, so that the first step of the drag doesn't pay for it.
    editor.GetView().GetPicture();
    auto& user = editor.GetView();
    using Kind = Platform::Input::Kind;
    user.Send({.kind = Kind::Down, .at = start, .clicks = 1});
    int step = 0;
    for (auto _ : state) {
        step = (step + 1) % 40;
        // The distance rises from 0 to 20 and falls again: step 19 gives 19, step 20 gives 20,
        // step 21 gives 19. After 40 steps the pointer is back at the start, with no jump on the
        // way.
        const int distance = step < 20 ? step : 40 - step;
        user.Send(
            {.at = {start.x + distance, start.y - distance}, .flags = Platform::InputFlags::LeftButton});
        user.GetPicture();
    }
    user.Send({.kind = Kind::Up, .at = start});
}

void MeasureDrag(const char* control, Platform::Point start) {
    // Each Arg arrives as state.range(0), the scale of the editor. The start point is the same for
    // both scales.
    benchmark::RegisterBenchmark((std::string("Dragging/") + control).c_str(), Dragging, start)
        ->ArgName("scale")
        ->Arg(1)
        ->Arg(2)
        ->Unit(benchmark::kMillisecond);
}

// Must stay the first one registered and run once: after any other editor has opened, what editors
// share exists already.
BENCHMARK(OpeningFirst)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Opening)->Unit(benchmark::kMillisecond);
BENCHMARK(Resting)->Iterations(10000);

const bool areDragsMeasured = [] {
    MeasureDrag("gauge", {106, 116});
    MeasureDrag("blend node", {393, 256});
    MeasureDrag("chorus node", {691, 128});
    MeasureDrag("slider", {700, 278});
    MeasureDrag("equalizer node", {494, 489});
    MeasureDrag("learned amount", {697, 431});
    return true;
}();

} // namespace

} // namespace OrvelReverb
