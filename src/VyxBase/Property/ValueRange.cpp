#include "VyxBase/Property/ValueRange.h"

#include "VyxBase/Property/TextForms.h"

#include <vector>

namespace Util {

namespace {

template <typename T>
checked_value<value_range<T>> ReadRange(const String& text, checked_value<T> (*readBound)(const String&)) {
    std::vector<String> fields;
    text.Split(',', fields);
    if (fields.size() != 2)
        return {};
    const auto a = readBound(fields[0]), b = readBound(fields[1]);
    if (!a || !b)
        return {};
    // Written so that the second bound comes first if one is NaN.
    return value_range<T>{*a < *b ? *a : *b, *b > *a ? *b : *a};
}

} // namespace

String serializeFloatRange(const value_range<float>& range) {
    // A decimal comma couldn't be read back.
    const auto write = [](float bound) { return serializeFloat(bound).Replace(',', '.'); };
    return write(range.minimum) + ", " + write(range.maximum);
}

checked_value<value_range<float>> deserializeFloatRange(const String& text) {
    return ReadRange<float>(text, deserializeFloat);
}

String serializeUnsignedRange(const value_range<unsigned>& range) {
    return serializeUnsigned(range.minimum) + ", " + serializeUnsigned(range.maximum);
}

checked_value<value_range<unsigned>> deserializeUnsignedRange(const String& text) {
    return ReadRange<unsigned>(text, deserializeUnsigned);
}

} // namespace Util
