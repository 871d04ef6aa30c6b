#include "Presets/Preset/Serializer.h"

#include "VyxBase/Util/TypedJSON.h"

#include <stdexcept>

namespace Scrivane::Preset {

namespace {

std::optional<Util::TypedDictionary> Deserialize(std::span<const std::uint8_t> content) {
    std::string text(content.begin(), content.end());
    if (!text.empty())
        text += '\n'; // other programs may leave it out, and the reader ignores the last byte
    try {
        return Util::TypedDictionaryFromJSON(text);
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
