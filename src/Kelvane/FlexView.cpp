#include "Kelvane/FlexView.h"

namespace Kelvane {

// Not in the header: what adds the properties is dear to compile.
FlexItemView::FlexItemView(const Rect& viewFrame)
    : View(viewFrame), HasFlexItemProperties<FlexItemView>(*this) {}

FlexView::FlexView(const Rect& viewFrame)
    : FlexItemView(viewFrame), HasFlexContainerProperties<FlexView>(*this) {}

} // namespace Kelvane
