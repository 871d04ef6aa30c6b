// Data that the user drags out of a view, or into one.
#pragma once

#include "Platform/Base/Pasteboard.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/Pixels.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

namespace DragOperations {
enum : std::uint32_t { None = 0, Copy = 1, Move = 2, Link = 4 };
} // namespace DragOperations

// The type of dragged files: their URIs, one per line.
inline constexpr const char* fileListType = "text/uri-list";

struct DragSpec {
    Pasteboard::Contents contents;
    std::uint32_t operations = DragOperations::Copy;
    Pixels image{};                     // nothing is shown without data
    Point hotSpot{};                    // the image's point under the mouse
    std::function<void(Point)> began{}; // with points on the screen
    std::function<void(Point)> moved{};
};

struct DragResult {
    bool started = false; // false without a mouse button that could drag
    std::uint32_t operation = DragOperations::None;
    Point at; // on the screen
};

// The data that hovers over a view. Lives for one call.
class DraggedData {
public:
    virtual ~DraggedData() = default;

    virtual std::uint32_t GetOperations() const = 0;
    virtual std::vector<std::string> GetTypes() const = 0;
    virtual std::optional<Pasteboard::Bytes> GetContent(const std::string& type) const = 0;

    // The local paths in the file list.
    std::vector<std::string> GetFiles() const;
};

class DropTarget {
public:
    virtual ~DropTarget() = default;

    // The operation that a drop here would do. Called as the mouse moves, perhaps also while it rests.
    virtual std::uint32_t OnDragOver(Point at, const DraggedData& data) = 0;
    virtual void OnDragLeft() = 0;
    // False when the data isn't wanted. No OnDragLeft follows.
    virtual bool OnDropped(Point at, const DraggedData& data) = 0;
};

} // namespace Platform
