// Text forms of values that may be unset, made from those of the plain type.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <functional>

namespace Util {

// Writes "invalid" for an unset value.
template <typename T, typename Writer>
std::function<String(const checked_value<T>&)> serializeChecked(Writer writer) {
    return [writer](const checked_value<T>& value) {
        return value ? String(writer(value.Get())) : String("invalid");
    };
}

// An unreadable text counts as unset: the reader never rejects one.
template <typename T, typename Reader>
std::function<checked_value<checked_value<T>>(const String&)> deserializeChecked(Reader reader) {
    return [reader](const String& text) -> checked_value<checked_value<T>> {
        const checked_value<T> value = text == "invalid" ? checked_value<T>() : reader(text);
        return value ? value : checked_value<T>();
    };
}

} // namespace Util
