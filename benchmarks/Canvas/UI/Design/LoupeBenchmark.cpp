// One drawing of the design mode's loupe, which happens 20 times a second.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/PixelZoom.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "support/Editor.h"

#include <benchmark/benchmark.h>

namespace UI {

namespace {

void DrawLoupe(benchmark::State& state) {
    TestSupport::Editor editor({400, 500});
    editor.GetPicture();
    DesignAid aid(editor.GetCanvas());
    auto* panel = new Window(&editor.GetFrame(), nullptr, "Panel");
    auto* loupe = new PixelZoom(*panel, aid);
    // The cast gives both elements the type Window*; a braced list of two different pointer types
    // can't be looped over.
    for (Window* window : {panel, static_cast<Window*>(loupe)})
        window->SetWindowRect(0, 0, 400, 500);
    loupe->SetSampledFrame(editor.GetFrame());
    OffscreenMemoryDrawContext context("Loupe");
    // 400 x 500 points at scale 2 are 800 x 1000 pixels. The context is made once, so only Draw is
    // timed.
    context.SetSize({400, 500}, 2);
    for (auto _ : state)
        loupe->Draw(context);
}

BENCHMARK(DrawLoupe)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace UI
