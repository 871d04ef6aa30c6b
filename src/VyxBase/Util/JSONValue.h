// A value of a JSON document, with the lenient conversions that its readers rely on.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Util {

class JSONValue {
public:
    using Array = std::vector<JSONValue>;
    using Object = std::map<std::string, JSONValue, std::less<>>; // by the bytes of the names

    // A number without fraction and exponent is an integer if 64 bits can hold it; the unsigned kind only
    // holds what is too large for the signed one.
    using Content =
        std::variant<std::monostate, bool, std::int64_t, std::uint64_t, double, std::string, Array, Object>;

    JSONValue() = default; // null

    explicit JSONValue(Content value) : content(std::move(value)) {}

    const Content& GetContent() const { return content; }

    bool IsNull() const { return std::holds_alternative<std::monostate>(content); }

    const Array* GetArray() const { return std::get_if<Array>(&content); }

    const Object* GetObject() const { return std::get_if<Object>(&content); }

    // The member of that name, or null when there is none or this isn't an object.
    const JSONValue& operator[](std::string_view name) const;

    // Null counts as 0, false and the empty text; numbers and bools convert into each other while they are in
    // range, and into text. Everything else throws a std::runtime_error.
    bool AsBool() const;
    std::int32_t AsInt() const;
    std::uint32_t AsUInt() const;
    double AsDouble() const;
    std::string AsText() const;

private:
    Content content;
};

} // namespace Util
