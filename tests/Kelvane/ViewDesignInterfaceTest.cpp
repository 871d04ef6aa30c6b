/*
 * Checks how a view presents itself through its design interface and what it accepts from there.
 * The tests reach that interface through the view's backing window, change one side and read the
 * result on the other. Names and save modes follow the view's properties, while position and width
 * stay locked as long as the parent lays its children out.
 */
#include "Kelvane/ViewDesignInterface.h"

#include "Canvas/UI/LayoutSaveMode.h"
#include "Canvas/UI/Window.h"
#include "Fennick/View.h"
#include "Kelvane/LayoutContainer.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

Fennick::DesignInterface& GetDesign(const std::shared_ptr<View>& view) {
    return *view->GetBackingWindow().GetDesignInterface();
}

TEST(ViewDesignInterfaceTest, NamesViews) {
    const auto view = MakeView<View>();
    EXPECT_EQ(GetDesign(view).GetDisplayName(), "Kelvane::View");
    EXPECT_EQ(GetDesign(view).GetDynamicLayout(), UI::LayoutSaveMode::NoSave);
    view->identifier = "header";
    EXPECT_EQ(GetDesign(view).GetDisplayName(), "'header'");
    EXPECT_EQ(GetDesign(view).GetDynamicLayout(), UI::LayoutSaveMode::SaveChildrenOnly);
    view->designLabel = "Pane";
    EXPECT_EQ(GetDesign(view).GetDisplayName(), "Pane 'header'");
    GetDesign(view).SetLayoutKey("Header");
    EXPECT_EQ(GetDesign(view).GetDynamicLayout(), UI::LayoutSaveMode::SaveChildrenSeparately);
}

// The same goes for a classic window that is shown as a view.
TEST(ViewDesignInterfaceTest, OnlyPlacesWhatTheLayoutDoesNot) {
    const auto parent = MakeView<LayoutContainer>(Rect{0, 0, 100, 100});
    auto classic = std::make_unique<UI::Window>(nullptr, nullptr, "Classic");
    // With a fixed width of its own, the window would still report one after the parent's flex
    // layout is off.
    classic->fixedWidth = false;
    const std::shared_ptr<View> child = MakeView<View>(), hosted = Fennick::HostWindow(std::move(classic));
    GetDesign(parent).AddChild(&GetDesign(child));
    GetDesign(parent).AddChild(&GetDesign(hosted));
    for (const auto& view : {child, hosted}) {
        auto& design = GetDesign(view);
        // The flag belongs to the parent and is off at the end of a round, so the second view
        // needs it set again.
        GetDesign(parent).SetChildFlexLayout(true);
        EXPECT_TRUE(design.IsPositionLocked() && design.IsWidthFixed());
        EXPECT_FALSE(design.GetSaveFlags().x);
        GetDesign(parent).SetChildFlexLayout(false);
        EXPECT_FALSE(GetProperty<LayoutContainerProperties::FlexEnabled>(*parent));
        EXPECT_FALSE(design.IsPositionLocked() || design.IsWidthFixed());
        // The numbers are left, right, top and bottom, with both edges included: 10 to 29 gives a
        // width of 20, and 5 to 14 a height of 10.
        design.SetRect({10, 29, 5, 14});
        EXPECT_EQ(view->GetFrame(), (Rect{10, 5, 20, 10}));
    }
    // Flex layout is off after the loop, so x is worth saving again.
    EXPECT_TRUE(GetDesign(child).GetSaveFlags().x);

    // The view at the top stays where it is.
    GetDesign(parent).SetRect({10, 29, 5, 14});
    EXPECT_EQ(parent->GetFrame(), (Rect{0, 0, 100, 100}));
    GetDesign(child).Delete();
    EXPECT_EQ(parent->GetChildren(), std::vector{hosted});
}

} // namespace

} // namespace Kelvane
