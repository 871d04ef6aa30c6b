// What a view pays for its label, its background and its picture.
#include "Platform/Graphics/Canvas.h"

#include <benchmark/benchmark.h>

#include <vector>

using namespace Platform::Graphics;

namespace {

struct Sheet {
    std::vector<std::uint32_t> words = std::vector<std::uint32_t>(1024 * 256, 0xFF2A2E33);
    // Points into words, so it has to be declared after it. The last number is the length of a row
    // in words.
    Pixels pixels{words.data(), 1024, 256, 1024};
};

void DrawLabel(benchmark::State& state) {
    Sheet sheet;
    const Font font{Typeface::FromName("Arial"), 12};
    for (auto _ : state) {
        // A new canvas each time, so that neither scale nor clip carries over to the next
        // iteration.
        Canvas canvas(sheet.pixels);
        canvas.Scale(2, 2);
        canvas.ClipRect({0, 0, 200, 30});
        canvas.DrawText("Reverb Time 2.45 s", {4, 20}, font, {.color = 0xFFEBEBEB});
    }
}

void FillRoundedRect(benchmark::State& state) {
    Sheet sheet;
    for (auto _ : state) {
        Canvas canvas(sheet.pixels);
        canvas.Scale(2, 2);
        canvas.DrawRoundedRect({4, 4, 104, 34}, 5, {.color = 0xFF1BAED8, .antiAlias = true});
    }
}

void DrawPicture(benchmark::State& state) {
    Sheet sheet;
    // Takes the top left 96 x 96 pixels of the sheet, hence the row length of 1024. As a copy, the
    // image stays unchanged while the sheet is drawn on.
    const ImagePointer image = Image::Copy({sheet.words.data(), 96, 96, 1024});
    for (auto _ : state) {
        Canvas canvas(sheet.pixels);
        canvas.DrawImage(image, {200, 20});
    }
}

BENCHMARK(DrawLabel);
BENCHMARK(FillRoundedRect);
BENCHMARK(DrawPicture);

} // namespace
