/*
 * Switches flexbox on or off for a view when the property changes.
 */
#include "Kelvane/LayoutContainer.h"

namespace Kelvane {

void LayoutContainerProperties::FlexEnabled::Changed(View& view, bool enabled) {
    // The lambda ignores its Flex argument because the switch belongs to the view.
    ChangeFlex(view, [&view, enabled](Flex&) { view.SetFlexEnabled(enabled); });
}

LayoutContainer::LayoutContainer(const Rect& viewFrame)
    : FlexView(viewFrame),
      HasProperties<LayoutContainer, PropertyList<LayoutContainerProperties::FlexEnabled>>(*this) {}

} // namespace Kelvane
