#include "VyxBase/Property/TextForms.h"

namespace Util {

namespace {

template <typename T, typename Source>
checked_value<T> ToChecked(const std::optional<Source>& value) {
    return value ? checked_value<T>(static_cast<T>(*value)) : checked_value<T>();
}

} // namespace

String serializeInt(int value) { return String::FromInt(value); }

checked_value<int> deserializeInt(const String& text) {
    return text.IsEmpty() ? checked_value<int>(0) : ToChecked<int>(text.ToInt());
}

String serializeUnsigned(unsigned value) { return String::FromUnsigned(value); }

checked_value<unsigned> deserializeUnsigned(const String& text) {
    return ToChecked<unsigned>(text.ToUnsigned());
}

String serializeFloat(float value) {
    return String::FromDouble(value + 0.0); // no "-0.000000" for -0
}

checked_value<float> deserializeFloat(const String& text) { return ToChecked<float>(text.ToDouble()); }

String serializeBool(bool value) { return value ? "true" : "false"; }

checked_value<bool> deserializeBool(const String& text) {
    const String lower = text.ToLower();
    return lower == "true" || lower == "false" ? checked_value<bool>(lower == "true") : checked_value<bool>();
}

String serializeString(const String& value) { return value; }

checked_value<String> deserializeString(const String& text) { return text; }

} // namespace Util
