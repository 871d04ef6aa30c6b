/*
 * Times the dragging of the blend view's node in a window that holds nothing else. Three reverb
 * sections, backed by parameters in memory, reach the view through its delegate. The mouse input
 * goes in through the test editor's view, and a picture is taken after each move, so an iteration
 * covers the whole way from input to pixels. Building the window and painting it for the first
 * time come before the loop.
 */
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Kelvane/Window.h"
#include "Product/Views/Pads/BlendNodeViewDelegate.h"
#include "Product/Views/Pads/BlendView.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/Editor.h"

#include <benchmark/benchmark.h>

namespace OrvelReverb {

namespace {

// One step of the mouse, with layout and painting.
void DragBlendNode(benchmark::State& state) {
    TestSupport::Editor editor({1000, 561}, static_cast<float>(state.range(0)));
    Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
    // An aliasing pointer with no owner: it points to the editor's window but never deletes it.
    // The editor is declared earlier and so outlives it.
    const std::shared_ptr<UI::Native::HostWindow> host(std::shared_ptr<void>(), &editor.GetHostWindow());
    const auto window = std::make_shared<Kelvane::Window>(editor.GetCanvas().shared_from_this(), host,
                                                          Kelvane::Rect{0, 0, 1000, 561});
    const auto view = Kelvane::MakeView<BlendView>();
    view->GetFlex().SetFlexGrow(1);
    window->GetContentView()->AddChild(view);

    const value_range<float> levelRange{-70, 0};
    Controller::FloatParamMemory early("dB", -3, levelRange), medium("dB", -3, levelRange),
        large("dB", -3, levelRange);
    Controller::EnumParamMemory mediumType(0, value_range<unsigned>{0, 2}),
        largeType(0, value_range<unsigned>{0, 1});
    // One bypass serves all three sections, which are given the addresses of these locals.
    Controller::BoolParamMemory bypass(false);
    const ReverbSections sections{ReverbSection{.level = &early, .bypass = &bypass},
                                  {.level = &medium, .bypass = &bypass, .type = &mediumType},
                                  {.level = &large, .bypass = &bypass, .type = &largeType}};
    view->SetDelegate(std::make_shared<BlendNodeViewDelegate>(sections));
    // Lays out and paints the view once, so that the press below meets a finished layout and the
    // loop doesn't pay for it.
    editor.GetPicture();

    using Platform::Input;
    const Platform::Point centre{500, 325};
    editor.GetView().Send({.kind = Input::Kind::Down, .at = centre, .clicks = 1});
    int step = 0;
    for (auto _ : state) {
        // Runs from 1 to 59 and then returns to 0 in one move.
        const int distance = ++step % 60;
        editor.GetView().Send({.kind = Input::Kind::Move,
                               .at = {centre.x + distance, centre.y - distance},
                               .flags = Platform::InputFlags::LeftButton});
        editor.GetPicture();
    }
    editor.GetView().Send({.kind = Input::Kind::Up, .at = centre});
}

BENCHMARK(DragBlendNode)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace OrvelReverb
