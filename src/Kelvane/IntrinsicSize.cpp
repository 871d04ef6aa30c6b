#include "Kelvane/IntrinsicSize.h"

namespace Kelvane {

void HasYogaIntrinsicSizeFn::MarkLayoutDirty() {
    if (node)
        YGNodeMarkDirty(node);
    const auto* view = dynamic_cast<const View*>(this);
    const auto parent = view && view->parent ? view->parent->weak_from_this().lock() : nullptr;
    if (parent)
        parent->SetNeedsLayout();
}

} // namespace Kelvane
