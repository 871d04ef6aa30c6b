/*
 * Registers the handle and track property types when static objects are initialised.
 */
#include "Product/Views/Slider/SliderLook.h"

namespace Kelvane {

namespace {

const RegisterPropertyTypes<HandlePropertyType, TrackPropertyType> registration;

} // namespace

} // namespace Kelvane
