// Key-value coding over keys that hold dots themselves.
#pragma once

#include "Controller/KeyValueCodingMap.h"

namespace Controller {

// A whole path is one key. Entries whose object has gone stay, with an empty value.
class DeepKeyValueCodingMap final : public KeyValueCodingMapBase, public KeyValueCoding {
public:
    KVCAny ValueForKey(std::string_view key) override;

    KVCAny ValueForKeyPath(std::string_view path) override { return ValueForKey(path); }

    std::set<String> GetKeys() const override;
};

} // namespace Controller
