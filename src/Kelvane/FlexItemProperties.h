// The properties through which a view tells its parent's flexbox layout how to place it.
#pragma once

#include "Kelvane/Flex.h"
#include "Kelvane/Property/FlexTypes.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/NumberTypes.h"

namespace Kelvane {

// Ties named, typed properties to the layout settings of a view. Each property struct picks a
// template by the kind of its value and gives it a text name plus either an edge or member
// functions of Kelvane::Flex. When a value changes, the template's Changed hook turns it into
// calls on the Flex that ChangeFlex supplies. That one writes to the layout node and not to the
// properties, so a hook doesn't set its own property again. HasFlexItemProperties adds the whole
// list to a view class.
class View;

namespace FlexItemProperties {

// How a changed value reaches the layout node: as points, as percent, or as "auto". Without a function for
// "auto" that means 0 points.
template <typename P, PropertyText name, auto points, auto percent, auto automatic = nullptr>
struct Length : PropertyDefinition<P, FlexFloatPropertyType, name> {
    // An Undefined unit takes the same way as points, so its number must be 1e9 or more to clear
    // the setting. The test for a null function is made at compile time, because a call through it
    // wouldn't compile. The lambda refers to the value, so it mustn't outlive this call.
    static void Changed(View& view, const FlexFloat& value) {
        ChangeFlex(view, [&value](Kelvane::Flex& flex) {
            if (value.unit == FlexUnit::Percent)
                (flex.*percent)(value.value);
            else if (value.unit != FlexUnit::Auto)
                (flex.*points)(value.value);
            else if constexpr (std::is_null_pointer_v<decltype(automatic)>)
                (flex.*points)(0);
            else
                (flex.*automatic)();
        });
    }
};

// The position setters of Flex take the edge as an argument, so it is a template parameter here.
// They have no form for "auto", which becomes 0 points.
template <typename P, PropertyText name, FlexEdge edge>
struct Position : PropertyDefinition<P, FlexFloatPropertyType, name> {
    static void Changed(View& view, const FlexFloat& value) {
        ChangeFlex(view, [&value](Kelvane::Flex& flex) {
            if (value.unit == FlexUnit::Percent)
                flex.SetPositionPercent(edge, value.value);
            else
                flex.SetPosition(edge, value.unit == FlexUnit::Auto ? 0 : value.value);
        });
    }
};

// All nine edges are written, which clears those that the value leaves out.
template <typename P, PropertyText name, auto points, auto percent, auto automatic = nullptr>
struct Edges : PropertyDefinition<P, FlexEdgeValuesPropertyType, name> {
    // The index is the edge: a margin with only entry 0 set, to 4 points, writes 4 to Left and
    // UndefinedLength to the other eight.
    static void Changed(View& view, const FlexEdgeValues& values) {
        ChangeFlex(view, [&values](Kelvane::Flex& flex) {
            for (std::size_t i = 0; i < values.size(); ++i) {
                const auto edge = static_cast<FlexEdge>(i);
                if (!FlexEdgeValuesPropertyType::IsSet(values[i]))
                    (flex.*points)(edge, UndefinedLength);
                else if (values[i].unit == FlexUnit::Percent)
                    (flex.*percent)(edge, values[i].value);
                else if (values[i].unit != FlexUnit::Auto)
                    (flex.*points)(edge, values[i].value);
                else if constexpr (std::is_null_pointer_v<decltype(automatic)>)
                    (flex.*points)(edge, 0);
                else
                    (flex.*automatic)(edge);
            }
        });
    }
};

// An empty value becomes UndefinedLength, which clears the setting, while 0 stays a real 0.
template <typename P, PropertyText name, auto set>
struct OptionalNumber : PropertyDefinition<P, OptionalProperty<FloatPropertyType>, name> {
    static void Changed(View& view, const std::optional<float>& value) {
        ChangeFlex(view, [&value](Kelvane::Flex& flex) { (flex.*set)(value.value_or(UndefinedLength)); });
    }
};

template <typename P, typename Type, PropertyText name, auto set>
struct Plain : PropertyDefinition<P, Type, name> {
    static void Changed(View& view, const typename Type::Value& value) {
        ChangeFlex(view, [&value](Kelvane::Flex& flex) { (flex.*set)(value); });
    }
};

using F = Kelvane::Flex;

// Hides the enum of the same name within this namespace, so the enum is written with Kelvane in
// front.
struct FlexPosition
    : Plain<FlexPosition, EnumPropertyType<Kelvane::FlexPosition>, "flex-position", &F::SetFlexPosition> {};

struct Top : Position<Top, "p-top", FlexEdge::Top> {};

struct Left : Position<Left, "p-left", FlexEdge::Left> {};

struct Right : Position<Right, "p-right", FlexEdge::Right> {};

struct Bottom : Position<Bottom, "p-bottom", FlexEdge::Bottom> {};

struct Margin : Edges<Margin, "margin", &F::SetMargin, &F::SetMarginPercent, &F::SetMarginAuto> {};

struct Padding : Edges<Padding, "padding", &F::SetPadding, &F::SetPaddingPercent> {};

// Flex takes the basis in points only, so this is a number and not a Length.
struct FlexBasis : OptionalNumber<FlexBasis, "flex-basis", &F::SetFlexBasis> {};

struct FlexGrow : Plain<FlexGrow, FloatPropertyType, "flex-grow", &F::SetFlexGrow> {};

struct FlexShrink : Plain<FlexShrink, FloatPropertyType, "flex-shrink", &F::SetFlexShrink> {
    // Agrees with a new layout node under the web defaults that FlexLayout::GetConfig turns on.
    static Parsed<float> Default() { return {1, {}}; }
};

struct Flex : OptionalNumber<Flex, "flex", &F::SetFlex> {};

// FlexAlignment::Auto leaves the choice to the parent's align-items.
struct AlignSelf : Plain<AlignSelf, EnumPropertyType<FlexAlignment>, "align-self", &F::SetAlignSelf> {};

struct Width : Length<Width, "width", &F::SetWidth, &F::SetWidthPercent, &F::SetWidthAuto> {};

struct Height : Length<Height, "height", &F::SetHeight, &F::SetHeightPercent, &F::SetHeightAuto> {};

struct MinWidth : Length<MinWidth, "min-width", &F::SetMinWidth, &F::SetMinWidthPercent> {};

struct MinHeight : Length<MinHeight, "min-height", &F::SetMinHeight, &F::SetMinHeightPercent> {};

struct MaxWidth : Length<MaxWidth, "max-width", &F::SetMaxWidth, &F::SetMaxWidthPercent> {};

struct MaxHeight : Length<MaxHeight, "max-height", &F::SetMaxHeight, &F::SetMaxHeightPercent> {};

struct AspectRatio : OptionalNumber<AspectRatio, "aspect-ratio", &F::SetAspectRatio> {};

using All =
    PropertyList<FlexPosition, Top, Left, Right, Bottom, Margin, Padding, FlexBasis, FlexGrow, FlexShrink,
                 Flex, AlignSelf, Width, Height, MinWidth, MinHeight, MaxWidth, MaxHeight, AspectRatio>;

} // namespace FlexItemProperties

namespace Private {

// Marks the views that have these properties.
class FlexItem {
public:
    // Makes the class polymorphic, so that a dynamic_cast can lead from the marker back to the
    // view.
    virtual ~FlexItem() = default;
};

} // namespace Private

// T is the view class itself, which passes *this to the constructor. FlexItemView lists View as an
// earlier base, so that part is already constructed by then.
template <typename T>
class HasFlexItemProperties : public HasProperties<T, FlexItemProperties::All>, public Private::FlexItem {
protected:
    using HasProperties<T, FlexItemProperties::All>::HasProperties;
};

} // namespace Kelvane
