// The text forms of value ranges: both bounds with a comma between.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

namespace Util {

// Written with "." in every locale. Readers put the smaller bound first.
String serializeFloatRange(const value_range<float>& range);
checked_value<value_range<float>> deserializeFloatRange(const String& text);

String serializeUnsignedRange(const value_range<unsigned>& range);
checked_value<value_range<unsigned>> deserializeUnsignedRange(const String& text);

} // namespace Util
