// The text forms of the basic property types: numbers, booleans and strings.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

namespace Util {

// A reader gives an unset value for a text that it rejects.
String serializeInt(int value);
checked_value<int> deserializeInt(const String& text); // the empty text is 0

String serializeUnsigned(unsigned value);
checked_value<unsigned> deserializeUnsigned(const String& text);

// Six decimals and the decimal mark of the user's locale. Reads "." and ",", also "nan" and "inf".
String serializeFloat(float value);
checked_value<float> deserializeFloat(const String& text);

// "true" or "false", read in any case.
String serializeBool(bool value);
checked_value<bool> deserializeBool(const String& text);

String serializeString(const String& value);
checked_value<String> deserializeString(const String& text);

} // namespace Util
