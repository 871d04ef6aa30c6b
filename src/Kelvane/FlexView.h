// Views with the properties of flexbox layout: base of most widgets, and of those that lay out children.
#pragma once

#include "Kelvane/FlexContainerProperties.h"
#include "Kelvane/View.h"

namespace Kelvane {

class FlexItemView : public View, public HasPropertiesBase, public HasFlexItemProperties<FlexItemView> {
public:
    explicit FlexItemView(const Rect& viewFrame = {});
};

class FlexView : public FlexItemView, public HasFlexContainerProperties<FlexView> {
public:
    explicit FlexView(const Rect& viewFrame = {});
};

} // namespace Kelvane
