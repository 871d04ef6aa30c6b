// One frame of the spectrum view at scale 2.
#include "Canvas/UI/Meters/SpectrumRenderer.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

void DrawSpectrum(benchmark::State& state) {
    constexpr int width = 1280, height = 560;
    std::vector<std::uint32_t> words(width * height);
    std::vector<float> magnitudes(1025);
    // Uneven but repeatable input: the sine lies between -1 and 1, so the magnitudes stay between
    // about 0.001 and 0.021 and never reach zero.
    for (std::size_t i = 0; i < magnitudes.size(); ++i)
        magnitudes[i] = 0.01F * (1.1F + std::sin(static_cast<float>(i * i)));
    UI::SpectrumRenderer renderer(48000);
    const auto scale = UI::SpectrumRenderer::MakeFreqScale();
    // The scales and the renderer work in points, 640 x 280, and the canvas doubles them to the
    // 1280 x 560 pixels of the buffer.
    scale->SetSize(width / 2);
    renderer.SetFreqScale(scale.get());
    const auto levels = UI::SpectrumRenderer::MakeMagScale("Levels");
    levels->SetSize(height / 2);
    renderer.SetMagScale(levels.get());
    renderer.SetSize({width / 2, height / 2});
    UI::StreamStyle style;
    style.fillColor = state.range(0) ? 0xFF566068 : 0;
    for (auto _ : state) {
        // A new canvas for each frame, since Scale would otherwise multiply with that of the frame
        // before.
        Platform::Graphics::Canvas canvas({words.data(), width, height, width});
        canvas.Clear();
        canvas.Scale(2, 2);
        renderer.Draw(canvas, {magnitudes}, style);
    }
}

BENCHMARK(DrawSpectrum)->ArgName("filled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
