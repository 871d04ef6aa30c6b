/*
 * Checks a scrolling container: how it stacks items, hides those out of sight, scrolls a range
 * into view and lets a splitter resize its neighbour. MakeView gives a view of 100 by 80, and
 * AddItem puts windows of a given size into it. A last test covers the Box widget and the mouse
 * input it holds back.
 */
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"

#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Widgets/Scrolling/Box.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/SimpleSplitter.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class ScrollViewTest : public FrameFixture {
protected:
    ScrollView& MakeView(const ScrollViewOptions& options) {
        auto& view = *new ScrollView(frame.get(), nullptr, "View", options);
        view.SetWindowRect(0, 0, 100, 80);
        return view;
    }

    static Window* AddItem(ScrollView& view, int width, int height) {
        // Being a child of the view isn't enough to be laid out; AppendItem is what adds the
        // window to the stack.
        auto* item = new Window(view.GetFrame(), &view, "Item");
        item->SetWindowRect(0, 0, width, height);
        view.AppendItem(item);
        return item;
    }
};

TEST_F(ScrollViewTest, StacksItemsAndShowsThoseInSight) {
    auto& view = MakeView({.layout = ScrollView::Layout::VerticalStack});
    std::vector<Window*> items;
    for (int i = 0; i < 4; ++i)
        items.push_back(AddItem(view, 10, 30));
    EXPECT_TRUE(view.GetVerticalBar()->IsVisible());
    // Four items of 30 exceed the 80 in view, so a bar appears and takes 12 of the width. The
    // items are stretched to the 88 left.
    EXPECT_EQ(view.GetContentSize(), (Size{88, 120}));
    EXPECT_EQ(items[1]->GetRect(), Rect::At(0, 30, 88, 30));
    EXPECT_FALSE(items[3]->IsVisible());

    view.SetScrollPosition({0, 1000});
    // Clamped to 120 - 80 = 40, which puts the last item at 90 - 40 = 50.
    EXPECT_EQ(view.GetScrollPosition(), (Point{0, 40}));
    EXPECT_FALSE(items[0]->IsVisible());
    EXPECT_EQ(items[3]->GetRect().top, 50);
    // Done before the deletion, while index 1 still means the second item. The two that remain
    // need 60, so the bar goes and the full width returns.
    view.GetItems()[1].included = false;
    delete items[0];
    EXPECT_EQ(view.GetContentSize(), (Size{100, 60}));
    view.OnRectChanged();
    EXPECT_EQ(view.GetScrollPosition(), Point());
    EXPECT_FALSE(view.GetVerticalBar()->IsVisible());
}

TEST_F(ScrollViewTest, ScrollsAsLittleAsNeeded) {
    // Without a vertical bar all 100 columns stay in view, as the results below assume.
    auto& view = MakeView({.vertical = ScrollView::BarPolicy::Never});
    view.SetContentSize({1000, 80});

    struct Case {
        int start;
        value_range<int> columns;
        int result;
    };

    // From 100 the view shows columns 100 to 199. Column 259 comes in at 259 + 1 - 100 = 160. A
    // range wider than the view moves it only until no more of the range could be shown: 50 to 180
    // gives 180 + 1 - 100 = 81, and 50 to 400 already fills it.
    for (const auto& [start, columns, result] : {
             Case{100, {120, 150}, 100},
             Case{100, {50, 60}, 50},
             Case{100, {250, 259}, 160},
             Case{100, {50, 400}, 100},
             Case{100, {50, 180}, 81},
             Case{100, {150, 400}, 150},
         }) {
        view.SetScrollPosition({start, 0});
        view.EnsureVisible(columns, {0, 10});
        EXPECT_EQ(view.GetScrollPosition().m_x, result) << columns.minimum;
    }
    EXPECT_FALSE(view.OnMouseWheel({}, 0, 0, 120));
}

TEST_F(ScrollViewTest, LetsSplittersResizeTheItemBefore) {
    auto& view = MakeView({.layout = ScrollView::Layout::HorizontalStack});
    Window* pane = AddItem(view, 40, 10);
    auto* splitter = new SimpleSplitter(frame.get(), &view, "Splitter", Orientation::Horizontal, true);
    view.InsertItem(1, splitter);
    view.InsertItem(5, pane); // no such place
    EXPECT_EQ(splitter->GetRect(), Rect::At(40, 0, 3, 80));
    splitter->OnMouseDown({1, 5}, 0);
    splitter->OnMouseMove({11, 5}, 0);
    EXPECT_EQ(pane->GetWidth(), 50);
    EXPECT_EQ(splitter->GetRect().left, 50);
    // Dragging far past the left edge leaves the pane at a width of 1, not at zero or below.
    splitter->OnMouseMove({-500, 5}, 0);
    EXPECT_EQ(pane->GetWidth(), 1);
    splitter->OnMouseUp({}, 0);
    EXPECT_FALSE(splitter->OnMouseMove({50, 5}, 0));
}

TEST_F(ScrollViewTest, ABoxKeepsTheMouseFromWhatLiesBehind) {
    Box box(frame.get(), nullptr, "Box", {.color = 0x80112233, .rect = Rect{10, 19, 10, 19}});
    // The top byte of the colour becomes the window's alpha.
    EXPECT_EQ(box.GetAlpha(), 0x80);
    EXPECT_FALSE(box.OnRightDoubleClick({}, 0));
    box.SetProperty<bool>("Block Mouse Clicks", true);
    EXPECT_TRUE(box.OnRightDoubleClick({}, 0));
    EXPECT_TRUE(box.suppressToolTip);
    // Blocking covers clicks, but a wheel turn still passes through.
    EXPECT_FALSE(box.OnMouseWheel({}, 0, 0, 120));
}

} // namespace
