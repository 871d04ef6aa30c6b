// Design mode over the views of the editor.
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Window.h"
#include "Fennick/DesignInterface.h"
#include "Kelvane/LayoutContainer.h"
#include "Product/Views/ProductEditor.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

constexpr const char* enabled = "RuntimeDesignEnable";

class DesignModeTest : public testing::Test {
protected:
    DesignModeTest() {
        canvas.GetSettings()->SetBool(enabled, true);
        design.ReadSettings();
        canvas.liveDesignRequested = true;
        design.Tick();
    }

    ~DesignModeTest() override { canvas.GetSettings()->Remove(enabled); }

    static std::shared_ptr<Kelvane::View> AddView(Kelvane::View& parent, const char* identifier,
                                                  Kelvane::Size size) {
        auto view =
            Kelvane::MakeView<Kelvane::LayoutContainer>(Kelvane::Rect{10, 10, size.width, size.height});
        view->identifier = identifier;
        view->SetFlexEnabled(false);
        view->GetBackingWindow().createdByLayout = true;
        parent.AddChild(view);
        return view;
    }

    ProductEditor editor{{400, 300}};
    UI::Canvas& canvas = editor.GetCanvas();
    UI::Design& design = static_cast<UI::Design&>(*editor.GetWindow()->GetFrame().GetDesign());
};

TEST_F(DesignModeTest, UndoKnowsViewsThatHaveAnotherParent) {
    const auto root = editor.GetWindow()->GetContentView();
    root->SetFlexEnabled(false);
    const auto first = AddView(*root, "First", {30, 20}), second = AddView(*root, "Second", {100, 50});
    auto* const moved = first->GetBackingWindow().GetDesignInterface();
    design.SetSelection({moved});
    design.SetSelectedGeometry({20, {}, {}, {}});
    design.BeginReparent({moved});
    design.SetSelection({second->GetBackingWindow().GetDesignInterface()});
    EXPECT_EQ(first->GetParent(), second.get());
    EXPECT_EQ(first->GetFrame().x, 20);
    design.Undo();
    EXPECT_EQ(first->GetFrame().x, 10);
}

} // namespace

} // namespace OrvelReverb
