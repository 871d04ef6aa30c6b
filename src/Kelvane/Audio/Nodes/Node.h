// A small control that the user moves about in a node view.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/UIControl.h"
#include "Kelvane/View.h"

#include <memory>
#include <optional>
#include <vector>

namespace Kelvane {

class NodeView;
class NodeViewDelegate;

// Its place is the centre of its frame. Draws nothing itself. [main thread]
class Node : public View,
             public UIControl,
             public MouseListener,
             public KeyboardListener,
             public ScrollListener {
public:
    explicit Node(const Rect& viewFrame = {}) : View(viewFrame) {}

    // Called by the delegate before it hands the node out.
    void SetOwners(std::weak_ptr<NodeView> view, std::weak_ptr<NodeViewDelegate> viewDelegate);

    std::shared_ptr<NodeView> GetNodeView() const { return nodeView.lock(); }

    bool IsSelected() const { return selected; }

    // Doesn't tell the delegate about this node; NodeView::SelectNode does.
    virtual void SetSelected(bool select);

    void MouseDown(const Event& event) override;
    void MouseMoved(const Event& event) override;
    void MouseUp(const Event& event) override;
    bool KeyDown(const Event& event) override;

    Platform::AccessibleControl Describe() override;

    // Ends a press as if the button had been released, but without the effects of a click.
    void EndPress();

    // Does nothing if the node is hidden or disabled.
    void TakeFocus();

protected:
    // To be held while parameters change, which may end the editor.
    std::shared_ptr<NodeViewDelegate> LockDelegate() const { return delegate.lock(); }

    // Nothing moves any more until the button is released.
    void StopMoving();

    // Brings a node of the same view to a position in the node area, as far as the delegate lets it.
    void MoveNode(Node& node, Point position);

private:
    struct DragRecord {
        int index;
        std::optional<Point> start; // in the node area; none for a node that can't move
    };

    void BeginDrag(NodeView& view, const Point& position);
    bool MoveSelection(Point pixels);

    std::weak_ptr<NodeView> nodeView;
    std::weak_ptr<NodeViewDelegate> delegate;
    bool selected = false;

    // The state of the press under way.
    enum class Axis { None, Horizontal, Vertical };

    std::optional<Point> mouseDownPosition;
    std::vector<DragRecord> dragRecords;
    bool keepSelectionOnMouseUp = false;
    Axis dragAxis = Axis::None; // to which Shift has locked the drag
};

} // namespace Kelvane
