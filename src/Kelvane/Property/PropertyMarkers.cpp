/*
 * Asks a view for a redraw or a new layout after a property change; a view without a parent skips
 * the parent's step.
 */
#include "Kelvane/Property/PropertyMarkers.h"

#include "Kelvane/View.h"

namespace Kelvane {

void DisplayProperty::Changed(View& view) { view.SetNeedsDisplay(); }

void LayoutProperty::Changed(View& view) {
    view.SetNeedsLayout();
    view.SetNeedsDisplay();
    if (View* const parent = view.GetParent())
        parent->SetNeedsLayout();
}

} // namespace Kelvane
