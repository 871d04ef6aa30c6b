/*
 * Looks up what a drag offers by type. Text and data providers sit in separate maps, and GetTypes
 * merges their keys, so a type offered as both appears once.
 */
#include "Canvas/UI/Native/DragSource.h"

namespace {

template <typename Provider>
Provider FindProvider(const std::map<String, Provider>& providers, const String& type) {
    const auto found = providers.find(type);
    // An unknown type gives a default-constructed provider; the lookup adds no entry.
    return found == providers.end() ? Provider() : found->second;
}

} // namespace

std::set<String> DragSource::GetTypes() const {
    std::set<String> types;
    for (const auto& [type, provider] : textProviders)
        types.insert(type);
    for (const auto& [type, provider] : dataProviders)
        types.insert(type);
    return types;
}

DragSource::StringProvider DragSource::GetStringProvider(const String& type) const {
    return FindProvider(textProviders, type);
}

DragSource::DataProvider DragSource::GetDataProvider(const String& type) const {
    return FindProvider(dataProviders, type);
}
