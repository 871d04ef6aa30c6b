/*
 * Finds the View that a focus, disabling or tool tip mixin belongs to by casting across the
 * object, and acts on that view or its backing window. An object that isn't a View gets an empty
 * rectangle, false or no change at all. A tool tip passes through the property where there is one;
 * the property's handler calls SetToolTip again, which then goes straight to the window.
 */
#include "Kelvane/UIControl.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/UIControlProperties.h"
#include "Kelvane/View.h"

namespace Kelvane {

namespace {

constexpr std::uint8_t disabledAlpha = 135;

template <typename Capability>
View* GetView(Capability* capability) {
    return dynamic_cast<View*>(capability);
}

} // namespace

Rect CanFocus::GetFocusRect() const {
    const View* view = GetView(const_cast<CanFocus*>(this));
    return view ? view->GetBounds().Moved(view->GetOriginInWindow()) : Rect();
}

void CanDisable::SetEnabled(bool enabled) {
    View* const view = GetView(this);
    if (!view)
        return;
    UI::Window& window = view->GetBackingWindow();
    window.SetEnabled(enabled);
    window.SetGroupAlpha(enabled ? 255 : disabledAlpha);
}

bool CanDisable::IsEnabled() const {
    const View* view = GetView(const_cast<CanDisable*>(this));
    return view && view->GetBackingWindow().IsEnabled();
}

Rect HasToolTip::GetToolTipFrame() const {
    const View* view = GetView(const_cast<HasToolTip*>(this));
    return view ? view->GetBounds() : Rect();
}

bool HasToolTip::HasToolTipAt(const Point& point) {
    auto* const listener = dynamic_cast<MouseListener*>(this);
    // A view that takes no mouse events has no hit test to ask, so each point counts.
    return !listener || listener->HitTest(point);
}

void HasToolTip::SetToolTip(const std::string& text) {
    View* const view = GetView(this);
    if (!view)
        return;
    // The depth is above 0 while the property forwards its value; without that test the two would
    // call each other without end.
    if (toolTipUpdateDepth == 0 && dynamic_cast<HasToolTipPropertiesBase*>(this))
        SetProperty<UIControlProperties::ToolTip>(dynamic_cast<HasPropertiesBase&>(*this), text);
    view->GetBackingWindow().SetToolTip(String(text));
}

std::string UIControl::GetBoundParameterName() const {
    const View* view = GetView(const_cast<UIControl*>(this));
    return view ? std::string(view->GetBackingWindow().GetToolTip().GetBytes()) : std::string();
}

Platform::AccessibleControl UIControl::Describe() {
    return {.name = accessibleName.empty() ? GetBoundParameterName() : accessibleName};
}

} // namespace Kelvane
