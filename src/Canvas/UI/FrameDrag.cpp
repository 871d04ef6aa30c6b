// Leads drags over the frame to the windows that accept what is dragged.
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/DragInfo.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Window.h"

#include <algorithm>

namespace UI {

// Gathers the drag types that windows accept, hands their union to the host window, and leads a
// running drag to the window under it. Enter sets dropTarget, update moves it as the drag passes
// from window to window, and leave and drop clear it. The search for a target compares the drag's
// types with what each window accepts, so a window without a common type is passed over.
void Frame::UpdateWindowDragTypes(Window* window) {
    const auto known = dragTypes.find(window);
    if (known == dragTypes.end() && window->acceptedDragTypes.empty())
        return;
    if (window->acceptedDragTypes.empty())
        dragTypes.erase(known);
    else
        dragTypes.insert_or_assign(window, window->acceptedDragTypes);
    HandOverDragTypes();
}

void Frame::HandOverDragTypes() {
    if (destroying || !hostWindow)
        return;
    // The set merges duplicates: a type that two windows accept is handed over once, and stays as
    // long as one of them still has it.
    std::set<String> allTypes;
    for (const auto& [window, types] : dragTypes)
        allTypes.insert(types.begin(), types.end());
    hostWindow->SetDragTypes(allTypes);
}

Window* Frame::FindDropTarget(Window* window, const std::set<String>& types, Point point) {
    // A window that fails here takes its whole subtree out of the search, even a child that
    // reaches beyond its parent's rectangle.
    if (!window || !window->visible || !window->enabled || !window->GetFrameRect().Contains(point))
        return nullptr;
    // Children come before their parent, the last one first. A child that accepts nothing lets the
    // search go on to its siblings and then to the parent.
    for (auto child = window->children.rbegin(); child != window->children.rend(); ++child)
        if (Window* target = FindDropTarget(*child, types, point))
            return target;
    const bool accepts = std::ranges::any_of(window->acceptedDragTypes,
                                             [&types](const String& type) { return types.contains(type); });
    return accepts ? window : nullptr;
}

Window* Frame::FindDropTarget(const Native::DragInfo& drag, Point point) const {
    for (auto window = topLevelWindows.rbegin(); window != topLevelWindows.rend(); ++window)
        if (Window* target = FindDropTarget(*window, drag.GetTypes(), point))
            return target;
    return nullptr;
}

bool Frame::deliverDragEnter(Point point, Native::DragInfo& drag, unsigned& operation) {
    Window* target = FindDropTarget(drag, point);
    if (!target)
        return false;
    dropTarget = target;
    operation = target->OnDragEnter(point, drag);
    return true;
}

bool Frame::deliverDragUpdate(Point point, Native::DragInfo& drag, unsigned& operation) {
    const auto lifetime = GetToken();
    Window* target = FindDropTarget(drag, point);
    if (target != dropTarget) {
        // Either window may delete the other, which then isn't the drag's target any more.
        Window* former = std::exchange(dropTarget, target);
        if (former)
            former->OnDragLeave();
        if (!lifetime.expired() && target && dropTarget == target)
            target->OnDragEnter(point, drag);
    }
    if (lifetime.expired() || !target || dropTarget != target)
        return false;
    operation = target->OnDragOver(point, drag);
    return true;
}

bool Frame::deliverDragLeave() {
    // Cleared before the call, so a handler that gets back here finds no target and OnDragLeave
    // isn't sent twice.
    Window* target = std::exchange(dropTarget, nullptr);
    if (target)
        target->OnDragLeave();
    return target != nullptr;
}

bool Frame::deliverDrop(Point point, Native::DragInfo& drag) {
    // The drop goes to the window that last took the drag, without a new search at the point.
    Window* target = std::exchange(dropTarget, nullptr);
    return target && target->OnDrop(point, drag);
}

} // namespace UI
