/*
 * Builds a window with a browser on the left half and an editor on the right. Choosing a leaf in
 * the browser calls SelectLeaf on the delegate, which looks the value up in the canvas by its key
 * path, gives it to the editor and reports the leaf as selected. The delegate shares ownership of
 * the canvas and the editor, and contains the provider that lists the canvas's keys for the
 * browser.
 */
#include "Kelvane/DebugEditor/DebugEditorWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowser.h"
#include "Kelvane/DebugEditor/DebugEditor.h"
#include "Kelvane/DebugEditor/KVCHierarchyProvider.h"
#include "Kelvane/Pane.h"

namespace KelvaneAudio {

namespace {

using Kelvane::FlexEdge, Kelvane::MakeView;
using VyxBase::Hierarchy::LeafPath;

// Puts the chosen value into the editor.
class SelectionDelegate final : public HierarchySelectionDelegate {
public:
    SelectionDelegate(const std::shared_ptr<UI::Canvas>& itsCanvas, std::shared_ptr<DebugEditor> itsEditor)
        : canvas(itsCanvas), editor(std::move(itsEditor)), provider(*canvas) {}

    Controller::ValueReporter<std::optional<LeafPath>>* GetSelectedLeaf() override { return &selection; }

    Controller::ValueReporter<bool>* GetSelectionModified() override { return nullptr; }

    void SelectLeaf(const LeafPath& leaf) override {
        auto names = leaf.directories;
        names.push_back(leaf.name);
        // The directories a and b with the leaf c ask for a.b.c.
        const auto value = canvas->ValueForKeyPath(GetKeyPath(names));
        // The value may be gone since the browser listed it; then nothing is selected and the
        // editor keeps what it shows.
        if (!value.has_value())
            return selection.Set(std::nullopt);
        editor->SetValue(value);
        selection.Set(leaf);
    }

    KVCHierarchyProvider& GetProvider() { return provider; }

private:
    // Comes before the provider, which refers to it: members are made in this order and destroyed
    // in reverse.
    const std::shared_ptr<UI::Canvas> canvas;
    const std::shared_ptr<DebugEditor> editor;
    KVCHierarchyProvider provider;
    Controller::Param<std::optional<LeafPath>> selection{
        Controller::MakeParamMemoryStorage(std::optional<LeafPath>())};
};

void PlaceInHalf(Kelvane::View& view, FlexEdge outer, FlexEdge inner) {
    auto& place = view.GetFlex();
    place.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Top, 0);
    place.SetPosition(FlexEdge::Bottom, 0);
    place.SetPosition(outer, 0);
    // In a parent 800 wide, with Right as the outer edge, the view reaches from 400 to 800.
    place.SetPositionPercent(inner, 50);
}

} // namespace

std::shared_ptr<Kelvane::Window>
MakeDebugEditorWindow(const std::shared_ptr<UI::Canvas>& canvas,
                      const std::shared_ptr<Util::ConfigFile>& settings,
                      const std::variant<void*, std::shared_ptr<Kelvane::Window>>& parent,
                      const std::vector<EditorViewCreator>& creators, const Kelvane::Rect& frame) {
    const auto window = std::make_shared<Kelvane::Window>(
        canvas, settings,
        Kelvane::Window::Options{.style = {.utility = true},
                                 .parent = parent,
                                 .animationMode = UI::Native::SmoothAnimationMode::Off},
        frame);
    const auto content = MakeView<Kelvane::Pane>();
    const auto editor = MakeView<DebugEditor>();
    PlaceInHalf(*editor, FlexEdge::Right, FlexEdge::Left);
    for (const auto& creator : creators)
        editor->AddEditorViewCreator(creator);
    content->AddChild(editor);

    const auto delegate = std::make_shared<SelectionDelegate>(canvas, editor);
    const auto browser = MakeView<HierarchyBrowser>();
    PlaceInHalf(*browser, FlexEdge::Left, FlexEdge::Right);
    // The provider is a member of the delegate, so this plain pointer is good only while the
    // delegate lives, and this function's own hold on it ends with the return.
    browser->SetProvider(&delegate->GetProvider());
    browser->SetSelectionDelegate(delegate);
    content->AddChild(browser);
    window->SetContentView(content);
    return window;
}

} // namespace KelvaneAudio
