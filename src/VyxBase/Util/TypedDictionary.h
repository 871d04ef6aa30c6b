// A document of named values: what presets, plug-in states and meter results are made of.
#pragma once

#include "VyxBase/Util/String.h"

#include <map>
#include <optional>

namespace Util {

class TypedValue;

// Ordered by the keys' bytes, with all operations of std::map; operator[] inserts an unsigned 0.
class TypedDictionary : public std::map<String, TypedValue, std::less<>> {
public:
    using map::map;

    TypedValue& FindOrInsert(const String& key) { return (*this)[key]; }

    // Nothing when the key is absent or holds another type: no reader converts.
    std::optional<unsigned> GetUInt(std::string_view key) const;
    std::optional<int> GetInt(std::string_view key) const;
    std::optional<float> GetFloat(std::string_view key) const;
    std::optional<bool> GetBool(std::string_view key) const;
    std::optional<String> GetString(std::string_view key) const;

    // The same as pointers to the content, which lives as long as the entry is left alone.
    const std::vector<std::uint8_t>* GetBytes(std::string_view key) const;
    const std::vector<TypedValue>* GetArray(std::string_view key) const;
    const TypedDictionary* GetDictionary(std::string_view key) const;

private:
    const TypedValue* Find(std::string_view key) const;
};

} // namespace Util

#include "VyxBase/Util/TypedValue.h"
