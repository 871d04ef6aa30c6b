/*
 * Translates the dragged types once, when constructed, and afterwards looks up the original
 * pasteboard type for each read. The four getters share Read, which fetches the content anew on
 * every call, so asking for the size and then the data reads twice.
 */
#include "Canvas/UI/Native/Desktop/DraggedDataInfo.h"

#include "Canvas/UI/Native/Desktop/DragTypes.h"

#include <algorithm>

namespace UI::Native {

DraggedDataInfo::DraggedDataInfo(const Platform::DraggedData& draggedData) : data(draggedData) {
    for (auto& pasteboardType : data.GetTypes()) {
        const String type = TypeNameForPasteboardType(pasteboardType);
        types.insert(type);
        // The first entry wins when two types share a name: plain text and the prefixed "String"
        // both become "String", and only the one listed first can be read.
        pasteboardTypes.emplace(type, std::move(pasteboardType));
    }
}

std::optional<Platform::Pasteboard::Bytes> DraggedDataInfo::Read(const String& type) const {
    const auto found = pasteboardTypes.find(type);
    return found == pasteboardTypes.end() ? std::nullopt : data.GetContent(found->second);
}

bool DraggedDataInfo::GetString(const String& type, String& text) const {
    const auto bytes = Read(type);
    if (bytes)
        text = String(std::string(bytes->begin(), bytes->end()));
    return bytes.has_value();
}

bool DraggedDataInfo::GetData(const String& type, std::vector<std::uint8_t>& bytes) const {
    auto content = Read(type);
    if (content)
        bytes = std::move(*content);
    return content.has_value();
}

std::uint64_t DraggedDataInfo::GetDataSize(const String& type) const {
    const auto bytes = Read(type);
    return bytes ? bytes->size() : 0;
}

bool DraggedDataInfo::CopyData(const String& type, std::span<std::uint8_t> destination) const {
    const auto bytes = Read(type);
    // A destination that is too small gets nothing, not a part.
    if (!bytes || bytes->size() > destination.size())
        return false;
    std::ranges::copy(*bytes, destination.begin());
    return true;
}

} // namespace UI::Native
