/*
 * Shows the windows of a frame to accessibility clients as a tree of nodes. The bus is given the
 * Tree, which makes a node for a window when it is first needed and keeps it in a map; a node
 * looks up its window again for each question and has nothing to describe once that is gone. The
 * root listens to the frame: it drops nodes as windows change, reports the focus, and cuts the
 * tree off when the frame goes.
 */
#include "Canvas/UI/Native/AccessibilityRoot.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/AccessibleControls.h"
#include "Canvas/UI/Native/FrameView.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Canvas/UI/Window.h"
#include "Platform/Window/AccessibilityBus.h"

#include <cmath>
#include <unordered_map>

namespace UI::Native {

namespace {

using Platform::AccessibleControl, Platform::AccessibleNode;
using Nodes = std::vector<std::shared_ptr<AccessibleNode>>;

// The visible controls, and the groups that hold at least two. Other windows count as what is in them.
std::vector<Window*> GetShown(const std::vector<Window*>& windows) {
    // Groups are collapsed from the inside out. A panel whose only content is one button is
    // replaced by the button, one with two buttons is listed itself, and an empty one vanishes.
    // Nothing inside a control or an invisible window is searched.
    std::vector<Window*> shown;
    for (Window* const window : windows) {
        if (!window->IsVisible())
            continue;
        const auto inner =
            DescribeControl(*window) ? std::vector<Window*>() : GetShown(window->GetChildren());
        if (inner.size() >= 2 || DescribeControl(*window))
            shown.push_back(window);
        else
            shown.insert(shown.end(), inner.begin(), inner.end());
    }
    return shown;
}

// In the pixels of the screen.
Platform::Rect GetRectOnScreen(const Frame& frame, const Rect& rect) {
    const auto frameView = FrameView::Find(frame.GetNativeView());
    const auto* view = frameView ? frameView->GetView() : nullptr;
    if (!view)
        return {};
    const Platform::Rect place = view->GetRectOnScreen();
    // The view's place is in points too, so it is added before scaling: 100 + 10 at a scale of 1.5
    // gives 165.
    const auto toPixels = [scale = view->GetScale()](int points) {
        return static_cast<int>(std::lround(static_cast<float>(points) * scale));
    };
    return {toPixels(place.x + rect.left), toPixels(place.y + rect.top), toPixels(rect.GetWidth()),
            toPixels(rect.GetHeight())};
}

// All nodes of a frame; itself the one above the top-level windows.
class Tree final : public AccessibleNode, public std::enable_shared_from_this<Tree> {
public:
    // Must be owned by a shared_ptr, as GetNode hands out shared_from_this.
    explicit Tree(Frame& shownFrame) : frame(&shownFrame) {}

    AccessibleControl Describe() override;

    std::shared_ptr<AccessibleNode> GetParent() override { return nullptr; }

    Nodes GetChildren() override { return frame ? GetNodes(frame->GetTopLevelWindows()) : Nodes(); }

    Platform::Rect GetRectOnScreen() override {
        return frame ? Native::GetRectOnScreen(*frame, Rect::At({}, frame->GetSize())) : Platform::Rect();
    }

    std::shared_ptr<AccessibleNode> GetNode(Window& window);
    Nodes GetNodes(const std::vector<Window*>& windows);

    Frame* frame; // null once it is gone
    std::unordered_map<const Window*, std::shared_ptr<AccessibleNode>> nodes;
};

// Refers weakly to the tree, because the tree's map owns the nodes and the two would otherwise
// keep each other alive.
class WindowNode final : public AccessibleNode {
public:
    WindowNode(Window& shownWindow, const std::shared_ptr<Tree>& itsTree)
        : reference(&shownWindow), tree(itsTree) {}

    AccessibleControl Describe() override {
        Window* const window = Get();
        if (!window)
            return {};
        auto control = DescribeControl(*window);
        return control ? std::move(*control) : AccessibleControl{.name = window->GetName().GetBytes()};
    }

    std::shared_ptr<AccessibleNode> GetParent() override {
        const Window* const window = Get();
        // Skips the ancestors that GetShown would collapse, by the same limit of two, so that a
        // node's parent lists it among its children.
        for (Window* above = window ? window->GetParent() : nullptr; above; above = above->GetParent())
            if (GetShown(above->GetChildren()).size() >= 2)
                return tree.lock()->GetNode(*above);
        return tree.lock();
    }

    Nodes GetChildren() override {
        Window* const window = Get();
        return window && !DescribeControl(*window) ? tree.lock()->GetNodes(window->GetChildren()) : Nodes();
    }

    Platform::Rect GetRectOnScreen() override {
        const Window* const window = Get();
        return window ? Native::GetRectOnScreen(*window->GetFrame(), window->GetFrameRect())
                      : Platform::Rect();
    }

    bool IsEnabled() override { return Get() && Get()->IsEnabled() && Get()->AreAncestorsEnabled(); }

    bool HasFocus() override { return Get() && Get()->HasFocus(); }

    void TakeFocus() override {
        // IsEnabled is false without a window, so Get isn't null after it.
        if (IsEnabled() && Get()->IsEffectivelyVisible())
            Get()->GetFrame()->SetFocus(Get());
    }

private:
    // Null once it has left the frame.
    Window* Get() const {
        const auto owner = tree.lock();
        Window* const window = reference.Get();
        // A window that has moved to another frame counts as gone as well.
        return owner && owner->frame && window && window->GetFrame() == owner->frame ? window : nullptr;
    }

    const WindowReference reference;
    const std::weak_ptr<Tree> tree;
};

AccessibleControl Tree::Describe() {
    return {.role = Platform::AccessibleRole::Application,
            .name = frame ? frame->GetCanvas()->GetName().GetBytes() : ""};
}

std::shared_ptr<AccessibleNode> Tree::GetNode(Window& window) {
    auto& node = nodes[&window];
    if (!node)
        node = std::make_shared<WindowNode>(window, shared_from_this());
    return node;
}

Nodes Tree::GetNodes(const std::vector<Window*>& windows) {
    Nodes found;
    for (Window* const window : GetShown(windows))
        found.push_back(GetNode(*window));
    return found;
}

class AccessibilityRoot final : public AccessibilityServerRoot {
public:
    AccessibilityRoot(std::shared_ptr<Tree> itsTree, std::unique_ptr<Platform::AccessibilityBus> itsBus)
        : tree(std::move(itsTree)), bus(std::move(itsBus)) {}

    // A second run finds nothing left to release, so it doesn't matter whether the frame was
    // destroyed first.
    ~AccessibilityRoot() override { OnFrameDestroyed(); }

    // Nodes are made when somebody asks.
    void OnWindowCreated(Window*) override {}

    // The map is keyed by address; a later window at the same address would get the old node.
    void OnWindowRemoved(Window* window) override { tree->nodes.erase(window); }

    void OnFocusChanged(Window* window) override {
        if (window && bus && DescribeControl(*window))
            bus->ReportFocus(tree->GetNode(*window));
    }

    // Nodes are made again on the next question, and ones still held elsewhere go on answering.
    void OnTreeChanged() override { tree->nodes.clear(); }

    void OnFrameDestroyed() override {
        // The bus goes first, so that it is gone before the tree loses its frame. Nodes that
        // others still hold then find no frame and have nothing to describe.
        bus.reset();
        tree->frame = nullptr;
        tree->nodes.clear();
    }

private:
    const std::shared_ptr<Tree> tree;
    std::unique_ptr<Platform::AccessibilityBus> bus;
};

} // namespace

// Returns null if the canvas has accessibility turned off or no bus can be reached, so callers
// must be able to do without a root.
std::unique_ptr<AccessibilityServerRoot> MakeAccessibilityRoot(Frame& frame) {
    const Canvas& canvas = *frame.GetCanvas();
    if (!canvas.accessibilityEnabled)
        return nullptr;
    const auto tree = std::make_shared<Tree>(frame);
    auto guard = canvas.GetCodeToken() ? std::make_shared<UICodeGuard>(canvas.GetCodeToken()) : nullptr;
    auto bus = Platform::AccessibilityBus::Connect(tree, std::move(guard));
    return bus ? std::make_unique<AccessibilityRoot>(tree, std::move(bus)) : nullptr;
}

} // namespace UI::Native
