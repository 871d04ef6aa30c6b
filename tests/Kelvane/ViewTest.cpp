/*
 * Checks the tree of views and its layout. Adding, moving and removing a view has to keep four
 * things in step: the list of children, the backing windows, the flex layout and the calls to
 * listeners. The layout tests change flex settings or properties, run LayoutIfNeeded and compare
 * the frames, because frames follow such changes only when the layout runs. Several cases feed in
 * values that must be refused or survived.
 */
#include "Kelvane/View.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/Listeners.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace Kelvane {

namespace {

using Names = std::vector<std::string>;

Names GetNames(const View& parent) {
    Names names;
    for (const auto& child : parent.GetChildren())
        names.push_back(child->identifier);
    return names;
}

std::shared_ptr<View> MakeNamedView(const std::string& name, const Rect& frame = {}) {
    auto view = MakeView<View>(frame);
    view->identifier = name;
    return view;
}

TEST(ViewTest, KeepsItsChildrenInOrder) {
    const auto parent = MakeView<View>();
    const auto a = MakeNamedView("a"), b = MakeNamedView("b"), c = MakeNamedView("c");
    parent->AddChild(a);
    // An index past the end means the last place; the parent has one child at this point.
    parent->AddChild(b, 3);
    parent->AddChild(c, 0);
    EXPECT_EQ(GetNames(*parent), (Names{"c", "a", "b"}));
    // Adding a child that is already there moves it, so c goes from the first place to the last
    // without appearing twice.
    parent->AddChild(c, 3);
    EXPECT_EQ(GetNames(*parent), (Names{"a", "b", "c"}));
    parent->AddChildBefore(a, c);
    EXPECT_EQ(GetNames(*parent), (Names{"b", "a", "c"}));
    // Without a sibling to stand before, the child goes to the front.
    parent->AddChildBefore(c, nullptr);
    EXPECT_EQ(GetNames(*parent), (Names{"c", "b", "a"}));

    // The windows and the layout follow.
    std::vector<UI::Window*> windows;
    for (const auto& child : parent->GetChildren()) {
        windows.push_back(&child->GetBackingWindow());
        // Equal widths turn the order into positions: c at 0, b at 10, a at 20.
        child->GetFlex().SetWidth(10);
    }
    EXPECT_EQ(parent->GetBackingWindow().GetChildren(), windows);
    parent->SetFrame({0, 0, 30, 10});
    parent->LayoutIfNeeded();
    EXPECT_EQ(b->GetFrame().x, 10);
    EXPECT_EQ(a->GetFrame().x, 20);

    // A view can't be put into itself or its children.
    a->AddChild(parent);
    a->AddChild(a);
    EXPECT_EQ(parent->GetParent(), nullptr);
    EXPECT_EQ(GetNames(*a), (Names{}));
}

// The parent shares ownership of its children, so a child held elsewhere lives on. Its links to
// the dead parent and to that parent's window must be cleared, or adding it to another view would
// follow them.
TEST(ViewTest, ChildrenOutliveTheirParent) {
    const auto child = MakeNamedView("child");
    {
        const auto parent = MakeView<View>();
        parent->AddChild(child);
    }
    EXPECT_EQ(child->GetParent(), nullptr);
    EXPECT_EQ(child->GetBackingWindow().GetParent(), nullptr);
    const auto other = MakeView<View>();
    other->AddChild(child);
    EXPECT_EQ(child->GetParent(), other.get());
}

TEST(ViewTest, RefusesFramesThatNeverEqualThemselves) {
    const auto view = MakeView<View>(Rect{1, 2, 3, 4});
    // NaN is unequal even to itself, so a frame holding it would look changed at each comparison.
    // Infinity is refused as well, and the old frame stays.
    view->SetFrame({std::nanf(""), 0, 5, 5});
    view->SetFrame({0, 0, std::numeric_limits<float>::infinity(), 5});
    EXPECT_EQ(view->GetFrame(), (Rect{1, 2, 3, 4}));
    // A negative width is turned round: from 10 back by 4 gives x 6 and width 4.
    view->SetFrame({10, 10, -4, 6});
    EXPECT_EQ(view->GetFrame(), (Rect{6, 10, 4, 6}));
    // The window has whole pixels and must cover the view, so the span from 0.5 to 1.5 widens to 0
    // to 2.
    view->SetFrame({0.5f, 0.5f, 1, 1});
    EXPECT_EQ(view->GetBackingWindow().GetRect(), UI::Rect::At(0, 0, 2, 2));
}

TEST(ViewTest, LaysItsChildrenOut) {
    const auto root = MakeView<FlexView>(Rect{100, 100, 300, 50});
    const auto fixed = MakeView<FlexItemView>(), growing = MakeView<FlexItemView>();
    const auto inner = MakeView<View>();
    root->AddChild(fixed);
    root->AddChild(growing);
    growing->AddChild(inner);
    fixed->GetFlex().SetWidth(80);
    growing->GetFlex().SetFlexGrow(1);
    growing->GetFlex().SetPadding(FlexEdge::All, 5);
    inner->GetFlex().SetWidthPercent(50);
    inner->LayoutIfNeeded(); // also places what comes before it
    growing->LayoutIfNeeded();
    // The growing view gets 300 - 80 = 220. Its padding of 5 leaves 210 by 40 inside, and half of
    // that width is 105.
    EXPECT_EQ(fixed->GetFrame(), (Rect{0, 0, 80, 50}));
    EXPECT_EQ(growing->GetFrame(), (Rect{80, 0, 220, 50}));
    EXPECT_EQ(inner->GetFrame(), (Rect{5, 5, 105, 40}));
    // The sum is 80 + 5 and 0 + 5. The root's own place at (100, 100) does not count.
    EXPECT_EQ(inner->GetOriginInWindow(), (Point{85, 5}));

    SetProperty<FlexContainerProperties::FlexDirection>(*root, FlexDirection::RowReverse);
    root->LayoutIfNeeded();
    // In the reversed row the fixed view takes the right end, which leaves the growing one at 0.
    EXPECT_EQ(growing->GetFrame().x, 0);
    EXPECT_TRUE(root->GetBackingWindow().HasReversedChildOrder());
}

TEST(ViewTest, FlexSettingsAndPropertiesAreOne) {
    const auto root = MakeView<FlexView>(Rect{0, 0, 200, 100});
    const auto item = MakeView<FlexItemView>();
    root->AddChild(item);
    item->GetFlex().SetMarginPercent(FlexEdge::Left, 10);
    const auto margin = GetProperty<FlexItemProperties::Margin>(*item);
    // The left margin comes first in the property; the other edges were not set and read as the
    // default value.
    EXPECT_EQ(margin[0], FlexFloat::Percent(10));
    EXPECT_EQ(margin[1], FlexFloat());

    SetProperty<FlexItemProperties::Width>(*item, FlexFloat::Percent(50));
    SetProperty<FlexItemProperties::MaxWidth>(*item, FlexFloat::Points(60));
    root->LayoutIfNeeded();
    // Ten percent of 200 puts the item at 20. Half of 200 would be 100, but the maximum cuts it to
    // 60.
    EXPECT_EQ(item->GetFrame(), (Rect{20, 0, 60, 100}));
    // An undefined length lifts the limit, so the item returns to its 100.
    SetProperty<FlexItemProperties::MaxWidth>(*item, {UndefinedLength, FlexUnit::Points});
    SetProperty<FlexItemProperties::Margin>(*item, {});
    root->LayoutIfNeeded();
    EXPECT_EQ(item->GetFrame(), (Rect{0, 0, 100, 100}));
}

TEST(ViewTest, StandsWhereItBelongsWhereverItHasBeen) {
    const auto root = MakeView<FlexView>(Rect{0, 0, 200, 100});
    const auto neighbour = MakeView<View>(), container = MakeView<View>(), inner = MakeView<View>();
    root->AddChild(neighbour);
    root->AddChild(container);
    container->AddChild(inner);
    inner->GetFlex().SetWidth(10.5f);
    // Edges are rounded where they stand in the root, not in the container. With the neighbour at
    // 20, the inner view runs from 20 to 30.5, rounded to 31, which makes 11. At 20.5 it runs from
    // 21 to 31, which makes 10. The first width comes again to show that the result does not
    // depend on earlier layouts.
    for (const auto& [width, expected] : {std::pair{20.f, 11.f}, {20.5f, 10.f}, {20.f, 11.f}}) {
        neighbour->GetFlex().SetWidth(width);
        VisitHierarchy(*root, [](View& view) { view.LayoutIfNeeded(); });
        EXPECT_EQ(inner->GetFrame().width, expected);
    }
}

// By itself, the flexbox library would abort the process.
TEST(ViewTest, LeavesWhatCannotBeLaidOutInItsPlace) {
    const auto root = MakeView<View>(Rect{0, 0, 200, 100});
    const auto container = MakeView<FlexView>(), child = MakeView<FlexView>(), inner = MakeView<FlexView>(),
               other = MakeView<FlexView>();
    inner->GetFlex().SetWidth(20);
    child->AddChild(inner);
    container->AddChild(child);
    root->AddChild(container);
    root->AddChild(other);
    const auto layOut = [&] { VisitHierarchy(*root, [](View& view) { view.LayoutIfNeeded(); }); };

    // Spoils the child's settings and checks that its neighbour still follows its own change from
    // 30 to 40. After mending, the view inside the child must follow again too, so a failed layout
    // may not leave the tree stuck.
    const auto bothWays = [&](const std::function<void(Flex&)>& change,
                              const std::function<void(Flex&)>& mend) {
        other->GetFlex().SetWidth(30);
        layOut();
        change(child->GetFlex());
        other->GetFlex().SetWidth(40);
        layOut();
        EXPECT_EQ(other->GetFrame().width, 40);
        mend(child->GetFlex());
        inner->GetFlex().SetWidth(25);
        layOut();
        EXPECT_EQ(inner->GetFrame().width, 25);
        // Back to the starting width, so that 25 is a real change in the next round too.
        inner->GetFlex().SetWidth(20);
    };
    // Zero, negative, tiny and huge ratios are tried in turn, and an undefined ratio takes the
    // setting away again.
    for (const float ratio : {0.f, 1e-30f, -1.f, 1e30f})
        bothWays([ratio](Flex& flex) { flex.SetAspectRatio(ratio); },
                 [](Flex& flex) { flex.SetAspectRatio(UndefinedLength); });
    container->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    // Half on either side makes the margins alone as wide as what they are measured against.
    bothWays([](Flex& flex) { flex.SetMarginPercent(FlexEdge::All, 50); },
             [](Flex& flex) { flex.SetMargin(FlexEdge::All, UndefinedLength); });
    bothWays(
        [](Flex& flex) {
            // Every number here is finite by itself; the width and the two side margins add up to
            // 1.8e9.
            flex.SetWidth(6e8f);
            flex.SetMargin(FlexEdge::All, 6e8f);
        },
        [](Flex& flex) {
            flex.SetWidthAuto();
            flex.SetMargin(FlexEdge::All, UndefinedLength);
        });
}

class Sized : public View, public HasIntrinsicSize<Sized> {};

TEST(ViewTest, ContentDecidesTheSizeOfItsView) {
    const auto root = MakeView<FlexView>(Rect{0, 0, 200, 100});
    const auto sized = MakeView<Sized>(), next = MakeView<Sized>();
    // Children under such a view stay out of the layout, however the tree came about.
    sized->AddChild(MakeView<View>());
    // Without this, the row would stretch its children to its full height of 100 and hide their
    // own height.
    SetProperty<FlexContainerProperties::AlignItems>(*root, FlexAlignment::FlexStart);
    sized->SetIntrinsicSize({30, 10});
    next->SetIntrinsicSize({5, 5});
    root->AddChild(sized);
    root->AddChild(next);
    sized->AddChild(MakeView<View>());
    // Switching flex off and on must not bring the children into the layout either.
    sized->SetFlexEnabled(false);
    sized->SetFlexEnabled(true);
    root->LayoutIfNeeded();
    EXPECT_EQ(sized->GetFrame(), (Rect{0, 0, 30, 10}));
    // The new size alone has to ask for a layout, which moves the next view from 30 to 40.
    sized->SetIntrinsicSize({40, 10});
    root->LayoutIfNeeded();
    EXPECT_EQ(next->GetFrame(), (Rect{40, 0, 5, 5}));
}

class Diary : public View, public ViewHierarchyListener {
public:
    void ViewWillMoveToParent(const std::shared_ptr<View>& newParent) override {
        Note(newParent ? "will move to " + newParent->identifier : "will leave");
    }

    void ViewDidMoveToParent() override { Note(GetParent() ? "moved" : "left"); }

    void ViewDidAddChild(const std::shared_ptr<View>& child) override { Note("added " + child->identifier); }

    void ViewWillRemoveChild(const std::shared_ptr<View>& child) override {
        Note("will remove " + child->identifier);
    }

    // Shared by all diaries, so that calls to different views end up in one sequence. A test has
    // to clear it first.
    static inline std::vector<std::string> notes;

private:
    void Note(const std::string& text) { notes.push_back(identifier + " " + text); }
};

TEST(ViewTest, TellsItsListenersInOrder) {
    const auto p = MakeView<Diary>(), q = MakeView<Diary>(), c = MakeView<Diary>();
    p->identifier = "p";
    q->identifier = "q";
    c->identifier = "c";
    q->AddChild(c);
    Diary::notes.clear();
    p->AddChild(c);
    // The new parent is announced first. Then c is fully removed from q, with a null parent in the
    // second announcement, and only after that does it join p.
    EXPECT_EQ(Diary::notes, (Names{"c will move to p", "c will leave", "q will remove c", "c left",
                                   "p added c", "c moved"}));
}

TEST(ViewTest, FindsViewsByIdentifier) {
    const auto root = MakeNamedView("x"), inner = MakeNamedView("y");
    const auto wanted = MakeView<Sized>();
    wanted->identifier = "x";
    root->AddChild(inner);
    inner->AddChild(wanted);
    // The root has the same identifier but is neither a descendant nor of the wanted type.
    EXPECT_EQ(FindDescendantWithIdentifier<Sized>(*root, "x"), wanted);
    // The identifier fits here, but the view is no Sized, so the search finds nothing.
    EXPECT_EQ(FindDescendantWithIdentifier<Sized>(*root, "y"), nullptr);
}

} // namespace

} // namespace Kelvane
