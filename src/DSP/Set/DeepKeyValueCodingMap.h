// Objects under names that hold dots themselves.
#pragma once

#include "Controller/KeyValueCodingMap.h"

namespace Controller {

// Answers a whole key path with one look-up, in place of descending into the objects it holds. An entry whose
// object has gone stays, with an empty value.
class DeepKeyValueCodingMap final : public KeyValueCodingMap {
public:
    KVCAny ValueForKeyPath(std::string_view path) override { return ValueForKey(path); }
};

} // namespace Controller
