/*
 * Marks the yoga node, once there is one, and the parent view as needing a new layout.
 */
#include "Kelvane/IntrinsicSize.h"

namespace Kelvane {

void HasYogaIntrinsicSizeFn::MarkLayoutDirty() {
    if (node)
        YGNodeMarkDirty(node);
    // The mix-in doesn't derive from View, so the cast goes across to another base of the same
    // object.
    const auto* view = dynamic_cast<const View*>(this);
    if (const auto parent = view ? view->LockParent() : nullptr)
        parent->SetNeedsLayout();
}

} // namespace Kelvane
