// What a property type reads from a text.
#pragma once

#include <any>

namespace Util {

struct PropertyDeserializationResult {
    std::any scratch; // kept beside the value for as long as that stays; it may own a binding
    std::any value;   // of exactly the registered type
};

} // namespace Util
