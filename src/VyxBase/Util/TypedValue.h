// A value that knows its type, down to whole arrays and dictionaries of such values.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <variant>

namespace Util {

class TypedValue {
public:
    using Bytes = std::vector<std::uint8_t>;
    using Array = std::vector<TypedValue>;

    enum class Type { UInt, Int, Float, Bool, String, Bytes, Array, Dictionary };

    TypedValue() = default; // the unsigned 0

    TypedValue(unsigned value) : content(value) {}

    TypedValue(int value) : content(value) {}

    TypedValue(float value) : content(value) {}

    TypedValue(bool value) : content(value) {}

    TypedValue(::String value) : content(std::move(value)) {}

    TypedValue(const char* value) : content(::String(value)) {}

    TypedValue(Bytes value) : content(std::move(value)) {}

    TypedValue(Array value) : content(std::move(value)) {}

    TypedValue(TypedDictionary value) : content(std::move(value)) {}

    TypedValue(const void*) = delete; // would become a bool

    // For literals, whose own type may be another.
    void AssignUInt(unsigned value) { content = value; }

    void AssignFloat(float value) { content = value; }

    void AssignBool(bool value) { content = value; }

    void AssignString(::String value) { content = std::move(value); }

    void AssignBytes(Bytes value) { content = std::move(value); }

    void AssignDictionary(TypedDictionary value) { content = std::move(value); }

    Type GetType() const { return static_cast<Type>(content.index()); }

    // Nothing when the value has another type: no reader converts.
    std::optional<unsigned> GetUInt() const { return GetCopy<unsigned>(); }

    std::optional<int> GetInt() const { return GetCopy<int>(); }

    std::optional<float> GetFloat() const { return GetCopy<float>(); }

    std::optional<bool> GetBool() const { return GetCopy<bool>(); }

    std::optional<::String> GetString() const { return GetCopy<::String>(); }

    // The same as pointers to the content, which lives as long as the value is left alone.
    const Bytes* GetBytes() const { return std::get_if<Bytes>(&content); }

    const Array* GetArray() const { return std::get_if<Array>(&content); }

    const TypedDictionary* GetDictionary() const { return std::get_if<TypedDictionary>(&content); }

    // Calls the visitor with the content, as std::visit does.
    template <typename Visitor>
    decltype(auto) Visit(Visitor&& visitor) const {
        return std::visit(std::forward<Visitor>(visitor), content);
    }

    // The same type and the same content, all the way down; null and empty texts are equal.
    friend bool operator==(const TypedValue& a, const TypedValue& b);

private:
    template <typename T>
    std::optional<T> GetCopy() const {
        const T* value = std::get_if<T>(&content);
        return value ? std::optional<T>(*value) : std::nullopt;
    }

    std::variant<unsigned, int, float, bool, ::String, Bytes, Array, TypedDictionary> content; // as in Type
};

} // namespace Util
