// Says what the nodes of a node view stand for, and hears what the user does with them.
#pragma once

#include "Kelvane/Geometry.h"
#include "VyxBase/Util/Signal.h"

#include <memory>
#include <optional>

namespace Kelvane {

class Node;
class NodeView;

// Positions are parts of the view's node area, those of new nodes parts of the whole view: (0, 0) is the
// upper left corner, (1, 1) the lower right one. Held by a shared pointer. [main thread]
class NodeViewDelegate {
public:
    NodeViewDelegate() = default;
    virtual ~NodeViewDelegate() = default;
    NodeViewDelegate(const NodeViewDelegate&) = delete;
    NodeViewDelegate& operator=(const NodeViewDelegate&) = delete;

    // To be emitted when the set of nodes has changed.
    Signal<>& GetNodesChangedSignal() { return nodesChanged; }

    virtual int NumNodes(NodeView& view) = 0;
    // The node of this index, new or kept, with its links to the view and to the view's delegate.
    virtual std::shared_ptr<Node> MakeNode(NodeView& view, int index) = 0;
    virtual Point GetNodePosition(NodeView& view, int index) = 0;
    // Where a node goes that is added by a key.
    virtual Point GetDefaultNodePosition(NodeView& view) = 0;
    // The area in the view that a rubber band has to touch to select the node.
    virtual Rect GetNodeSelectionRect(NodeView& view, Node& node);

    // The new node's index, if one was added.
    virtual std::optional<int> AddNodeAt(NodeView&, Point) { return {}; }

    virtual bool RemoveNode(NodeView&, Node&) { return false; }

    // Asked at each press about all nodes that a drag would move.
    virtual bool CanMoveNode(NodeView&, Node&) { return true; }

    // Where the node really goes.
    virtual Point ConstrainNodePosition(NodeView&, Node&, Point position) { return position; }

    virtual void DidMoveNode(NodeView&, Node&) {}

    // Called when a press ends, for all nodes that CanMoveNode was asked about, moved or not.
    virtual void DidEndMovingNode(NodeView&, Node&) {}

    virtual void WillSelectNode(NodeView&, int /*index*/) {}

    virtual void DidSelectNode(NodeView&, int /*index*/) {}

    virtual void WillDeselectNode(NodeView&, int /*index*/) {}

    virtual void DidDeselectNode(NodeView&, int /*index*/) {}

    virtual void WillLayoutNodes(NodeView&) {}

    virtual void DidLayoutNodes(NodeView&) {}

    // If false, a press beside the only node brings the node there.
    virtual bool AllowsRubberBandSelection(NodeView&) { return true; }

private:
    Signal<> nodesChanged;
};

} // namespace Kelvane
