// The properties through which a view says how flexbox lays out its children.
#pragma once

#include "Kelvane/FlexItemProperties.h"

namespace Kelvane {

namespace FlexContainerProperties {

using F = Kelvane::Flex;

// The defaults are those of a new layout node.
template <typename P, typename E, PropertyText name, auto set, E initial>
struct Choice : FlexItemProperties::Plain<P, EnumPropertyType<E>, name, set> {
    static Parsed<E> Default() { return {initial, {}}; }
};

struct FlexDirection : Choice<FlexDirection, Kelvane::FlexDirection, "flex-direction", &F::SetFlexDirection,
                              Kelvane::FlexDirection::Row> {};

struct FlexWrap
    : Choice<FlexWrap, Kelvane::FlexWrap, "flex-wrap", &F::SetFlexWrap, Kelvane::FlexWrap::Nowrap> {};

struct JustifyContent : Choice<JustifyContent, Kelvane::JustifyContent, "justify-content",
                               &F::SetJustifyContent, Kelvane::JustifyContent::FlexStart> {};

struct AlignItems
    : Choice<AlignItems, FlexAlignment, "align-items", &F::SetAlignItems, FlexAlignment::Stretch> {};

struct AlignContent
    : Choice<AlignContent, FlexAlignment, "align-content", &F::SetAlignContent, FlexAlignment::Stretch> {};

struct Overflow
    : Choice<Overflow, Kelvane::Overflow, "overflow", &F::SetOverflow, Kelvane::Overflow::Visible> {};

using All = PropertyList<FlexDirection, FlexWrap, JustifyContent, AlignItems, AlignContent, Overflow>;

} // namespace FlexContainerProperties

namespace Private {

// Marks the views that have these properties.
class FlexContainer {
public:
    virtual ~FlexContainer() = default;
};

} // namespace Private

template <typename T>
class HasFlexContainerProperties : public HasProperties<T, FlexContainerProperties::All>,
                                   public Private::FlexContainer {
protected:
    using HasProperties<T, FlexContainerProperties::All>::HasProperties;
};

} // namespace Kelvane
