/*
 * The search first goes down into the start window, then climbs through its ancestors, looking at
 * the siblings that follow on each level, and finally begins again at the root. Going backward
 * uses the same walk with the children's order turned round. CanFocus gets its two neighbours from
 * here.
 */
#include "Canvas/UI/FocusNavigation.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"
#include "Fennick/DesignInterface.h"

#include <algorithm>

namespace UI {
namespace {

Fennick::CanFocus* AsFocusTarget(Window* window) {
    auto* target = dynamic_cast<Fennick::CanFocus*>(window);
    return target && target->AcceptsFocus() ? target : nullptr;
}

// The first target among the children and what is below them, in the order in which Tab goes through them.
Fennick::CanFocus* FindAmongChildren(FocusDirection direction, const Window& parent,
                                     const Window* after = nullptr) {
    std::vector<Window*> children = parent.GetChildren();
    const auto isDialog = [](const Window* child) {
        return child->keepsTabInside && child->IsVisible() && child->IsEnabled();
    };
    // An open dialog hides its siblings from the search, and the after argument is ignored. When
    // the climb from inside a dialog reaches the dialog's parent, it therefore enters the same
    // dialog again from its beginning, which keeps Tab inside.
    if (const auto dialog = std::ranges::find_if(children, isDialog); dialog != children.end())
        return FindAmongChildren(direction, **dialog);
    // Reversed exactly when one of the two conditions holds; going backward through a parent with
    // reversed order uses the list as it stands.
    if ((direction == FocusDirection::Previous) != parent.HasReversedChildOrder())
        std::ranges::reverse(children);
    auto child = children.begin();
    // The window given must be one of the parent's children, or this would step past the end.
    if (after)
        child = std::next(std::ranges::find(children, after));
    for (; child != children.end(); ++child) {
        if (!(*child)->IsVisible() || !(*child)->IsEnabled())
            continue;
        // A window comes before its descendants in both directions.
        if (auto* target = AsFocusTarget(*child))
            return target;
        if (auto* target = FindAmongChildren(direction, **child))
            return target;
    }
    return nullptr;
}

} // namespace

Fennick::CanFocus* FindNextFocusWindow(FocusDirection direction, Window* start) {
    if (!start || (direction != FocusDirection::Next && direction != FocusDirection::Previous))
        return nullptr;
    // A window that steers the focus within itself is left at once, without a search of its
    // children.
    auto* steering = dynamic_cast<Fennick::CanFocus*>(start);
    if (!steering || !steering->HandlesInnerFocus())
        if (auto* target = FindAmongChildren(direction, *start))
            return target;
    // A start window without a parent gets no wrap round: the search ends with its own
    // descendants.
    if (!start->GetParent())
        return nullptr;
    for (const Window* window = start; window->GetParent(); window = window->GetParent())
        if (auto* target = FindAmongChildren(direction, *window->GetParent(), window))
            return target;

    Window* root = start->GetFrame() ? start->GetFrame()->GetRootWindow() : nullptr;
    if (!root)
        return nullptr;
    // The wrap can arrive at the start window again, when it is the only target.
    auto* target = AsFocusTarget(root);
    return target ? target : FindAmongChildren(direction, *root);
}

Fennick::DesignInterface* FindChildByName(Fennick::DesignInterface* parent, const String& name) {
    for (auto* child : parent->GetChildren())
        if (child->GetName() == name)
            return child;
    return nullptr;
}

} // namespace UI

namespace Fennick {

CanFocus* CanFocus::GetPreviousFocus() {
    // An object that isn't a window becomes null in the cast, and the result is then null too.
    return UI::FindNextFocusWindow(UI::FocusDirection::Previous, dynamic_cast<UI::Window*>(this));
}

CanFocus* CanFocus::GetNextFocus() {
    return UI::FindNextFocusWindow(UI::FocusDirection::Next, dynamic_cast<UI::Window*>(this));
}

} // namespace Fennick
