/*
 * Finds properties by scanning a compact array of name hashes, where the hash at an index belongs
 * to the property at the same index. Insert must therefore extend both containers together. Names
 * and type names come from a shared, growing set of texts.
 */
#include "VyxBase/Property/PropertyMap.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <unordered_set>

namespace Util {

namespace {

// Lets the set look up a string_view without building a String; both overloads must agree on equal
// texts.
struct TextHash {
    using is_transparent = void;

    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }

    std::size_t operator()(const String& text) const { return (*this)(text.GetView()); }
};

// Thousands of windows declare the same few names. [any thread]
const String& ShareText(std::string_view text) {
    static std::mutex mutex;
    static std::unordered_set<String, TextHash, std::equal_to<>> texts;
    const std::lock_guard lock(mutex);
    const auto known = texts.find(text);
    // The reference outlives the lock: the set never erases, and growing it doesn't move its
    // elements.
    return known != texts.end() ? *known : *texts.emplace(text).first;
}

} // namespace

const PropertyValue* PropertyMap::find(PropertyName name) const {
    const auto hash = std::hash<std::string_view>()(name);
    // Different names can share a hash, so the text decides, and after a mismatch the search goes
    // on behind it.
    for (auto at = hashes.begin(); (at = std::find(at, hashes.end(), hash)) != hashes.end(); ++at) {
        const auto& property = properties[static_cast<std::size_t>(at - hashes.begin())];
        if (property.name == std::string_view(name))
            return &property;
    }
    return nullptr;
}

PropertyValue* PropertyMap::find(PropertyName name) {
    return const_cast<PropertyValue*>(std::as_const(*this).find(name));
}

PropertyValue* PropertyMap::insert(PropertyName name, PropertyName typeName, std::any value,
                                   std::any bindingData) {
    if (find(name))
        return nullptr;
    if (hashes.empty())
        hashes.reserve(24); // enough for most windows
    // The size is read before the element is added, so the first property gets index 1.
    auto& property =
        properties.emplace_back(ShareText(name), ShareText(typeName), std::move(value),
                                std::move(bindingData), static_cast<unsigned>(properties.size() + 1));
    hashes.push_back(std::hash<std::string_view>()(name));
    return &property;
}

} // namespace Util
