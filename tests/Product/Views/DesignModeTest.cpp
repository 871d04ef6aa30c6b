// Design mode over the views of the editor.
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Controller/StringParamConfigFile.h"
#include "Fennick/DesignInterface.h"
#include "Kelvane/LayoutContainer.h"
#include "Kelvane/Window.h"
#include "PluginCore/Window/Kelvane/MainPluginWindow.h"
#include "Product/Views/OpenEditor.h"
#include "Product/Views/ProductEditor.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>

namespace OrvelReverb {

namespace {

// Set before each test of the fixture and removed after it, so both places must use the same key.
constexpr const char* enabled = "RuntimeDesignEnable";

class DesignModeTest : public testing::Test {
protected:
    // The setting has to be written before the design reads its settings. The request for live
    // design follows, and the tick gives the design a chance to act on it before a test begins.
    DesignModeTest() {
        canvas.GetSettings()->SetBool(enabled, true);
        design.ReadSettings();
        canvas.liveDesignRequested = true;
        design.Tick();
    }

    // The members still exist while this body runs, so the canvas can be used here.
    ~DesignModeTest() override { canvas.GetSettings()->Remove(enabled); }

    // Every view starts at 10, 10 in its parent; the tests rely on that x.
    static std::shared_ptr<Kelvane::View> AddView(Kelvane::View& parent, const char* identifier,
                                                  Kelvane::Size size) {
        auto view =
            Kelvane::MakeView<Kelvane::LayoutContainer>(Kelvane::Rect{10, 10, size.width, size.height});
        view->identifier = identifier;
        // Without this, the flexible layout could replace the frame given above.
        view->SetFlexEnabled(false);
        view->GetBackingWindow().createdByLayout = true;
        parent.AddChild(view);
        return view;
    }

    // The two references below are taken from this editor, so it must be declared before them.
    ProductEditor editor{{400, 300}};
    UI::Canvas& canvas = editor.GetCanvas();
    UI::Design& design = static_cast<UI::Design&>(*editor.GetWindow()->GetFrame().GetDesign());
};

// Moves a view to x = 20, gives it another parent and then undoes. The undo has to find the view
// under its new parent to set x back to 10.
TEST_F(DesignModeTest, UndoKnowsViewsThatHaveAnotherParent) {
    const auto root = editor.GetWindow()->GetContentView();
    root->SetFlexEnabled(false);
    const auto first = AddView(*root, "First", {30, 20}), second = AddView(*root, "Second", {100, 50});
    auto* const moved = first->GetBackingWindow().GetDesignInterface();
    design.SetSelection({moved});
    // Only x is given; the empty fields leave the rest of the frame out of the change.
    design.SetSelectedGeometry({20, {}, {}, {}});
    design.BeginReparent({moved});
    // While a change of parent is pending, the next selection names the new parent instead of
    // merely selecting it.
    design.SetSelection({second->GetBackingWindow().GetDesignInterface()});
    EXPECT_EQ(first->GetParent(), second.get());
    EXPECT_EQ(first->GetFrame().x, 20);
    design.Undo();
    EXPECT_EQ(first->GetFrame().x, 10);
}

// Saves two layouts unchanged and opens the editor again. Each file must be written to the
// temporary folder, and the new picture must equal the old one pixel by pixel.
TEST(SavedLayoutsTest, LookAsBefore) {
    const TemporaryFolder folder;
    OpenEditor editor;
    auto& resources = editor.GetEditor().GetCanvas()->GetResourceOverridePath();
    resources.Set(String(folder.GetPath()));
    editor.GetValues().GetBoolParam("Global UI.Advanced Panel Visible")->Set(true);
    editor.Wait(100);
    // Taken before anything is selected, so that no marks of design mode can be in it.
    const auto shown = editor.GetView().GetPicture().pixels;
    const auto& window =
        dynamic_cast<Kelvane::MainPluginWindow&>(*editor.GetEditor().GetWindow()).GetToolkitWindow();
    auto& design = static_cast<UI::Design&>(*window->GetFrame().GetDesign());
    // Each pair names a layout and a view within it. Selecting that one view is enough to save the
    // layout around it, and the file bears the layout's name.
    for (const auto& [layout, part] : {std::pair("AdvancedControls", "PlateDamp"),
                                       std::pair("Layout_GlobalControls", "Output Gain Slider")}) {
        const auto view =
            Kelvane::FindDescendantWithIdentifier<Kelvane::View>(*window->GetContentView(), part);
        // Stops the test here, as the next line dereferences the view.
        ASSERT_TRUE(view) << part;
        design.SetSelection({view->GetBackingWindow().GetDesignInterface()});
        design.SaveSelectionLayout(true);
        EXPECT_TRUE(std::filesystem::exists(folder / "UI/Layout/" + layout + ".layout")) << layout;
    }
    // The selection refers to views that closing the editor takes away.
    design.Deselect();
    editor.Close();
    editor.Open();
    EXPECT_TRUE(editor.GetView().GetPicture().pixels == shown);
    resources.Set("");
}

TEST(SavedLayoutsTest, MayArrangeTheirPane) {
    const TemporaryFolder folder;
    OpenEditor editor;
    const auto shown = editor.GetView().GetPicture().pixels;
    const std::string name = "UI/Layout/Layout_GlobalControls.layout", root = "<VyxCanvasLayout-1>";
    std::ifstream builtIn(REVERB_RESOURCES "/" + name);
    std::string layout{std::istreambuf_iterator<char>(builtIn), {}};
    // Goes right behind the opening tag, which makes the property the first child of the root. The
    // file must contain that tag exactly as written above.
    layout.insert(layout.find(root) + root.size(),
                  R"(<Property Name="flex-direction" Type="Enum: FlexDirection" Value="Row" />)");
    // A file stream does not create missing folders.
    std::filesystem::create_directories(folder / "UI/Layout");
    // The stream is a temporary, so the file is flushed and closed by the end of this line, before
    // the editor opens again.
    std::ofstream(folder / name) << layout;
    auto& resources = editor.GetEditor().GetCanvas()->GetResourceOverridePath();
    resources.Set(String(folder.GetPath()));
    editor.Close();
    editor.Open();
    // The same layout with one property more must show, which proves that the file in the folder
    // is used.
    EXPECT_FALSE(editor.GetView().GetPicture().pixels == shown);
    resources.Set("");
}

} // namespace

} // namespace OrvelReverb
