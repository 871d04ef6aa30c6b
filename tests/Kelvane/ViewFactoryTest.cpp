/*
 * Checks that views can be made by class name, both directly and as children in a layout.
 * ViewFactory is built on a window factory, which then creates a view's window under the parent
 * whose design interface it is given.
 */
#include "Kelvane/ViewFactory.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/Button.h"
#include "Kelvane/Pane.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

TEST(ViewFactoryTest, LayoutsCreateViewsInsideOfViews) {
    UI::WindowFactory windows;
    const ViewFactory factory(windows);
    EXPECT_EQ(factory.Create("Kelvane::Nothing"), nullptr);
    EXPECT_TRUE(std::dynamic_pointer_cast<Pane>(factory.Create("Kelvane::Pane")));

    const auto parent = MakeView<Pane>();
    auto* const created =
        windows.Create("Kelvane::Button", nullptr, parent->GetBackingWindow().GetDesignInterface(), "OK");
    ASSERT_TRUE(created);
    // The last argument of Create has become the identifier of the new view.
    EXPECT_TRUE(FindDescendantWithIdentifier<Button>(*parent, "OK"));
    parent->GetBackingWindow().DestroyLayoutCreatedChildren(); // as before the layout is loaded again
    EXPECT_FALSE(FindDescendantWithIdentifier<Button>(*parent, "OK"));
    // Without a parent's design interface there is no view to put the button into, so nothing is
    // created.
    EXPECT_EQ(windows.Create("Kelvane::Button", nullptr, nullptr, "OK"), nullptr);
}

} // namespace

} // namespace Kelvane
