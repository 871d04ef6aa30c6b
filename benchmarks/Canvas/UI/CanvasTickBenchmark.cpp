// What an open editor costs 30 times a second while nothing happens in it.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"

#include <benchmark/benchmark.h>

namespace {

void TickWithNothingDue(benchmark::State& state) {
    const auto canvas =
        std::make_shared<UI::Canvas>("Benchmark", 0, 0, String(), "UI/Layout", false, UI::FontCacheOptions{});
    UI::Frame frame(canvas.get(), {}, UI::Rect::At(0, 0, 1000, 738));
    auto* parent = new UI::Window(&frame, nullptr, "Parent");
    for (int i = 0; i < 1000; ++i)
        canvas->SetTimer(new UI::Window(&frame, parent, "Child"), 3'600'000, false);
    canvas->SetTickHook([] {});
    for (auto _ : state)
        canvas->Tick();
}

BENCHMARK(TickWithNothingDue);

} // namespace
