/*
 * Drives a node view of 200 by 100 points with hand-made mouse and key events and checks where
 * nodes end up and which are selected. The fake delegate is the model: the view asks it for
 * counts, nodes and positions, and hands each moved position back to it. A test that edits the
 * positions itself must send the nodes-changed signal, and a layout pass must run before the
 * frames are read.
 */
#include "Kelvane/Audio/Nodes/NodeView.h"

#include "Kelvane/ViewPicture.h"

#include <gmock/gmock.h>

namespace Kelvane {

namespace {

using testing::ElementsAre;

// Positions are fractions of the view's area, so {0.25, 0.5} in a view of 200 by 100 is the point
// (50, 50).
class FakeDelegate final : public NodeViewDelegate {
public:
    int NumNodes(NodeView&) override { return static_cast<int>(positions.size()); }

    std::shared_ptr<Node> MakeNode(NodeView& view, int index) override {
        // Resizing first drops nodes past the end and makes room for the index. Nodes that stay
        // are reused, so an index keeps its object when the view asks again.
        nodes.resize(positions.size());
        auto& node = nodes[static_cast<std::size_t>(index)];
        if (!node)
            node = MakeView<Node>(Rect{0, 0, 20, 20});
        node->SetOwners(std::static_pointer_cast<NodeView>(view.shared_from_this()), view.GetDelegate());
        return node;
    }

    Point GetNodePosition(NodeView&, int index) override {
        return positions[static_cast<std::size_t>(index)];
    }

    Point GetDefaultNodePosition(NodeView&) override { return {0.5F, 0.5F}; }

    std::optional<int> AddNodeAt(NodeView&, Point position) override {
        if (!adds)
            return {};
        // No signal is sent here; the view learns of the new node from the returned index, which
        // is the last one.
        positions.push_back(position);
        return static_cast<int>(positions.size()) - 1;
    }

    // Counts every question, refused ones too, so that begun can be compared with ended.
    bool CanMoveNode(NodeView&, Node& node) override { return ++begun, &node != fixed; }

    // Stores the position under the node's index in the view, which must match the order of
    // positions. Without this the next layout would put the node back.
    Point ConstrainNodePosition(NodeView& view, Node& node, Point position) override {
        const auto all = view.GetNodes();
        for (std::size_t i = 0; i < all.size(); ++i)
            if (all[i].get() == &node)
                positions[i] = position;
        return position;
    }

    void DidEndMovingNode(NodeView&, Node&) override { ++ended; }

    bool AllowsRubberBandSelection(NodeView&) override { return rubberBand; }

    std::vector<Point> positions{{0.25F, 0.5F}, {0.5F, 0.5F}, {0.75F, 0.5F}};
    std::vector<std::shared_ptr<Node>> nodes;
    // While this is null every node may move.
    const Node* fixed = nullptr;
    int begun = 0, ended = 0;
    bool adds = true, rubberBand = true;
};

class NodeViewTest : public testing::Test {
protected:
    NodeViewTest() {
        view->SetDelegate(delegate);
        Layout();
    }

    void Layout() {
        view->SetNeedsLayout();
        view->LayoutIfNeeded();
    }

    static MouseInput At(float x, float y, std::uint32_t clicks = 0, std::uint64_t keys = 0) {
        return MouseInput({.position = {x, y}, .buttons = 1, .button = 0, .clickCount = clicks}, {keys});
    }

    void Drag(MouseListener& target, Point from, Point to, std::uint64_t keys = 0) {
        target.MouseDown(At(from.x, from.y, 1, keys));
        target.MouseMoved(At(to.x, to.y, 0, keys));
        target.MouseUp(At(to.x, to.y, 0, keys));
        Layout();
    }

    // Half of the 20 point node is added to its corner; rounding lets the tests compare whole
    // points exactly.
    Point GetCentre(int index) {
        const Rect& frame = view->GetNode(index)->GetFrame();
        return {std::round(frame.x + 10), std::round(frame.y + 10)};
    }

    const std::shared_ptr<FakeDelegate> delegate = std::make_shared<FakeDelegate>();
    const std::shared_ptr<NodeView> view = MakeView<NodeView>(Rect{0, 0, 200, 100});
};

} // namespace

TEST_F(NodeViewTest, PlacesNodesInItsArea) {
    // Three nodes and one further child.
    EXPECT_EQ(view->GetChildren().size(), 4U);
    EXPECT_EQ(GetCentre(0), (Point{50, 50}));
    view->SetInsets(10);
    delegate->positions = {{0.5F, 0.5F}, {0, 1}};
    delegate->GetNodesChangedSignal()();
    Layout();
    EXPECT_EQ(view->GetNodes().size(), 2U);
    EXPECT_EQ(GetCentre(0), (Point{100, 50}));
    // Insets of 10 leave an area of 180 by 80 that starts at (10, 10), so {0, 1} is its lower left
    // corner.
    EXPECT_EQ(GetCentre(1), (Point{10, 90}));
}

TEST_F(NodeViewTest, MovesTheSelection) {
    delegate->fixed = view->GetNode(2).get();
    for (int i = 0; i < 3; ++i)
        view->SelectNode(*view->GetNode(i));
    // The press lands on a node that is already selected, so the selection stays and moves as a
    // whole by (10, 20), except for the fixed node.
    Drag(*view->GetNode(0), {50, 50}, {60, 70});
    EXPECT_EQ(GetCentre(0), (Point{60, 70}));
    EXPECT_EQ(GetCentre(1), (Point{110, 70}));
    EXPECT_EQ(GetCentre(2), (Point{150, 50}));
    // The end is reported for the fixed node as well.
    EXPECT_EQ(delegate->ended, 3);
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre(0, 1, 2));

    // A click without a drag leaves only one node selected.
    view->GetNode(1)->MouseDown(At(110, 70, 1));
    view->GetNode(1)->MouseUp(At(110, 70));
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre(1));
    // Shift keeps to one direction.
    auto& node = *view->GetNode(1);
    node.MouseDown(At(110, 70, 1, Modifiers::Shift));
    // 6 across against 1 down picks the horizontal direction, so the later move to y = 99 leaves y
    // at 70.
    node.MouseMoved(At(116, 71, 0, Modifiers::Shift));
    node.MouseMoved(At(116, 99, 0, Modifiers::Shift));
    node.MouseUp(At(116, 99));
    EXPECT_EQ(GetCentre(1), (Point{116, 70}));
    node.MouseDown(At(116, 70, 1, Modifiers::Shift)); // the direction is chosen again each time
    // Now 10 up against 1 across picks the vertical one, and x stays at 116.
    node.MouseMoved(At(117, 60, 0, Modifiers::Shift));
    node.MouseMoved(At(140, 64, 0, Modifiers::Shift));
    node.MouseUp(At(140, 64));
    EXPECT_EQ(GetCentre(1), (Point{116, 64}));
    EXPECT_TRUE(node.KeyDown(CompositeEvent<KeyboardEvent, ModifierEvent>({39}, {Modifiers::Shift})));
    EXPECT_NEAR(GetCentre(1).x, 172.69F, 1);
}

TEST_F(NodeViewTest, EndsEveryPress) {
    auto& node = *view->GetNode(0);
    node.MouseDown(At(50, 50, 1));
    node.MouseUp(LostPress(ModifierEvent()));
    EXPECT_EQ(delegate->ended, 1);
    // The lost press has ended the drag, so this move must do nothing.
    node.MouseMoved(At(90, 90));
    EXPECT_EQ(GetCentre(0), (Point{50, 50}));
    node.MouseDown(At(50, 50, 1));
    // The last node goes, not the pressed one, yet the reload has to end the press.
    delegate->positions.pop_back();
    delegate->GetNodesChangedSignal()();
    EXPECT_EQ(delegate->begun, delegate->ended);
}

TEST_F(NodeViewTest, SelectsWithARubberBand) {
    view->MouseDown(At(120, 90, 1));
    // The band covers x from 30 to 120 and so misses the node around 150.
    view->MouseMoved(At(30, 20));
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre(0, 1));
    // The band shrinks to x from 80 to 120; node 0, which ends at 60, must be dropped again.
    view->MouseMoved(At(80, 20));
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre(1));
    view->MouseUp(At(80, 20));
    view->SetHandlesBackgroundMouse(false);
    const auto press = At(10, 10, 1);
    view->MouseDown(press);
    EXPECT_TRUE(press.ignored);
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre());
}

TEST_F(NodeViewTest, AddsANodeThatCanBeDraggedAtOnce) {
    view->MouseDown(At(20, 20, 1));
    view->MouseUp(At(20, 20));
    // The second click adds the node, and the same press goes on to drag it.
    view->MouseDown(At(20, 20, 2));
    view->MouseMoved(At(40, 30));
    view->MouseUp(At(40, 30));
    Layout();
    EXPECT_THAT(view->GetSelectedNodeIndices(), ElementsAre(3));
    EXPECT_EQ(GetCentre(3), (Point{40, 30}));
    delegate->adds = false;
    const auto press = At(20, 20, 2);
    view->MouseDown(press);
    EXPECT_TRUE(press.ignored);
    const KeyInput del({46});
    EXPECT_TRUE(view->KeyDown(del));
    EXPECT_TRUE(view->KeyUp(del));
    // One release is taken for each key press, so a second one is refused.
    EXPECT_FALSE(view->KeyUp(del));
}

TEST_F(NodeViewTest, BringsItsOnlyNode) {
    delegate->positions = {{0.5F, 0.5F}};
    delegate->rubberBand = false;
    delegate->GetNodesChangedSignal()();
    view->SetAllowsMultipleSelection(false);
    Layout();
    // The press is on the background, far from the node at (100, 50), which still comes to the
    // pointer.
    Drag(*view, {30, 80}, {35, 85});
    EXPECT_EQ(GetCentre(0), (Point{35, 85}));
}

} // namespace Kelvane
