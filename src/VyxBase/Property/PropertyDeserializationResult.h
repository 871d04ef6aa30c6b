// What a property type reads from a text.
#pragma once

#include <any>

namespace Util {

struct PropertyDeserializationResult {
    std::any scratch; // kept as long as the value is; it may own a binding
    std::any value;   // of exactly the registered type
};

} // namespace Util
