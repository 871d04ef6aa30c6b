// Shows nodes where a delegate wants them, and lets the user select, add, remove and move them.
#pragma once

#include "Kelvane/Audio/Nodes/Node.h"
#include "Kelvane/Audio/Nodes/NodeViewDelegate.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"

#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace Kelvane {

class SelectionOverlay;

// Nodes count from 0, from back to front. The node area is the view less its insets. [main thread]
class NodeView : public View, public MouseListener, public KeyboardListener, public ViewHierarchyListener {
public:
    explicit NodeView(const Rect& viewFrame = {});
    ~NodeView() override;

    void Init() override;

    // An empty pointer leaves the nodes as they are.
    void SetDelegate(const std::weak_ptr<NodeViewDelegate>& newDelegate);

    const std::weak_ptr<NodeViewDelegate>& GetDelegate() const { return delegate; }

    virtual void ReloadNodes();

    // In the view; the delegate's default replaces a missing coordinate. Returns the new node's index.
    std::optional<int> AddNode(std::optional<float> x = {}, std::optional<float> y = {});

    // Null when there is no such node.
    std::shared_ptr<Node> GetNode(int index) const;
    std::vector<std::shared_ptr<Node>> GetNodes() const;
    std::vector<int> GetSelectedNodeIndices() const;

    // These tell the delegate.
    void SelectNode(Node& node);
    void DeselectNode(Node& node);
    void SelectOnlyNode(Node& node);
    void DeselectAllNodes();

    Rect GetNodeArea() const;
    // The position is that of the node's centre in the node area.
    void PlaceNode(Node& node, Point position);

    bool AllowsMultipleSelection() const { return allowsMultipleSelection; }

    void SetAllowsMultipleSelection(bool allow);

    // If off, a press beside the nodes only clears the selection and goes on to the views behind.
    void SetHandlesBackgroundMouse(bool handle) { handlesBackgroundMouse = handle; }

    void SetInsets(float all) { SetInsets(all, all, all, all); }

    void SetInsets(float left, float top, float right, float bottom);

    void MouseDown(const Event& event) override;
    void MouseMoved(const Event& event) override;
    void MouseUp(const Event& event) override;
    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

protected:
    void layoutChildren() override;

private:
    using Press = CompositeEvent<MouseEvent, ModifierEvent>;

    struct Insets {
        float left = 0;
        float top = 0;
        float right = 0;
        float bottom = 0;
    };

    int GetIndex(const Node& node) const;
    bool AddNodeByPress(Point point);
    void BeginPress(NodeViewDelegate& owner, const Press& press, Point point);
    void BringNode(const std::shared_ptr<Node>& node, const MouseEvent& mouse);
    void SelectInRubberBand(Point point);

    std::weak_ptr<NodeViewDelegate> delegate;
    std::unique_ptr<Tracker> delegateTracker;
    std::shared_ptr<SelectionOverlay> overlay; // in front of the nodes
    std::optional<Press> lastMouseDown;        // beside the nodes
    std::weak_ptr<Node> capturedNode;          // takes the drag of a press that began beside it
    std::optional<Point> rubberBandAnchor;
    std::set<std::uint32_t> handledKeys; // whose release is ours, too
    Insets insets;
    bool allowsMultipleSelection = true;
    bool handlesBackgroundMouse = true;
};

} // namespace Kelvane
