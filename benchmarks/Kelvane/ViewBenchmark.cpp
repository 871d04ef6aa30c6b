// Six hundred views in panels, as an editor has them.
#include "Kelvane/Pane.h"
#include "Kelvane/Window.h"
#include "VyxBase/Property/StyleSheet.h"
#include "support/Editor.h"

#include <benchmark/benchmark.h>

namespace Kelvane {

namespace {

constexpr int Panels = 20, ViewsOfEach = 30;

struct Editor {
    // The members declared further down are already complete when this body runs.
    Editor() {
        window->SetContentView(content);
        SetProperty<FlexContainerProperties::FlexDirection>(*content, FlexDirection::Column);
        for (int i = 0; i < Panels; ++i) {
            const auto panel = MakeView<Pane>();
            panel->GetFlex().SetFlexGrow(1);
            content->AddChild(panel);
            for (int j = 0; j < ViewsOfEach; ++j) {
                views.push_back(MakeView<Pane>());
                views.back()->GetFlex().SetFlexGrow(1);
                SetProperty<PaneProperties::BackgroundColor>(*views.back(), Color::FromRGB(0x2060A0));
                panel->AddChild(views.back());
            }
        }
        // The first picture is made here, so that the work on newly made views stays out of the
        // timed loops.
        support.GetPicture();
    }

    // Does what the frame does before each painting.
    void LayOut() const {
        // Starts at content, which holds 20 panels with 600 views in them, so even a pass without
        // any change pays for the walk.
        VisitHierarchy(*content, [](View& view) { view.LayoutIfNeeded(); });
    }

    TestSupport::Editor support{{1000, 600}};
    const std::shared_ptr<Window> window = std::make_shared<Window>(
        support.GetCanvas().shared_from_this(),
        std::shared_ptr<UI::Native::HostWindow>(std::shared_ptr<void>(), &support.GetHostWindow()));
    const std::shared_ptr<Pane> content = MakeView<Pane>();
    // Holds the 600 leaves but not the panels, so back() is the last view of the last panel.
    std::vector<std::shared_ptr<Pane>> views;
};

void layOutWithoutChange(benchmark::State& state) {
    const Editor editor;
    for (auto _ : state)
        editor.LayOut();
}

void layOutAChangedLeaf(benchmark::State& state) {
    const Editor editor;
    for (float width = 10; auto _ : state) {
        // The width alternates between 20 and 10, so every iteration brings a real change. A
        // constant width would give the layout nothing new.
        editor.views.back()->GetFlex().SetWidth(width = 30 - width);
        editor.LayOut();
    }
}

void paint(benchmark::State& state) {
    Editor editor;
    for (auto _ : state) {
        // Marks the content for drawing again, so that GetPicture has something to paint.
        editor.content->SetNeedsDisplay();
        editor.support.GetPicture();
    }
}

void takeAStyleSheet(benchmark::State& state) {
    Editor editor;
    const auto sheet = std::make_shared<Util::StyleSheet>();
    auto& serializer = editor.support.GetCanvas().GetPropertySerializer();
    // The sheet names its property types in text, so they are installed in the serializer before
    // LoadFromJSON uses it.
    PropertyTypes::InstallInto(serializer);
    sheet->LoadFromJSON(R"({"Classes": [{"ClassName": "Panel", "Properties": [
        {"PropertyName": "BackgroundColor", "PropertyType": "Optional: Kelvane::Color", "Value": "ff8000"},
        {"PropertyName": "margin", "PropertyType": "Flex Edge Values", "Value": "2px"}]}]})",
                        &serializer);
    // Matches the ClassName in the sheet. The class is added before the loop, so only handing over
    // the sheet is timed, to 600 views an iteration.
    for (const auto& view : editor.views)
        view->GetPropertyHolder().AddClass("Panel");
    for (auto _ : state)
        for (const auto& view : editor.views)
            view->SetStyleSheet(sheet);
}

BENCHMARK(layOutWithoutChange)->Unit(benchmark::kMicrosecond);
BENCHMARK(layOutAChangedLeaf)->Unit(benchmark::kMicrosecond);
BENCHMARK(paint)->Unit(benchmark::kMillisecond);
BENCHMARK(takeAStyleSheet)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace Kelvane
