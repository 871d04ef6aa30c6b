// The rules by which JSON values convert.
#include "VyxBase/Util/JSONValue.h"

#include "VyxBase/Util/JSONWriter.h"

#include <limits>
#include <stdexcept>
#include <utility>

namespace Util {

namespace {

[[noreturn]] void ThrowNotConvertible(const char* wanted) {
    throw std::runtime_error(std::string("JSON value is not convertible to ") + wanted);
}

template <typename Int>
Int ConvertToInteger(const JSONValue::Content& content, const char* name) {
    return std::visit(
        [name](const auto& value) -> Int {
            using T = std::remove_cvref_t<decltype(value)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                return 0;
            else if constexpr (std::is_same_v<T, bool>)
                return value;
            else if constexpr (std::is_integral_v<T>) {
                if (std::in_range<Int>(value))
                    return static_cast<Int>(value);
            } else if constexpr (std::is_same_v<T, double>) {
                if (value >= std::numeric_limits<Int>::min() && value <= std::numeric_limits<Int>::max())
                    return static_cast<Int>(value);
            }
            ThrowNotConvertible(name);
        },
        content);
}

} // namespace

const JSONValue& JSONValue::operator[](std::string_view name) const {
    static const JSONValue null;
    const Object* object = GetObject();
    const auto found = object ? object->find(name) : Object::const_iterator();
    return object && found != object->end() ? found->second : null;
}

bool JSONValue::AsBool() const { return AsDouble() != 0; }

std::int32_t JSONValue::AsInt() const { return ConvertToInteger<std::int32_t>(content, "int"); }

std::uint32_t JSONValue::AsUInt() const { return ConvertToInteger<std::uint32_t>(content, "unsigned int"); }

double JSONValue::AsDouble() const {
    return std::visit(
        [](const auto& value) -> double {
            using T = std::remove_cvref_t<decltype(value)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                return 0;
            else if constexpr (std::is_arithmetic_v<T>)
                return static_cast<double>(value);
            else
                ThrowNotConvertible("a number");
        },
        content);
}

std::string JSONValue::AsText() const {
    if (const auto* text = std::get_if<std::string>(&content))
        return *text;
    if (IsNull())
        return {};
    if (GetArray() || GetObject())
        ThrowNotConvertible("text");
    std::string text = WriteStyledJSON(*this);
    text.pop_back(); // the line feed
    return text;
}

} // namespace Util
