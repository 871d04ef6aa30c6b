#include "Presets/Preset/Serializer.h"

#include "VyxBase/Util/TypedJSON.h"

#include <stdexcept>

namespace Scrivane::Preset {

namespace {

std::optional<Util::TypedDictionary> Deserialize(std::span<const std::uint8_t> content) {
    try {
        return Util::TypedDictionaryFromJSON(content);
    } catch (const std::runtime_error&) {
        return {}; // a number out of range, or endless nesting
    }
}

std::vector<std::uint8_t> Serialize(const Util::TypedDictionary& data) {
    const std::string text = Util::TypedDictionaryToJSON(data);
    return {text.begin(), text.end()};
}

} // namespace

DataSerializer<Util::TypedDictionary> MakeSerializer() { return {Deserialize, Serialize}; }

} // namespace Scrivane::Preset
