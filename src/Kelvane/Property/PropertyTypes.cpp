// Registers the types that belong to no single widget, with their optional forms.
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FlexTypes.h"
#include "Kelvane/Property/GeometryTypes.h"
#include "Kelvane/Property/IntervalTypes.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"

namespace Kelvane {

namespace {

// Registers each type twice, as itself and wrapped in OptionalProperty: the key "Int" is joined by
// "Optional: Int".
template <typename... Types>
struct RegisterWithOptionalForm {
    RegisterPropertyTypes<Types...> plain;
    RegisterPropertyTypes<OptionalProperty<Types>...> optional;
};

// Defining this object is what does the registering, through the constructors of its two members.
// A type added to this list needs no further call.
const RegisterWithOptionalForm<
    IntPropertyType, FloatPropertyType, Float4DimPropertyType, BoolPropertyType, StringPropertyType,
    PointPropertyType, SizePropertyType, RectPropertyType, ColorPropertyType, FloatIntervalPropertyType,
    DirectionalFloatIntervalPropertyType, FlexFloatPropertyType, FlexEdgeValuesPropertyType>
    registration;

} // namespace

} // namespace Kelvane
