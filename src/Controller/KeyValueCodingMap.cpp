/*
 * Answers lookups from a sorted map; an absent key gives an empty value.
 */
#include "Controller/KeyValueCodingMap.h"

namespace Controller {

bool KeyValueCodingMap::Add(String key, KVCObject* object) {
    return try_emplace(std::move(key), object).second;
}

KVCAny KeyValueCodingMap::ValueForKey(std::string_view key) {
    const auto found = find(key);
    return found == end() ? KVCAny() : found->second;
}

std::set<String> KeyValueCodingMap::GetKeys() const {
    std::set<String> keys;
    // Entries come in key order, so the end is the right hint for each insertion.
    for (const auto& entry : *this)
        keys.insert(keys.end(), entry.first);
    return keys;
}

} // namespace Controller
