/*
 * Makes the enumerations of the widgets and of flexbox layout known as property types, through two
 * constants that exist only for what their construction does.
 */
#include "Kelvane/Property/EnumTypes.h"

#include "Kelvane/Property/FlexTypes.h"

namespace Kelvane {

namespace {

template <typename... E>
using RegisterEnumerations = RegisterPropertyTypes<EnumPropertyType<E>...>;

template <typename... E>
using RegisterOptionalEnumerations = RegisterPropertyTypes<OptionalProperty<EnumPropertyType<E>>...>;

// EnumPropertyType takes its key and names from Enumerators, so an enumeration needs that
// specialisation before it can stand here. Those of flexbox get theirs in FlexTypes.h.
const RegisterEnumerations<ButtonTextPosition, ButtonInteractionTime, TextTruncationMode, Orientation,
                           LabelAndReadoutDisplayMode, ModalViewAlignedEdge, ModalViewAlignment,
                           CurveViewGradientMode, CurveViewFillDirection, RulerViewBackgroundMode,
                           RulerViewOrientation, RulerViewUnitMode, RulerViewAxisUnitPlacement,
                           JustifyContent, FlexAlignment, FlexPosition, Overflow, FlexWrap, FlexDirection>
    plain;

// These are registered in both forms, plain and optional.
const RegisterOptionalEnumerations<TextTruncationMode, ButtonTextPosition, ButtonInteractionTime,
                                   JustifyContent, RulerViewBackgroundMode, RulerViewOrientation,
                                   RulerViewUnitMode, RulerViewAxisUnitPlacement>
    optional;

} // namespace

} // namespace Kelvane
