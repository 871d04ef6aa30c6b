// What the user waits for while dragging in the equaliser's panel: the parameter, layout and painting.
#include "Controller/BoolParam.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/EqualizerTabView.h"
#include "Product/Views/ProductEditor.h"

#include <benchmark/benchmark.h>

namespace OrvelReverb {

namespace {

struct Panel {
    // Shows the panel alone in an editor of its own size. Everything up to the first drawing
    // happens here, before a benchmark starts its loop.
    explicit Panel(float scale) : editor({788, 200}, scale) {
        auto& values = editor.GetValues();
        MaskingSource& source = editor.GetContext().GetMaskingSource();
        const auto view = Kelvane::MakeView<EqualizerTabView>();
        // The delegate takes addresses inside the masking source, which belongs to the editor's
        // context, so the view depends on the editor staying alive.
        view->SetBuildupMeterViewDelegate(
            {.selection = &source.GetSelection(),
             .choices = &source.GetChoices(),
             .connection = &source.GetConnectedInstance(),
             .bands = DSP::Psychoacoust::MakeBarkBands(48000),
             .dryVsWet = values.GetBoolParam("dsp.OutputElement.ProcessDryPowerSpectrum")});
        // Capturing by reference is enough, as the lambda is called only within this constructor.
        // The object found under the key is dereferenced at once, so the key path has to lead to
        // one.
        const auto makeController = [&values](const char* key, EQType type) {
            return std::make_shared<EqualizerPanelController>(
                *Controller::GetKVCObject<Controller::KeyValueCoding>(values.ValueForKeyPath(key)), 48000,
                type);
        };
        view->SetEQModuleControllers({makeController("dsp.PreEqualizer", EQType::PreEqualizer),
                                      makeController("dsp.PostEqualizer", EQType::PostEqualizer),
                                      values.GetEnumParam("Global UI.SelectedEQModule")});
        // Set before the first drawing, so that its effect on the layout isn't timed.
        values.GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->Set(true);
        editor.Show(view);
        editor.Draw();
    }

    ProductEditor editor;
};

// There and back, by a point each time.
void Drag(benchmark::State& state, Platform::Point start) {
    Panel panel(static_cast<float>(state.range(0)));
    auto& user = panel.editor.GetView();
    using Kind = Platform::Input::Kind;
    // The press comes before the loop and the release after it, so the iterations are all steps of
    // one drag.
    user.Send({.kind = Kind::Down, .at = start, .clicks = 1});
    int step = 0;
    for (auto _ : state) {
        step = (step + 1) % 40;
        // Goes up to 20 points and back within 40 steps: step 20 gives 20, step 39 gives 1, step 0
        // gives 0. Only x changes.
        const int distance = step < 20 ? step : 40 - step;
        user.Send({.at = {start.x + distance, start.y}, .flags = Platform::InputFlags::LeftButton});
        // One picture for each move, so the time of an iteration is that of a single step.
        panel.editor.GetPicture();
    }
    user.Send({.kind = Kind::Up, .at = start});
}

// Both start points lie within the panel's 788 by 200 points and serve both scales unchanged.
void DragAmount(benchmark::State& state) { Drag(state, {697, 25}); }

void DragNode(benchmark::State& state) { Drag(state, {495, 83}); }

BENCHMARK(DragAmount)->ArgName("scale")->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(DragNode)->ArgName("scale")->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace OrvelReverb
