// Hands what is dragged over a frame view to the frame's windows, or files to its host window.
#pragma once

#include "Platform/Window/DragAndDrop.h"

namespace UI::Native {

class FrameView;

// [main thread]
class DragDestination final : public Platform::DropTarget {
public:
    explicit DragDestination(FrameView& owner) : frameView(owner) {}

    std::uint32_t OnDragOver(Platform::Point at, const Platform::DraggedData& data) override;
    void OnDragLeft() override;
    bool OnDropped(Platform::Point at, const Platform::DraggedData& data) override;

private:
    FrameView& frameView;
    bool inside = false;
};

} // namespace UI::Native
