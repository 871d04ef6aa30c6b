/*
 * Turns presses, drags and keys on one node into selection changes and moves of all the selected
 * nodes in its view. A press settles the selection and records where each selected node starts,
 * each mouse move places them at their start plus the whole distance so far, and the release ends
 * the press before it may narrow the selection. Drags and arrow keys meet in MoveNode, where the
 * delegate constrains a position before the view applies it. View and delegate are held weakly and
 * locked for each use.
 */
#include "Kelvane/Audio/Nodes/Node.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/Audio/Nodes/NodeViewDelegate.h"

#include <cmath>
#include <utility>

namespace Kelvane {

namespace {

// Points that a key moves a node by: usually, with Shift, and with Command or Control.
constexpr float Step = 11.338F, LargeStep = 56.69F, SmallStep = 1.1338F;

// How far a drag with Shift goes before it keeps its direction.
constexpr float LockDistance = 5;

namespace Key = UI::KeyCode;

struct KeyDirection {
    std::uint32_t key;
    Point direction;
};

// Y grows downwards, so up is negative. The page keys move a node just as the vertical arrows do.
constexpr KeyDirection KeyDirections[] = {{Key::Up, {0, -1}},   {Key::PageUp, {0, -1}},
                                          {Key::Down, {0, 1}},  {Key::PageDown, {0, 1}},
                                          {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}};

Point GetCentre(const View& view) {
    const Rect& frame = view.GetFrame();
    return {frame.x + frame.width * 0.5F, frame.y + frame.height * 0.5F};
}

// Gives a point as a share of the area: x 60 in an area that starts at 10 and is 200 wide becomes
// 0.25. An area without width or height yields infinity or NaN, which MoveNode turns away.
Point ToArea(Point point, const Rect& area) {
    return {(point.x - area.x) / area.width, (point.y - area.y) / area.height};
}

} // namespace

// Screen readers only learn the position; the arrow keys change it.
Platform::AccessibleControl Node::Describe() {
    auto control = UIControl::Describe();
    control.role = Platform::AccessibleRole::Slider;
    if (const auto view = nodeView.lock()) {
        const Point place = ToArea(GetCentre(*this), view->GetNodeArea());
        const auto percent = [](float part) { return std::to_string(std::lround(100 * part)) + " %"; };
        // Y is flipped so that higher reads as more: a centre a quarter of the way down is
        // announced as 75 %.
        control.valueText = percent(place.x) + ", " + percent(1 - place.y);
    }
    return control;
}

void Node::SetOwners(std::weak_ptr<NodeView> view, std::weak_ptr<NodeViewDelegate> viewDelegate) {
    nodeView = std::move(view);
    delegate = std::move(viewDelegate);
}

void Node::SetSelected(bool select) {
    if (select == selected)
        return;
    // With single selection the other nodes go first, and through the view, so that the delegate
    // hears of each.
    const auto view = nodeView.lock();
    if (select && view && !view->AllowsMultipleSelection())
        for (const int index : view->GetSelectedNodeIndices())
            if (const auto other = view->GetNode(index); other && other.get() != this)
                view->DeselectNode(*other);
    selected = select;
    SetNeedsDisplay();
}

void Node::TakeFocus() {
    UI::Window& window = GetBackingWindow();
    if (window.GetFrame() && window.IsVisible() && window.IsEnabled())
        window.GetFrame()->SetFocus(&window);
}

void Node::MouseDown(const Event& event) {
    const auto* const mouse = event.Get<MouseEvent>();
    const auto view = nodeView.lock();
    if (!mouse || mouse->button != 0 || !view)
        return;
    // Selecting calls the delegate, which may drop the last other reference to this node.
    const auto keepAlive = shared_from_this();
    if (!selected) {
        // The press itself has settled the selection, so the release must not do it again.
        keepSelectionOnMouseUp = true;
        if (HasModifier(event, Modifiers::Shift | Modifiers::CommandOrControl))
            view->SelectNode(*this);
        else
            view->SelectOnlyNode(*this);
    } else {
        // A press on a selected node leaves the others selected, so that the group can be dragged.
        // Only a release without movement or Shift narrows the selection to this node.
        keepSelectionOnMouseUp = HasModifier(event, Modifiers::Shift);
        if (HasModifier(event, Modifiers::CommandOrControl)) {
            view->DeselectNode(*this);
            return;
        }
    }
    // Selecting runs delegate code, so the node may not be selected any more.
    if (selected)
        BeginDrag(*view, mouse->position);
}

void Node::BeginDrag(NodeView& view, const Point& position) {
    // Finishes a press whose release never came; otherwise its records would mix with the new
    // ones.
    EndPress();
    const auto owner = delegate.lock();
    const Rect area = view.GetNodeArea();
    for (const int index : view.GetSelectedNodeIndices())
        if (const auto item = view.GetNode(index)) {
            // A node that can't move still gets a record, so EndPress reports it to the delegate
            // with the rest.
            const bool canMove = owner && owner->CanMoveNode(view, *item);
            dragRecords.push_back(
                {index, canMove ? std::optional(ToArea(GetCentre(*item), area)) : std::nullopt});
        }
    mouseDownPosition = position;
}

void Node::MouseMoved(const Event& event) {
    const auto* const mouse = event.Get<MouseEvent>();
    const auto view = nodeView.lock();
    if (!mouseDownPosition || !mouse || mouse->button != 0 || !view)
        return;
    const auto keepAlive = shared_from_this();
    // Measured from the press and not from the last move, so errors don't add up, and a node that
    // the delegate held back catches up with the mouse.
    Point distance = mouse->position - *mouseDownPosition;
    if (!keepSelectionOnMouseUp) {
        if (distance == Point())
            return;
        keepSelectionOnMouseUp = true;
    }
    // Up to LockDistance the larger direction wins afresh on each move; beyond it the choice is
    // kept. A distance of (3, 4) moves by (0, 4) without locking, (8, 2) locks to horizontal, and
    // a later (8, 20) still gives (8, 0).
    if (HasModifier(event, Modifiers::Shift)) {
        const float x = std::abs(distance.x), y = std::abs(distance.y);
        const bool isVertical = dragAxis == Axis::None ? x <= y : dragAxis == Axis::Vertical;
        if (std::max(x, y) > LockDistance && dragAxis == Axis::None)
            dragAxis = isVertical ? Axis::Vertical : Axis::Horizontal;
        (isVertical ? distance.x : distance.y) = 0;
    }
    const Rect area = view->GetNodeArea();
    const Point part{distance.x / area.width, distance.y / area.height};
    // Moving a node may end the drag.
    for (std::size_t i = 0; i < dragRecords.size(); ++i)
        if (const auto [index, start] = dragRecords[i]; start)
            if (const auto item = view->GetNode(index))
                MoveNode(*item, *start + part);
}

void Node::MouseUp(const Event& event) {
    const auto* const mouse = event.Get<MouseEvent>();
    // An event without mouse data passes this test on purpose, since it stands for a lost press
    // that must be ended, too.
    if (!mouseDownPosition || (mouse && mouse->button != 0))
        return;
    const auto keepAlive = shared_from_this();
    const auto view = nodeView.lock();
    // Comes before the selection changes, so the delegate hears the end of the move first. It
    // leaves keepSelectionOnMouseUp as it was, which is read below.
    EndPress();
    if (!mouse) // the press was lost
        return;
    if (!keepSelectionOnMouseUp && view)
        view->SelectOnlyNode(*this);
    TakeFocus();
}

void Node::EndPress() {
    mouseDownPosition.reset();
    dragAxis = Axis::None;
    const auto view = nodeView.lock();
    const auto owner = delegate.lock();
    // The records are taken out before the delegate is called, so a nested EndPress finds none and
    // no record is reported twice.
    for (const DragRecord& record : std::exchange(dragRecords, {}))
        if (const auto item = view ? view->GetNode(record.index) : nullptr; item && owner)
            owner->DidEndMovingNode(*view, *item);
}

// Keeps the records and clears only their starts, so that EndPress still reports each node.
void Node::StopMoving() {
    for (DragRecord& record : dragRecords)
        record.start.reset();
}

bool Node::KeyDown(const Event& event) {
    const auto* const key = event.Get<KeyboardEvent>();
    const auto view = nodeView.lock();
    if (!key || !view)
        return false;
    const auto keepAlive = shared_from_this();
    if (key->keyCode == Key::Enter) {
        // Remembered because selecting changes it. Enter toggles this node: if it was selected, it
        // ends up deselected, and without Shift the other nodes are deselected as well.
        const bool wasSelected = selected;
        if (!HasModifier(event, Modifiers::Shift))
            view->SelectOnlyNode(*this);
        else if (!wasSelected)
            view->SelectNode(*this);
        if (wasSelected)
            view->DeselectNode(*this);
        return true;
    }
    // Shift wins when both modifiers are down.
    const float step = HasModifier(event, Modifiers::Shift)              ? LargeStep
                       : HasModifier(event, Modifiers::CommandOrControl) ? SmallStep
                                                                         : Step;
    for (const auto& [code, direction] : KeyDirections)
        if (key->keyCode == code)
            return MoveSelection({direction.x * step, direction.y * step});
    return false;
}

// Needs a living view, which KeyDown holds. Each node moves from its present centre, so repeated
// keys add up, unlike the moves of a drag.
bool Node::MoveSelection(Point pixels) {
    const auto view = nodeView.lock();
    for (const int index : view->GetSelectedNodeIndices())
        if (const auto item = view->GetNode(index))
            MoveNode(*item, ToArea(GetCentre(*item) + pixels, view->GetNodeArea()));
    return true;
}

void Node::MoveNode(Node& item, Point position) {
    const auto view = nodeView.lock();
    const auto owner = delegate.lock();
    // Refuses the infinite or NaN shares that come from a node area without size, before they
    // reach the delegate or a frame.
    if (!view || !owner || !std::isfinite(position.x) || !std::isfinite(position.y))
        return;
    // The frame changes before DidMoveNode, so the delegate finds the node in its new place.
    view->PlaceNode(item, owner->ConstrainNodePosition(*view, item, position));
    owner->DidMoveNode(*view, item);
}

} // namespace Kelvane
