// Base of every toolkit view: a rectangle in a tree of views that flexbox lays out.
#pragma once

#include "Kelvane/Flex.h"
#include "Kelvane/Geometry.h"
#include "VyxBase/Util/VyxUUID.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

struct YGNode;

namespace UI {
class Window;
}

namespace Kelvane {

class DrawContext;
class Window;

enum class VisitHierarchyControl { Continue = 0, Stop = 2 };

// Create a view with MakeView, which also calls Init. A parent owns its children; each view owns a classic
// window, through which the frame paints it and hands it its input. [main thread]
class View : public std::enable_shared_from_this<View> {
public:
    explicit View(const Rect& viewFrame = {});
    // Shows a classic window, which the view then owns. The window keeps its rectangle until the view gets
    // another frame.
    View(std::unique_ptr<UI::Window> window, const Rect& viewFrame);
    virtual ~View();
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // Builds what needs the view's own shared pointer.
    virtual void Init() {}

    virtual void Draw(DrawContext&, const Rect& /*viewBounds*/) {}

    // A layout file has just made the children: adds what such a file can't express.
    virtual void OnLayoutLoaded() {}

    virtual void OnFocusGained();
    virtual void OnFocusLost();

    // The tree. Children are listed back to front, which is also their order in the layout.
    // Adds at the end without an index or with one that is too large. A view that has a parent is moved.
    void AddChild(const std::shared_ptr<View>& child, std::optional<int> index = {});
    // Adds behind all others when there is no such sibling.
    void AddChildBefore(const std::shared_ptr<View>& child, const std::shared_ptr<View>& sibling);
    void RemoveFromParent();

    std::vector<std::shared_ptr<View>> GetChildren() const { return children; }

    View* GetParent() const { return parent; }

    // Null also for a parent that is being destroyed.
    std::shared_ptr<View> LockParent() const { return parent ? parent->weak_from_this().lock() : nullptr; }

    std::weak_ptr<Window> GetWindow() const;
    // For the root views of a window.
    void setWindow(const std::shared_ptr<Window>& newWindow);

    // Geometry.
    const Rect& GetFrame() const { return frame; } // in the parent

    const Rect& GetBounds() const { return bounds; } // in the view itself, from (0, 0)

    void SetFrame(const Rect& newFrame);
    void SetFrame(const std::function<void(Rect&)>& edit);
    // In the root view's coordinates.
    Point GetOriginInWindow() const;
    void SetNeedsDisplay(const std::optional<Rect>& area = {});

    // Layout, which runs before the next painting.
    Flex& GetFlex() { return flex; }

    const Flex& GetFlex() const { return flex; }

    void SetNeedsLayout();
    void LayoutIfNeeded();

    bool IsFlexEnabled() const { return flexEnabled; }

    // If off, the view places its children itself.
    void SetFlexEnabled(bool enabled);

    UI::Window& GetBackingWindow() const { return *backingWindow; }

    const Util::VyxUUID& GetIdentity() const { return identity; }

    YGNode* GetNode() const { return node; }

    static View* FromNode(const YGNode* node);

    bool acceptsEvents = true;
    std::string identifier;  // by which layouts and code find the view
    std::string designLabel; // for the design tools

protected:
    virtual void layoutChildren();

private:
    friend class Flex;
    friend void ChangeFlex(View& view, const std::function<void(Flex&)>& change);

    void Detach();
    void GiveBackMouse();
    bool LinksChildNodes() const;
    void ConnectLayout();
    void RequestLayoutPass() const;

    const Util::VyxUUID identity;
    Rect frame, bounds;
    View* parent = nullptr;
    std::weak_ptr<Window> ownWindow; // of a root view
    std::vector<std::shared_ptr<View>> children;
    std::unique_ptr<UI::Window> backingWindow;
    YGNode* node;
    Flex flex;
    int flexPropertyDepth = 0; // while a property's hook forwards its value to the node
    bool flexEnabled = true;
    bool needsLayout = false;
};

template <typename T, typename... Args>
std::shared_ptr<T> MakeView(Args&&... args) {
    auto view = std::make_shared<T>(std::forward<Args>(args)...);
    view->Init();
    return view;
}

// Parents first. The visitor returns a VisitHierarchyControl or nothing, and may change the tree.
template <typename Visitor>
VisitHierarchyControl VisitHierarchy(View& root, const Visitor& visitor) {
    if constexpr (std::is_void_v<std::invoke_result_t<const Visitor&, View&>>) {
        visitor(root);
    } else if (const auto result = visitor(root); result != VisitHierarchyControl::Continue) {
        return result;
    }
    for (const auto& child : root.GetChildren())
        if (const auto result = VisitHierarchy(*child, visitor); result != VisitHierarchyControl::Continue)
            return result;
    return VisitHierarchyControl::Continue;
}

// The first view below the root, or the root itself, that has the identifier and is a T.
template <typename T>
std::shared_ptr<T> FindDescendantWithIdentifier(View& root, const std::string& identifier) {
    std::shared_ptr<T> found;
    VisitHierarchy(root, [&](View& view) {
        if (view.identifier == identifier)
            found = std::dynamic_pointer_cast<T>(view.shared_from_this());
        return found ? VisitHierarchyControl::Stop : VisitHierarchyControl::Continue;
    });
    return found;
}

} // namespace Kelvane
