/*
 * Registers the property types for one palette and for several.
 */
#include "Kelvane/Audio/EQCurveColorPalette.h"

namespace Kelvane {

namespace {

const RegisterPropertyTypes<EQCurveColorPalettePropertyType, EQCurveColorPalettesPropertyType> registration;

} // namespace

} // namespace Kelvane
