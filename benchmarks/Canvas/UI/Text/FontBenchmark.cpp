// A label of the classic windows, drawn and measured.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Text/Font.h"

#include <benchmark/benchmark.h>

namespace {

struct Label {
    // Goes straight into rendererKind; DrawLabel passes 0, 1 and 2.
    Label(std::uint32_t kind, bool caches)
        : canvas(std::make_shared<UI::Canvas>("Benchmark", 0, 0, String(), String(), false,
                                              UI::FontCacheOptions{caches, {}})) {
        UI::FontDescription description;
        description.name = "Arial";
        description.antialias = 1;
        description.rendererKind = kind;
        font = std::make_unique<UI::Font>(canvas.get(), description);
    }

    const std::shared_ptr<UI::Canvas> canvas;
    // Made with a bare pointer to the canvas. Being declared after it, the font is destroyed
    // first.
    std::unique_ptr<UI::Font> font;
    const String text = "Reverb Time 2.45 s";
};

// The renderers, from black and white to outlines.
void DrawLabel(benchmark::State& state) {
    const Label label(static_cast<std::uint32_t>(state.range(0)), false);
    const auto buffer = std::make_shared<UI::Native::DIBSection>();
    buffer->Create({400, 60}, 2);
    // Nothing clears the buffer between iterations, so each label is drawn over the one before.
    // The buffer's 400 x 60 pixels are 200 x 30 points at scale 2.
    for (auto _ : state)
        label.font->DrawString({4, 4}, label.text, 0xFFEBEBEB, 255, {0, 199, 0, 29}, buffer);
}

void MeasureLabel(benchmark::State& state) {
    // The argument switches the font caches of the canvas, so the two runs measure the same text
    // without and with them.
    const Label label(1, state.range(0) != 0);
    for (auto _ : state)
        benchmark::DoNotOptimize(label.font->GetStringWidth(label.text, 2));
}

BENCHMARK(DrawLabel)->DenseRange(0, 2);
BENCHMARK(MeasureLabel)->ArgName("remembered")->Arg(0)->Arg(1);

} // namespace
