#include "Kelvane/Window.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Equalizer/EqualizerView.h"
#include "Product/Views/Equalizer/FakeModule.h"
#include "support/Editor.h"

#include <benchmark/benchmark.h>

namespace OrvelReverb {

namespace {

// Every step is painted.
struct Display {
    explicit Display(float scale) : editor({774, 118}, scale) {
        for (int band = 0; band < 10; ++band)
            module.Set(fmt::format("Learned Band {} Gain", band), -6);
        module.GetBoolParam("LearnedBandsEnabled")->Set(true);
        view->CreateSpectrumView(2, "Streamer", 48000);
        view->SetController(controller.viewController);
        window->SetContentView(view);
        editor.GetPicture();
    }

    FakeModule module;
    EqualizerPanelController controller{module, 48000, EQType::PostEqualizer};
    TestSupport::Editor editor;
    std::shared_ptr<EqualizerView> view = Kelvane::MakeView<EqualizerView>();
    std::shared_ptr<Kelvane::Window> window = std::make_shared<Kelvane::Window>(
        editor.GetCanvas().shared_from_this(),
        std::shared_ptr<UI::Native::HostWindow>(std::shared_ptr<void>(), &editor.GetHostWindow()),
        Kelvane::Rect{0, 0, 774, 118});
};

void DragNode(benchmark::State& state) {
    Display display(static_cast<float>(state.range(0)));
    using Platform::Input;
    const Platform::Point node{488, 39};
    auto& mouse = display.editor.GetView();
    mouse.Send({.kind = Input::Kind::Down, .at = node, .clicks = 1});
    int step = 0;
    for (auto _ : state) {
        const int distance = ++step % 30;
        mouse.Send({.kind = Input::Kind::Move,
                    .at = {node.x + distance, node.y + distance},
                    .flags = Platform::InputFlags::LeftButton});
        display.editor.GetPicture();
    }
    mouse.Send({.kind = Input::Kind::Up, .at = node});
    if (display.module.GetFloatParam("User Band 2 Gain")->GetValue() == 0)
        state.SkipWithError("The node didn't move.");
}

void ChangeLearnedAmount(benchmark::State& state) {
    Display display(static_cast<float>(state.range(0)));
    int step = 0;
    for (auto _ : state) {
        display.module.Set("LearnedBandsAmount", static_cast<float>(++step % 100));
        display.editor.GetPicture();
    }
}

BENCHMARK(DragNode)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(ChangeLearnedAmount)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace OrvelReverb
