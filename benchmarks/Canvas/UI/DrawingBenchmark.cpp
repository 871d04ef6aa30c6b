// Painting an editor of 1000 x 738 points at scale 2; drawRoundRect/1 is at scale 1.
#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/MemoryHostWindow.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

constexpr UI::Size size{1000, 738};

void blendEditor(benchmark::State& state) {
    UI::Native::DIBSection ground, layer;
    // Both buffers measure 2000 x 1476 pixels, which is 1000 x 738 points at scale 2.
    for (auto* buffer : {&ground, &layer})
        buffer->Create({2 * size.m_xWidth, 2 * size.m_yHeight}, 2);
    // Stride times height covers whole rows, including any padding beyond the width.
    std::fill_n(ground.GetPixels(), ground.GetStride() * ground.GetHeight(), 0xFF203040);
    std::fill_n(layer.GetPixels(), layer.GetStride() * layer.GetHeight(), 0x80604020);
    for (auto _ : state) {
        // The ground is not refilled between iterations, so each blend starts from the result of
        // the one before.
        UI::Blit::BlendBitmap(layer, UI::Rect::At({}, layer.GetSize()), ground, {}, true,
                              static_cast<std::uint8_t>(state.range(0)));
        benchmark::DoNotOptimize(ground.GetPixels());
    }
}

void fillEditor(benchmark::State& state) {
    UI::OffscreenMemoryDrawContext context("Benchmark");
    context.SetSize(size, 2);
    for (auto _ : state)
        context.DrawRect(UI::Rect::At({}, size), UI::ShapeStyle::Filled, 0x604020,
                         static_cast<std::uint8_t>(state.range(0)));
}

void drawRoundRect(benchmark::State& state) {
    UI::OffscreenMemoryDrawContext context("Benchmark");
    // The argument is the scale: the same rectangle in points covers four times as many pixels at
    // 2 as at 1.
    context.SetSize(size, static_cast<float>(state.range(0)));
    for (auto _ : state)
        context.DrawRoundRect({10, 109, 10, 39}, 6, UI::ShapeStyle::Filled, 0x604020, 255);
}

void passWithNothingInvalid(benchmark::State& state) {
    const auto canvas = std::make_shared<UI::Canvas>("Benchmark", 0, 0, String(), "UI/Layout", false,
                                                     UI::FontCacheOptions{.enabled = false, .cacheFile{}});
    // The host gets a bare pointer to the canvas, so the canvas is declared first and is destroyed
    // last.
    UI::MemoryHostWindow host(canvas.get(), size, 2);
    host.Open();
    // Painting once before the loop deals with what opening the window left to draw; otherwise the
    // first timed pass would include it.
    host.Paint();
    for (auto _ : state)
        host.GetFrame()->RenderInvalidRegions(true);
}

BENCHMARK(blendEditor)->Arg(255)->Arg(128)->Unit(benchmark::kMillisecond);
BENCHMARK(fillEditor)->Arg(255)->Arg(128)->Unit(benchmark::kMillisecond);
BENCHMARK(drawRoundRect)->Arg(1)->Arg(2);
BENCHMARK(passWithNothingInvalid);

} // namespace
