// Colours as text: "RRGGBB", followed by ".AA" if they aren't opaque.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

namespace Util {

// Colours are 0xAARRGGBB.
String ColorToHexString(unsigned color, bool withPrefix); // the prefix is "#"
// With or without the prefix, in any case.
checked_value<unsigned> ColorFromHexString(const String& text);

// The property type "Color".
String serializeColor(const unsigned& color);
checked_value<unsigned> deserializeColor(const String& text);

} // namespace Util
