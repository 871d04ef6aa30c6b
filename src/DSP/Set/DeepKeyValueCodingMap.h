// A map of objects whose names contain dots.
#pragma once

#include "Controller/KeyValueCodingMap.h"

namespace Controller {

// Finds a whole key path with one look-up, instead of descending into the objects it holds. An entry whose
// object has gone stays, with an empty value.
class DeepKeyValueCodingMap final : public KeyValueCodingMap {
public:
    KVCAny ValueForKeyPath(std::string_view path) override { return ValueForKey(path); }
};

} // namespace Controller
