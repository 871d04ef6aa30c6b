// Enumerations as properties: the text is the enumerator's name.
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <string_view>

namespace Kelvane {

// A specialisation gives the enumeration's name and the names of its values, which count from 0.
template <typename E>
struct Enumerators;

// Ignores the case of the letters A to Z only.
inline bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

template <typename E>
struct EnumPropertyType : PlainType<EnumPropertyType<E>, E> {
    static std::string Key() { return "Enum: " + std::string(Enumerators<E>::name); }

    static std::optional<std::string> ToString(E value) {
        const auto& names = Enumerators<E>::names;
        const auto position = static_cast<std::size_t>(value);
        return position < names.size() ? std::optional(std::string(names[position])) : std::nullopt;
    }

    static std::optional<E> FromString(std::string_view text) {
        const auto& names = Enumerators<E>::names;
        for (std::size_t position = 0; position < names.size(); ++position)
            if (EqualIgnoringCase(text, names[position]))
                return static_cast<E>(position);
        return std::nullopt;
    }

    static void AddDesignAid(PropertyTypeInfo& info) {
        info.SetEnumNames({Enumerators<E>::names.begin(), Enumerators<E>::names.end()});
    }
};

// Names an enumeration for its property type: KELVANE_ENUMERATORS(Overflow, "Visible", "Hidden", "Scroll")
#define KELVANE_ENUMERATORS(Enumeration, ...)                                                                \
    template <>                                                                                              \
    struct Enumerators<Enumeration> {                                                                        \
        static constexpr std::string_view name = #Enumeration;                                               \
        static constexpr auto names = std::to_array<std::string_view>({__VA_ARGS__});                        \
    }

} // namespace Kelvane
