// What design mode costs: while it is off, and with its tools open.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/ConfigFile.h"

#include <benchmark/benchmark.h>

namespace UI {

namespace {

class Editor {
public:
    // The setting is written before the host window is created and before ReadSettings runs, so
    // whatever these read from it finds the wanted mode. The closing Tick takes place here,
    // outside the timed loops.
    explicit Editor(bool isDesigned) {
        canvas->GetSettings()->SetBool("RuntimeDesignEnable", isDesigned);
        host.Create(nullptr, "", Rect::At(0, 0, 300, 200), false, true, {}, false);
        host.Show(false);
        for (DesignItem*& item : items)
            item = (new Window(&frame, nullptr, "Window"))->GetDesignInterface();
        design.ReadSettings();
        canvas->liveDesignRequested = isDesigned;
        frame.Tick();
    }

    // Takes the setting back out, so that one benchmark's choice of mode is not left behind in the
    // settings for the next.
    ~Editor() { canvas->GetSettings()->Remove("RuntimeDesignEnable"); }

private:
    FakeWindowSystem system;
    Platform::RunLoop::Manual loop;
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Benchmark", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};

public:
    // Bound before the constructor's body runs, so host has to be declared above it, and canvas
    // above host.
    Frame& frame = *host.GetFrame();
    Design& design = static_cast<Design&>(*frame.GetDesign());
    DesignItem* items[2];
};

void TickWithDesignModeOff(benchmark::State& state) {
    // A const Editor still allows Tick, since design is a reference member.
    const Editor editor(false);
    for (auto _ : state)
        editor.design.Tick();
}

BENCHMARK(TickWithDesignModeOff);

void SelectWithPropertyEditorOpen(benchmark::State& state) {
    const Editor editor(true);
    editor.frame.GetCanvas()->GetDesignAid()->ShowTool(DesignAid::Tool::PropertyEditor);
    std::size_t next = 0;
    // The index runs 1, 0, 1, 0, so each call selects another item than the call before it.
    for (auto _ : state)
        editor.design.SetSelection({editor.items[++next % 2]});
}

BENCHMARK(SelectWithPropertyEditorOpen)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace UI
