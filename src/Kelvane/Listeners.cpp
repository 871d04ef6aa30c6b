/*
 * Accepts a press when the listener is also a view whose bounds contain the point.
 */
#include "Kelvane/Listeners.h"

#include "Kelvane/View.h"

namespace Kelvane {

bool MouseListener::HitTest(const Point& point) {
    const auto* view = dynamic_cast<const View*>(this);
    return view && view->GetBounds().Contains(point);
}

} // namespace Kelvane
