/*
 * Draws a box from the pane's four properties and hands wheel events on to an ancestor. The mouse
 * calls keep their empty defaults, so a press on the pane ends there.
 */
#include "Kelvane/Pane.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/DrawContext.h"

namespace Kelvane {

Pane::Pane(const Rect& viewFrame)
    : LayoutContainer(viewFrame), HasProperties<Pane, PaneProperties::All>(*this) {
    GetBackingWindow().suppressToolTip = true;
}

void Pane::Draw(DrawContext& context, const Rect&) {
    context.DrawBox(GetBounds(), GetProperty<PaneProperties::CornerRadius>(*this),
                    GetProperty<PaneProperties::BackgroundColor>(*this),
                    GetProperty<PaneProperties::BorderColor>(*this),
                    GetProperty<PaneProperties::BorderWidth>(*this));
}

void Pane::ScrollWheel(const Event& event) {
    // Start at the parent: the pane is a ScrollListener itself and would otherwise find itself and
    // recurse without end. Without a listening ancestor the event is dropped.
    for (auto view = LockParent(); view; view = view->LockParent())
        if (auto* listener = dynamic_cast<ScrollListener*>(view.get()))
            return listener->ScrollWheel(event);
}

void Pane::SetCornerRadius(const Float4Dim& radius) {
    SetProperty<PaneProperties::CornerRadius>(*this, radius);
}

} // namespace Kelvane
