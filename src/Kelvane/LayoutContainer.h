// Groups views, which flexbox lays out unless that is switched off.
#pragma once

#include "Kelvane/FlexView.h"
#include "Kelvane/Property/TextTypes.h"

namespace Kelvane {

namespace LayoutContainerProperties {

struct FlexEnabled : PropertyDefinition<FlexEnabled, BoolPropertyType, "FlexEnabled"> {
    static Parsed<bool> Default() { return {true, {}}; }

    static void Changed(View& view, bool enabled);
};

} // namespace LayoutContainerProperties

class LayoutContainer
    : public FlexView,
      public HasProperties<LayoutContainer, PropertyList<LayoutContainerProperties::FlexEnabled>> {
public:
    explicit LayoutContainer(const Rect& viewFrame = {});
};

} // namespace Kelvane
