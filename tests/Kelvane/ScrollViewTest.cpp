/*
 * Checks scrolling by wheel and by handle through the frame of the content, whose y goes negative
 * as it scrolls. The view is 100 high and the content 400, so y ranges from 0 to -300. After a
 * change of the content's height the test calls LayOut, which applies the new limits.
 */
#include "Kelvane/ScrollView.h"

#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

class ScrollViewTest : public testing::Test {
protected:
    ScrollViewTest() {
        content->GetFlex().SetHeight(400);
        content->GetFlex().SetWidth(150);
        view->SetContentView(content);
        LayOut();
    }

    void LayOut() {
        view->SetNeedsLayout();
        view->LayoutIfNeeded();
    }

    const std::shared_ptr<ScrollView> view = MakeView<ScrollView>(Rect{0, 0, 200, 100});
    const std::shared_ptr<View> content = MakeView<View>();
};

TEST_F(ScrollViewTest, TheWheelMovesTheContentUpToItsEnds) {
    const auto scroll = [this](float delta) {
        view->ScrollWheel(WheelInput({0, delta}, {}));
        return content->GetFrame().y;
    };
    EXPECT_EQ(scroll(-30.4f), -30);
    EXPECT_EQ(scroll(-1000), -300);
    EXPECT_EQ(scroll(10), -290);
    LayOut();
    EXPECT_EQ(content->GetFrame().y, -290);
    content->GetFlex().SetHeight(150);
    LayOut();
    // At a height of 150 only 50 lie beyond the view, so the layout pulls the old offset of 290
    // back to 50.
    EXPECT_EQ(content->GetFrame().y, -50);
    view->ScrollToStart();
    EXPECT_EQ(content->GetFrame().y, 0);
}

TEST_F(ScrollViewTest, TheHandleDragsTheContent) {
    view->ScrollWheel(WheelInput({0, -150}, {}));
    const auto children = view->GetChildren();
    ASSERT_EQ(children.size(), 4u);
    EXPECT_EQ(children[1], content);
    EXPECT_EQ(children[3]->GetFrame(), (Rect{195, 0, 4, 100}));
    // The content is 150 wide in a view of 200, so there is nothing to scroll sideways and this
    // handle stays hidden.
    EXPECT_FALSE(children[2]->GetBackingWindow().IsVisible());
    auto& handle = dynamic_cast<MouseListener&>(*children[3]);
    handle.MouseDown(MouseInput({{196, 0}}, {}));
    EXPECT_EQ(content->GetFrame().y, -150);
    handle.MouseMoved(MouseInput({{196, 10}}, {}));
    // The view shows a quarter of the content, so 10 units of the handle move it by 40.
    EXPECT_EQ(content->GetFrame().y, -190);
    handle.MouseMoved(MouseInput({{196, 500}}, {}));
    EXPECT_EQ(content->GetFrame().y, -300);
    handle.MouseUp(LostPress({}));
    handle.MouseMoved(MouseInput({{196, 0}}, {}));
    EXPECT_EQ(content->GetFrame().y, -300);
}

} // namespace

} // namespace Kelvane
