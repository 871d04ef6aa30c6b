#include "Kelvane/FlexView.h"

namespace Kelvane {

// Not in the header: adding the properties is slow to compile.
FlexItemView::FlexItemView(const Rect& viewFrame)
    : View(viewFrame), HasFlexItemProperties<FlexItemView>(*this) {}

FlexView::FlexView(const Rect& viewFrame)
    : FlexItemView(viewFrame), HasFlexContainerProperties<FlexView>(*this) {}

} // namespace Kelvane
