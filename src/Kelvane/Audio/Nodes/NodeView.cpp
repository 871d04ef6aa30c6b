/*
 * Keeps a delegate's nodes as child views, places them by shares of the node area, and turns
 * background presses and keys into selecting, adding and removing. Indices are worked out from the
 * order of the children on each lookup, so that order must match the delegate's numbering. A
 * background press may add a node, bring a lone one to the mouse or anchor a rubber band;
 * capturedNode then decides whether later moves and the release go to a node or to the band.
 * Selection changes here pass through SelectNode and DeselectNode, which call the delegate before
 * and after.
 */
#include "Kelvane/Audio/Nodes/NodeView.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/SelectionOverlay.h"

#include <algorithm>
#include <utility>

namespace Kelvane {

// By default a rubber band has to overlap the node's frame; a delegate can return another area.
Rect NodeViewDelegate::GetNodeSelectionRect(NodeView&, Node& item) { return item.GetFrame(); }

NodeView::NodeView(const Rect& viewFrame) : View(viewFrame) {}

NodeView::~NodeView() = default;

void NodeView::Init() {
    SetFlexEnabled(false);
    GetBackingWindow().wantsMouseMoves = true;
    overlay = MakeView<SelectionOverlay>();
    // Nodes are inserted at their own index, before this child, so the overlay stays last.
    AddChild(overlay);
}

void NodeView::SetDelegate(const std::weak_ptr<NodeViewDelegate>& newDelegate) {
    // The connection below belongs to this tracker, so the former delegate's connection is not
    // carried over.
    delegateTracker = std::make_unique<Tracker>();
    delegate = newDelegate;
    if (const auto owner = delegate.lock()) {
        owner->GetNodesChangedSignal().Connect(*delegateTracker, [this] { ReloadNodes(); });
        ReloadNodes();
    }
}

void NodeView::ReloadNodes() {
    const auto keepAlive = shared_from_this();
    const auto owner = delegate.lock();
    if (!owner)
        return;
    // A list of shared pointers, which stays whole and keeps the nodes alive while the children
    // are removed.
    const auto former = GetNodes();
    // All presses end before the first node goes, because EndPress finds nodes by index and each
    // removal shifts the indices after it.
    for (const auto& item : former)
        item->EndPress();
    for (const auto& item : former)
        item->RemoveFromParent();
    const int count = owner->NumNodes(*this);
    for (int i = 0; i < count; ++i)
        AddChild(owner->MakeNode(*this, i), i);
    SetNeedsLayout();
}

std::optional<int> NodeView::AddNode(std::optional<float> x, std::optional<float> y) {
    const auto owner = delegate.lock();
    if (!owner)
        return {};
    const Point usual = owner->GetDefaultNodePosition(*this);
    const Rect& area = GetBounds();
    // A given coordinate is in view points, while the delegate's default is a share: 0.5 in a view
    // 200 wide becomes 100.
    const Point point{x.value_or(area.width * usual.x), y.value_or(area.height * usual.y)};
    const auto index = owner->AddNodeAt(*this, {point.x / area.width, point.y / area.height});
    if (!index)
        return {};
    // The delegate must have accepted the node first, since MakeNode asks for it by the index that
    // AddNodeAt returned.
    const auto item = owner->MakeNode(*this, *index);
    // The delegate chose the node's size, so only the origin moves, to put the centre on the
    // point.
    item->SetFrame([&](Rect& nodeFrame) {
        nodeFrame.x = point.x - nodeFrame.width * 0.5F;
        nodeFrame.y = point.y - nodeFrame.height * 0.5F;
    });
    AddChild(item, *index);
    SelectOnlyNode(*item);
    return index;
}

// The overlay is a child as well, and the cast leaves it out. Without that, child order would not
// give node indices.
std::vector<std::shared_ptr<Node>> NodeView::GetNodes() const {
    std::vector<std::shared_ptr<Node>> nodes;
    for (const auto& child : GetChildren())
        if (auto item = std::dynamic_pointer_cast<Node>(child))
            nodes.push_back(std::move(item));
    return nodes;
}

std::shared_ptr<Node> NodeView::GetNode(int index) const {
    const auto nodes = GetNodes();
    return index >= 0 && static_cast<std::size_t>(index) < nodes.size()
               ? nodes[static_cast<std::size_t>(index)]
               : nullptr;
}

// For a node that isn't in this view the result is the number of nodes, which is no valid index.
int NodeView::GetIndex(const Node& item) const {
    const auto nodes = GetNodes();
    return static_cast<int>(
        std::find_if(nodes.begin(), nodes.end(), [&](const auto& other) { return other.get() == &item; }) -
        nodes.begin());
}

std::vector<int> NodeView::GetSelectedNodeIndices() const {
    std::vector<int> selected;
    int index = 0;
    for (const auto& item : GetNodes()) {
        if (item->IsSelected())
            selected.push_back(index);
        ++index;
    }
    return selected;
}

// The index is taken before the delegate's first call, so both calls get the same one. The
// delegate is called even if the node is already selected.
void NodeView::SelectNode(Node& item) {
    const auto keepAlive = item.shared_from_this();
    const int index = GetIndex(item);
    const auto owner = delegate.lock();
    if (owner)
        owner->WillSelectNode(*this, index);
    item.SetSelected(true);
    if (owner)
        owner->DidSelectNode(*this, index);
}

void NodeView::DeselectNode(Node& item) {
    const auto keepAlive = item.shared_from_this();
    const int index = GetIndex(item);
    const auto owner = delegate.lock();
    if (owner)
        owner->WillDeselectNode(*this, index);
    item.SetSelected(false);
    if (owner)
        owner->DidDeselectNode(*this, index);
}

// The others are deselected first, so the delegate never has to add this node to an old selection.
void NodeView::SelectOnlyNode(Node& item) {
    const auto keepAlive = item.shared_from_this();
    for (const auto& other : GetNodes())
        if (other->IsSelected() && other.get() != &item)
            DeselectNode(*other);
    SelectNode(item);
    item.TakeFocus();
}

void NodeView::DeselectAllNodes() {
    for (const auto& item : GetNodes())
        if (item->IsSelected())
            DeselectNode(*item);
}

void NodeView::SetAllowsMultipleSelection(bool allow) {
    // The exchange returns the former setting, so only a change from on to off clears the
    // selection.
    if (std::exchange(allowsMultipleSelection, allow) && !allow)
        DeselectAllNodes();
}

void NodeView::SetInsets(float left, float top, float right, float bottom) {
    insets = {left, top, right, bottom};
    SetNeedsLayout();
}

// With a width of 200, a left inset of 10 and a right one of 20, the area starts 10 further right
// and is 170 wide.
Rect NodeView::GetNodeArea() const {
    const Rect& area = GetBounds();
    return {area.x + insets.left, area.y + insets.top, area.width - insets.left - insets.right,
            area.height - insets.top - insets.bottom};
}

void NodeView::PlaceNode(Node& item, Point position) {
    const auto keepAlive = shared_from_this();
    const Rect area = GetNodeArea();
    // Undoes the conversion to shares: in an area from 10 with width 200, position 0.25 puts the
    // centre at 60, so a node 20 wide starts at 50.
    item.SetFrame([&](Rect& nodeFrame) {
        nodeFrame.x = area.x + position.x * area.width - nodeFrame.width * 0.5F;
        nodeFrame.y = area.y + position.y * area.height - nodeFrame.height * 0.5F;
    });
}

void NodeView::layoutChildren() {
    if (overlay)
        overlay->SetFrame(Rect::At({}, GetBounds().GetSize()));
    const auto owner = delegate.lock();
    if (!owner)
        return;
    // The two calls bracket the requests for positions, which come in index order, so a delegate
    // can prepare something for the whole pass and drop it afterwards.
    owner->WillLayoutNodes(*this);
    int index = 0;
    for (const auto& item : GetNodes())
        PlaceNode(*item, owner->GetNodePosition(*this, index++));
    owner->DidLayoutNodes(*this);
}

void NodeView::MouseDown(const Event& event) {
    const auto keepAlive = shared_from_this();
    const auto owner = delegate.lock();
    const auto* const mouse = event.Get<MouseEvent>();
    // Comes before the checks below, so that a press which is passed on still clears the
    // selection.
    if (owner)
        DeselectAllNodes();
    if (!owner || !handlesBackgroundMouse || !mouse) {
        event.ignored = true;
        return;
    }
    // Mouse positions are relative to the window, but nodes and the band use the view's
    // coordinates.
    const Point point = mouse->position - GetOriginInWindow();
    if (mouse->clickCount == 2) {
        event.ignored = !AddNodeByPress(point);
    } else if (mouse->clickCount == 1) {
        const auto* const keys = event.Get<ModifierEvent>();
        BeginPress(*owner, Press(*mouse, keys ? *keys : ModifierEvent()), point);
    } else {
        event.ignored = true;
    }
}

// The new node takes over the press, so that it can be dragged at once.
bool NodeView::AddNodeByPress(Point point) {
    // Drops the anchor that a first click may have left, so that dragging the new node draws no
    // band.
    rubberBandAnchor.reset();
    const auto index = AddNode(point.x, point.y);
    if (!index)
        return false;
    const auto item = GetNode(*index);
    // This is the stored single click, which the new node takes as an ordinary press. The exchange
    // uses it up; without one the node is still added, but it isn't dragged.
    if (const auto press = std::exchange(lastMouseDown, {}); press && item) {
        item->MouseDown(*press);
        capturedNode = item;
    }
    return true;
}

void NodeView::BeginPress(NodeViewDelegate& owner, const Press& press, Point point) {
    const auto nodes = GetNodes();
    // With a lone node and no rubber band, a press beside the node brings it here, and one within
    // its frame does nothing. Neither is stored for a double click.
    if (nodes.size() == 1 && !owner.AllowsRubberBandSelection(*this)) {
        if (!nodes[0]->GetFrame().Contains(point))
            BringNode(nodes[0], press);
        return;
    }
    // Stored even where multiple selection is off, since a double click needs it to hand the new
    // node its press.
    lastMouseDown.emplace(press);
    if (allowsMultipleSelection)
        rubberBandAnchor = point;
}

// Moves the node as if it had been pressed at its centre and dragged here.
void NodeView::BringNode(const std::shared_ptr<Node>& item, const MouseEvent& mouse) {
    const Size size = item->GetBounds().GetSize();
    MouseEvent atCentre = mouse;
    // A press at the centre makes the drag distance run from there to the mouse, so the centre
    // lands under the mouse unless the delegate constrains it. Both events are built without
    // modifiers, so Shift can't lock the direction and Command can't deselect the node.
    atCentre.position = item->GetOriginInWindow() + Point{size.width * 0.5F, size.height * 0.5F};
    item->MouseDown(CompositeEvent<MouseEvent>(atCentre));
    capturedNode = item;
    item->MouseMoved(CompositeEvent<MouseEvent>(mouse));
}

void NodeView::MouseMoved(const Event& event) {
    const auto keepAlive = shared_from_this();
    if (const auto item = capturedNode.lock()) {
        item->MouseMoved(event);
        return;
    }
    if (const auto* const mouse = event.Get<MouseEvent>(); mouse && rubberBandAnchor)
        SelectInRubberBand(mouse->position - GetOriginInWindow());
    event.ignored = true;
}

void NodeView::SelectInRubberBand(Point point) {
    // Width and height are negative when the mouse is left of or above the anchor. From (50, 50)
    // to (20, 80) they are -30 and 30; the normalised copy starts at x 20 and is 30 wide.
    const Rect band{rubberBandAnchor->x, rubberBandAnchor->y, point.x - rubberBandAnchor->x,
                    point.y - rubberBandAnchor->y};
    if (const auto owner = delegate.lock())
        for (const auto& item : GetNodes()) {
            Rect touched = band.Normalised();
            touched.Intersect(owner->GetNodeSelectionRect(*this, *item));
            // Sharing just an edge leaves no width or height and doesn't count.
            const bool isTouched = touched.width > 0 && touched.height > 0;
            // Only nodes whose state differs are changed, so the delegate isn't called again for
            // the others on each mouse move.
            if (isTouched == item->IsSelected())
                continue;
            if (isTouched) {
                SelectNode(*item);
                item->TakeFocus();
            } else {
                DeselectNode(*item);
            }
        }
    overlay->SetSelection(band);
}

void NodeView::MouseUp(const Event& event) {
    const auto keepAlive = shared_from_this();
    rubberBandAnchor.reset();
    overlay->SetSelection({});
    // The capture is cleared before the node sees the release, so nothing that follows from it
    // finds an old capture.
    if (const auto item = std::exchange(capturedNode, {}).lock())
        item->MouseUp(event);
    else
        event.ignored = true;
}

bool NodeView::KeyDown(const Event& event) {
    const auto* const key = event.Get<KeyboardEvent>();
    const auto keepAlive = shared_from_this();
    if (!key)
        return false;
    if (key->keyCode == UI::KeyCode::Delete || key->keyCode == UI::KeyCode::Backspace) {
        const auto owner = delegate.lock();
        // Runs over a copy of the list, so the delegate may take nodes out of the view during the
        // loop.
        for (const auto& item : GetNodes())
            if (owner && item->IsSelected())
                owner->RemoveNode(*this, *item);
    } else if (key->keyCode == UI::KeyCode::Return && HasModifier(event, Modifiers::CommandOrControl)) {
        // Without coordinates the node goes to the delegate's default position.
        AddNode();
    } else {
        return false;
    }
    // Only keys handled here get this far, so KeyUp claims exactly their releases.
    handledKeys.insert(key->keyCode);
    return true;
}

bool NodeView::KeyUp(const Event& event) {
    const auto* const key = event.Get<KeyboardEvent>();
    // Erasing forgets the key, so a second release without a new press is not claimed.
    return key && handledKeys.erase(key->keyCode) > 0;
}

} // namespace Kelvane
