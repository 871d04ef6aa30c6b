/*
 * Keeps three trees in step: the views, their backing windows and Yoga's nodes. AddChild and
 * Detach change all three, and listeners hear of a move before and after it. Layout waits for
 * painting: a dirty root node or SetNeedsLayout asks for a repaint, the window's hook runs
 * LayoutIfNeeded, and layoutChildren hands the calculated places to SetFrame. Listeners may move
 * or remove views while they are told, so the code holds views in shared pointers and looks at the
 * parent again after such calls.
 */
#include "Kelvane/View.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Fennick/BackingView.h"
#include "Kelvane/FlexLayout.h"
#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/LayoutContainer.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Window.h"

#include <algorithm>
#include <cmath>

namespace Kelvane {

namespace {

template <typename... Parameters, typename... Args>
void Notify(View& view, void (ViewHierarchyListener::*call)(Parameters...), const Args&... args) {
    if (auto* listener = dynamic_cast<ViewHierarchyListener*>(&view))
        (listener->*call)(args...);
}

// Views with properties take them from their window's style sheet.
void ApplyWindowStyleSheet(View& view) {
    if (auto* properties = dynamic_cast<HasPropertiesBase*>(&view)) {
        const auto window = view.GetWindow().lock();
        properties->SetStyleSheet(window ? window->GetStyleSheet() : nullptr);
    }
}

void NotifyBelow(View& root, const std::shared_ptr<Window>& newWindow) {
    VisitHierarchy(
        root, [&](View& view) { Notify(view, &ViewHierarchyListener::ViewWillMoveToWindow, newWindow); });
}

void NotifyMoved(View& root) {
    VisitHierarchy(root, [](View& view) {
        // The style sheet comes first, so that a listener already finds its view in the new
        // window's style.
        ApplyWindowStyleSheet(view);
        Notify(view, &ViewHierarchyListener::ViewDidMoveToWindow);
    });
}

bool IsAtOrBelow(const View* view, const View* ancestor) {
    // A view counts as below itself, so the test in AddChild refuses to add a view to itself as
    // well as to one of its descendants.
    while (view && view != ancestor)
        view = view->GetParent();
    return view;
}

bool IsFinite(const Rect& rect) {
    return std::isfinite(rect.x) && std::isfinite(rect.y) && std::isfinite(rect.width) &&
           std::isfinite(rect.height);
}

Rect GetLayoutFrame(YGNodeRef node) {
    return {YGNodeLayoutGetLeft(node), YGNodeLayoutGetTop(node), YGNodeLayoutGetWidth(node),
            YGNodeLayoutGetHeight(node)};
}

// Far beyond any screen, and any list. What is larger or farther away is a slip in a layout, and would cost
// time and memory without end.
constexpr float largestWidth = 1e5f, largestDistance = 1e6f;

// Whether the owner has to place it. Nodes that no calculation has reached yet carry a size that is
// undefined.
bool HasNewPlace(YGNodeRef node, YGNodeRef owner) {
    // An undefined size is NaN, and these comparisons with NaN are false, so such a node is
    // refused along with the oversized ones. A child whose node isn't linked here has another
    // owner or none, and stays where it is.
    const auto [x, y, width, height] = GetLayoutFrame(node);
    return YGNodeGetHasNewLayout(node) && YGNodeGetOwner(node) == owner && width <= largestWidth &&
           height <= largestDistance && std::abs(x) <= largestDistance && std::abs(y) <= largestDistance;
}

void RemoveChildNodes(YGNodeRef node) {
    while (const auto count = YGNodeGetChildCount(node))
        YGNodeRemoveChild(node, YGNodeGetChild(node, count - 1));
}

} // namespace

View::View(const Rect& viewFrame)
    : identity(Util::VyxUUID::MakeRandom()), node(YGNodeNewWithConfig(FlexLayout::GetConfig())), flex(*this) {
    backingWindow = std::make_unique<Fennick::BackingView>(identity.ToString(), *this);
    ConnectLayout();
    SetFrame(viewFrame);
    // SetFrame leaves early when the frame is no different from the one the view has, and then
    // wouldn't set the flag.
    needsLayout = true;
}

View::View(std::unique_ptr<UI::Window> window, const Rect& viewFrame)
    : identity(Util::VyxUUID::MakeRandom()),
      frame(viewFrame),
      bounds{0, 0, viewFrame.width, viewFrame.height},
      backingWindow(std::move(window)),
      node(YGNodeNewWithConfig(FlexLayout::GetConfig())),
      flex(*this) {
    if (backingWindow->GetFrame())
        backingWindow->SetParent(nullptr, nullptr);
    // This view holds the window in a unique_ptr; a parent window that deleted it too would free
    // it twice.
    backingWindow->ownedByParent = false;
    if (backingWindow->GetName().IsEmpty())
        backingWindow->SetName(identity.ToString());
    ConnectLayout();
    needsLayout = true;
}

View::~View() {
    // A child that somebody else still holds lives on, and its plain parent pointer would lead to
    // a view that is gone.
    for (const auto& child : children)
        child->parent = nullptr;
    // Nobody else has to know that the node goes, not even the nodes of children that live on.
    YGNodeSetDirtiedFunc(node, nullptr);
    RemoveChildNodes(node);
    if (YGNodeRef owner = YGNodeGetOwner(node))
        YGNodeRemoveChild(owner, node);
    YGNodeFree(node);
    backingWindow.reset(); // while the rest of the view is still there
}

// The frame runs the hook before it paints; a tree whose layout has changed asks it to.
void View::ConnectLayout() {
    backingWindow->customAction = [this] { LayoutIfNeeded(); };
    YGNodeSetContext(node, this);
    YGNodeSetDirtiedFunc(node, [](YGNodeRef changed) {
        // Yoga marks the owners of a dirty node too, up to the root, and calls this for each; only
        // the root asks for a pass.
        if (!YGNodeGetOwner(changed))
            FromNode(changed)->RequestLayoutPass();
    });
}

// Without something to paint there is no layout pass. The view itself may have no size yet, so a point of the
// frame is painted.
void View::RequestLayoutPass() const { backingWindow->Invalidate(UI::Rect::At(0, 0, 1, 1), true); }

View* View::FromNode(const YGNode* node) {
    return static_cast<View*>(YGNodeGetContext(const_cast<YGNode*>(node)));
}

// A node with a measure function can't have children.
bool View::LinksChildNodes() const {
    return flexEnabled && !dynamic_cast<const HasYogaIntrinsicSizeFn*>(this);
}

// Moves the child here from wherever it was. Without an index, or with one that is negative or
// past the end, it goes last.
void View::AddChild(const std::shared_ptr<View>& added, std::optional<int> index) {
    const auto child = added; // a listener may change the caller's
    if (IsAtOrBelow(this, child.get()))
        return;
    const int wanted = index.value_or(-1);
    const bool isPlaced = wanted >= 0 && static_cast<std::size_t>(wanted) <= children.size();

    if (auto* sized = dynamic_cast<HasYogaIntrinsicSizeFn*>(child.get())) {
        sized->node = child->node;
        YGNodeSetMeasureFunc(child->node, sized->measure);
    }
    if (const auto* based = dynamic_cast<const HasYogaBaselineFn*>(child.get()))
        YGNodeSetBaselineFunc(child->node, based->baseline);

    const auto newWindow = GetWindow().lock(), oldWindow = child->GetWindow().lock();
    if (newWindow != oldWindow)
        NotifyBelow(*child, newWindow);
    if (dynamic_cast<ViewHierarchyListener*>(child.get()))
        Notify(*child, &ViewHierarchyListener::ViewWillMoveToParent, weak_from_this().lock());
    // A child that stays with a listening parent is only detached. It then has no parent, so
    // RemoveFromParent returns at once and the child isn't told that it leaves the window.
    if (child->parent == this && dynamic_cast<ViewHierarchyListener*>(this)) {
        Notify(*this, &ViewHierarchyListener::ViewWillRemoveChild, child);
        child->Detach();
    }
    child->RemoveFromParent();
    if (child->parent || IsAtOrBelow(this, child.get())) // a listener has put one of them elsewhere
        return;

    // The list may have become shorter by the child itself. Moving the first of three to 3 gives
    // min(3, 2) = 2, the last place.
    const auto position =
        isPlaced ? std::min(static_cast<std::size_t>(wanted), children.size()) : children.size();
    child->parent = this;
    children.insert(children.begin() + static_cast<std::ptrdiff_t>(position), child);
    Fennick::AttachBackingWindow(*backingWindow, *child->backingWindow,
                                 isPlaced ? std::optional(position) : std::nullopt);
    // Yoga refuses a node that has an owner. With flex off or a measure function here, the child's
    // node stays the root of its own layout.
    if (LinksChildNodes() && !YGNodeGetOwner(child->node))
        YGNodeInsertChild(node, child->node,
                          std::min(static_cast<std::uint32_t>(position), YGNodeGetChildCount(node)));

    Notify(*this, &ViewHierarchyListener::ViewDidAddChild, child);
    Notify(*child, &ViewHierarchyListener::ViewDidMoveToParent);
    if (newWindow != oldWindow)
        NotifyMoved(*child);
    SetNeedsLayout();
    child->SetNeedsDisplay();
}

void View::AddChildBefore(const std::shared_ptr<View>& child, const std::shared_ptr<View>& sibling) {
    int index = 0;
    for (const auto& candidate : children) {
        // AddChild takes the child out before it applies the index, so the child isn't counted
        // here. With a, b and c, putting a before c gives index 1 and the order b, a, c.
        if (candidate == child)
            continue;
        if (candidate == sibling)
            return AddChild(child, index);
        ++index;
    }
    AddChild(child, 0);
}

// The holder of the mouse hears that its press is over before it leaves the frame.
void View::GiveBackMouse() {
    UI::Frame* uiFrame = backingWindow->GetFrame();
    const UI::Window* holder = uiFrame ? uiFrame->GetCaptureWindow() : nullptr;
    if (holder && (holder == backingWindow.get() || holder->IsDescendantOf(backingWindow.get())))
        uiFrame->SetCapture(nullptr);
}

void View::Detach() {
    if (!parent)
        return;
    // The parent's list may hold the last reference, which the erase below drops.
    const auto self = shared_from_this();
    GiveBackMouse();
    // Whoever loses the mouse may have removed this view already.
    if (!parent)
        return;
    View& oldParent = *std::exchange(parent, nullptr);
    std::erase(oldParent.children, self);
    if (YGNodeRef owner = YGNodeGetOwner(node))
        YGNodeRemoveChild(owner, node);
    backingWindow->SetParent(nullptr, nullptr);
    oldParent.SetNeedsLayout();
    // The frame is in the parent's coordinates and so names the area that the view uncovers.
    oldParent.SetNeedsDisplay(frame);
}

void View::RemoveFromParent() {
    if (!parent)
        return;
    const auto self = shared_from_this();
    // Noted now, because the way to the window leads through the parent that Detach takes away.
    const bool hadWindow = GetWindow().lock() != nullptr;
    if (hadWindow)
        NotifyBelow(*this, nullptr);
    Notify(*this, &ViewHierarchyListener::ViewWillMoveToParent, std::shared_ptr<View>());
    if (parent)
        Notify(*parent, &ViewHierarchyListener::ViewWillRemoveChild, self);
    Detach();
    Notify(*this, &ViewHierarchyListener::ViewDidMoveToParent);
    if (hadWindow)
        NotifyMoved(*this);
}

std::weak_ptr<Window> View::GetWindow() const {
    if (!ownWindow.expired() || !parent)
        return ownWindow;
    return parent->GetWindow();
}

void View::setWindow(const std::shared_ptr<Window>& newWindow) {
    if (ownWindow.lock() == newWindow)
        return;
    const auto self = shared_from_this();
    NotifyBelow(*this, newWindow);
    // Listeners told before this line still find the old window through GetWindow, those told
    // after it the new one.
    ownWindow = newWindow;
    NotifyMoved(*this);
}

void View::SetFrame(const Rect& newFrame) {
    SetFrame([&newFrame](Rect& edited) { edited = newFrame; });
}

void View::SetFrame(const std::function<void(Rect&)>& edit) {
    Rect newFrame = frame;
    edit(newFrame);
    newFrame = newFrame.Normalised();
    // The edit worked on a copy, so one NaN or infinite number drops the whole change and the old
    // frame stands.
    if (newFrame == frame || !IsFinite(newFrame))
        return;
    const Rect oldFrame = std::exchange(frame, newFrame);
    bounds.width = frame.width;
    bounds.height = frame.height;
    const UI::Rect area = Geometry::ToWindowRect(frame);
    backingWindow->SetWindowRect(area.left, area.top, area.GetWidth(), area.GetHeight());
    if (frame.GetSize() != oldFrame.GetSize())
        needsLayout = true;
    if (const auto holder = LockParent()) {
        holder->SetNeedsDisplay(oldFrame);
        holder->SetNeedsDisplay(frame);
    }
}

Point View::GetOriginInWindow() const {
    const auto holder = LockParent();
    // A view without a parent counts as the window's origin, whatever its frame says: below it,
    // frames at (10, 20) and (5, 5) add up to (15, 25).
    return holder ? holder->GetOriginInWindow() + frame.GetOrigin() : Point();
}

void View::SetNeedsDisplay(const std::optional<Rect>& area) {
    if (area)
        backingWindow->Invalidate(Geometry::ToWindowRect(*area));
    else
        backingWindow->Invalidate();
}

void View::SetNeedsLayout() {
    needsLayout = true;
    RequestLayoutPass();
}

void View::LayoutIfNeeded() {
    const auto self = weak_from_this().lock(); // a new frame may lead to its removal
    // Yoga calculates from the root and doesn't learn of a new frame size by itself. So a root
    // also starts a calculation when needsLayout is set, while a view whose node has an owner does
    // so only when that node is dirty.
    if (flexEnabled && (YGNodeIsDirty(node) || (needsLayout && !YGNodeGetOwner(node)))) {
        YGNodeRef rootNode = node;
        while (YGNodeRef owner = YGNodeGetOwner(rootNode))
            rootNode = owner;
        View* const root = FromNode(rootNode);
        FlexLayout::Calculate(rootNode, root->bounds.GetSize());
        if (root != this) {
            // Everything before this view takes its place first, this view's own frame included.
            const auto held = root->shared_from_this();
            VisitHierarchy(*held, [this](View& view) {
                if (&view == this)
                    return VisitHierarchyControl::Stop;
                view.LayoutIfNeeded();
                return VisitHierarchyControl::Continue;
            });
        }
    }
    // The flag is cleared before the layout, so that a request made during it isn't lost. Even
    // without the flag, a calculation begun by another view may have left new places for the
    // children.
    if (std::exchange(needsLayout, false) ||
        std::ranges::any_of(children, [this](const auto& child) { return HasNewPlace(child->node, node); }))
        layoutChildren();
}

void View::layoutChildren() {
    if (!flexEnabled)
        return;
    // A root has no parent that would take its place and clear the mark.
    if (!YGNodeGetOwner(node))
        YGNodeSetHasNewLayout(node, false);
    for (const auto& child : GetChildren()) {
        if (!HasNewPlace(child->node, node))
            continue;
        // Cleared before SetFrame, so that a place calculated while that runs keeps its mark.
        YGNodeSetHasNewLayout(child->node, false);
        child->SetFrame(GetLayoutFrame(child->node));
    }
}

void View::SetFlexEnabled(bool enabled) {
    if (flexEnabled == enabled)
        return;
    // Where this is a property, setting it comes back here.
    if (auto* container = dynamic_cast<LayoutContainer*>(this); container && flexPropertyDepth == 0) {
        SetProperty<LayoutContainerProperties::FlexEnabled>(*container, enabled);
        return;
    }
    // LinksChildNodes reads this flag, so it has to change before the nodes are linked.
    flexEnabled = enabled;
    if (!enabled)
        RemoveChildNodes(node);
    else if (LinksChildNodes())
        for (const auto& child : children)
            YGNodeInsertChild(node, child->node, YGNodeGetChildCount(node));
}

// The focus may move on while the ancestors are told.
void View::OnFocusGained() {
    const auto self = weak_from_this().lock();
    for (auto ancestor = LockParent(); ancestor; ancestor = ancestor->LockParent()) {
        // Checked again for each ancestor: once a listener has moved the focus, those farther up
        // aren't told of a gain that is over.
        const UI::Frame* uiFrame = backingWindow->GetFrame();
        if (!uiFrame || uiFrame->GetFocusWindow() != backingWindow.get())
            return;
        if (auto* listener = dynamic_cast<FocusListener*>(ancestor.get()))
            listener->DescendantFocusGained(*this);
    }
}

void View::OnFocusLost() {
    const auto self = weak_from_this().lock();
    // Unlike a gain, a loss is told all the way up, wherever the focus is by then.
    for (auto ancestor = LockParent(); ancestor; ancestor = ancestor->LockParent())
        if (auto* listener = dynamic_cast<FocusListener*>(ancestor.get()))
            listener->DescendantFocusLost(*this);
}

} // namespace Kelvane
