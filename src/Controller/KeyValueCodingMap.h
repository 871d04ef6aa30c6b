// The plain key-value coding object: a map that its owner fills.
#pragma once

#include "Controller/KeyValueCoding.h"

#include <functional>
#include <map>

namespace Controller {

using KeyValueCodingMapBase = std::map<String, KVCAny, std::less<>>;

// Objects are not owned.
class KeyValueCodingMap : public KeyValueCodingMapBase, public KeyValueCoding {
public:
    // A key that is present keeps its entry; returns whether the object was added.
    bool Add(String key, KVCObject* object);

    KVCAny ValueForKey(std::string_view key) override;
    std::set<String> GetKeys() const override;
};

} // namespace Controller
