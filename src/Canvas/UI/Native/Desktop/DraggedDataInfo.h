// What hovers over a view of the desktop, as the frame's windows see it.
#pragma once

#include "Canvas/UI/Native/DragInfo.h"
#include "Platform/Window/DragAndDrop.h"

#include <map>
#include <string>

namespace UI::Native {

// Presents the platform's dragged data under the names that windows use, keeping a map back to the
// original types. It holds only a reference to that data, so it must not outlive the call that
// supplied it.
class DraggedDataInfo final : public DragInfo {
public:
    explicit DraggedDataInfo(const Platform::DraggedData& draggedData);

    unsigned GetSourceOperations() const override { return data.GetOperations(); }

    const std::set<String>& GetTypes() const override { return types; }

    bool GetString(const String& type, String& text) const override;
    bool GetData(const String& type, std::vector<std::uint8_t>& bytes) const override;
    std::uint64_t GetDataSize(const String& type) const override;
    bool CopyData(const String& type, std::span<std::uint8_t> destination) const override;

private:
    std::optional<Platform::Pasteboard::Bytes> Read(const String& type) const;

    const Platform::DraggedData& data;
    std::set<String> types;
    // Kept because a foreign type can't be rebuilt from its name: the conversion back would add
    // our prefix.
    std::map<String, std::string> pasteboardTypes; // by type
};

} // namespace UI::Native
