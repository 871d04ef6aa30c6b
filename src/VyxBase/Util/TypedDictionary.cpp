// Typed look-ups in a document.
#include "VyxBase/Util/TypedDictionary.h"

namespace Util {

namespace {

// Calls the reader on the value, or returns an empty Result when there is no value: std::nullopt
// for the readers that copy, a null pointer for those that return one. An absent key and an entry
// of another type therefore look the same to the caller.
template <typename Result>
Result Read(const TypedValue* value, Result (TypedValue::*reader)() const) {
    return value ? (value->*reader)() : Result();
}

} // namespace

std::optional<unsigned> TypedDictionary::GetUInt(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetUInt);
}

std::optional<int> TypedDictionary::GetInt(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetInt);
}

std::optional<float> TypedDictionary::GetFloat(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetFloat);
}

std::optional<bool> TypedDictionary::GetBool(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetBool);
}

std::optional<String> TypedDictionary::GetString(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetString);
}

const TypedValue::Bytes* TypedDictionary::GetBytes(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetBytes);
}

const TypedValue::Array* TypedDictionary::GetArray(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetArray);
}

const TypedDictionary* TypedDictionary::GetDictionary(std::string_view key) const {
    return Read(Find(key), &TypedValue::GetDictionary);
}

// Unlike operator[], this inserts nothing for an absent key. The pointer leads into the map's own
// node, so other insertions and removals leave it valid until this entry is erased.
const TypedValue* TypedDictionary::Find(std::string_view key) const {
    const auto found = find(key);
    return found == end() ? nullptr : &found->second;
}

} // namespace Util
