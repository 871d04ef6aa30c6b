/*
 * Offers a drag to the frame's windows first and falls back to the host window for files. The flag
 * for being inside turns repeated OnDragOver calls into one enter followed by updates, and a leave
 * or drop clears it. Every delivery may destroy the frame or host window, so both are fetched
 * again from the HeldFrame before further use.
 */
#include "Canvas/UI/Native/Desktop/DragDestination.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/DraggedDataInfo.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"

#include <algorithm>
#include <utility>

namespace UI::Native {

namespace {

bool CanDropFiles(const Platform::DraggedData& data) {
    return (data.GetOperations() & Platform::DragOperations::Copy) &&
           std::ranges::count(data.GetTypes(), Platform::fileListType) != 0;
}

} // namespace

std::uint32_t DragDestination::OnDragOver(Platform::Point at, const Platform::DraggedData& data) {
    const FrameView::HeldFrame held(frameView);
    Frame* const frame = held.Get();
    if (!frame || !held.GetHostWindow()->AcceptsDrags())
        return Platform::DragOperations::None; // without a look at the types, which may be many
    DraggedDataInfo drag(data);
    if (!held.GetHostWindow()->AcceptsDrag(drag.GetTypes()))
        return Platform::DragOperations::None;
    const Point point{at.x, at.y};
    unsigned operation = 0;
    // A true result means a window took the drag, so its operation is returned even if it allows
    // nothing.
    if (std::exchange(inside, true) ? frame->deliverDragUpdate(point, drag, operation)
                                    : frame->deliverDragEnter(point, drag, operation))
        return operation;
    if (auto* const hostWindow = held.GetHostWindow())
        hostWindow->FileDragMoved(point);
    return CanDropFiles(data) ? Platform::DragOperations::Copy : Platform::DragOperations::None;
}

void DragDestination::OnDragLeft() {
    const FrameView::HeldFrame held(frameView);
    Frame* const frame = held.Get();
    // The exchange stands first so that the flag is cleared even when the frame is gone; otherwise
    // the next drag would start with an update instead of an enter.
    if (!std::exchange(inside, false) || !frame || frame->deliverDragLeave())
        return;
    if (auto* const hostWindow = held.GetHostWindow())
        hostWindow->DragExited();
}

bool DragDestination::OnDropped(Platform::Point at, const Platform::DraggedData& data) {
    const FrameView::HeldFrame held(frameView);
    Frame* frame = held.Get();
    if (!std::exchange(inside, false) || !frame)
        return false;
    DraggedDataInfo drag(data);
    if (frame->deliverDrop({at.x, at.y}, drag))
        return true;
    std::vector<String> files;
    if (CanDropFiles(data))
        for (const auto& path : data.GetFiles())
            files.emplace_back(path);
    // The windows have refused the drop by now, and files reach the host window only if the frame
    // survived and takes input.
    frame = held.Get();
    if (files.empty() || !frame || !frame->inputEnabled || frame->inputBlockCount != 0)
        return false;
    held.GetHostWindow()->FilesDropped(files);
    return true;
}

} // namespace UI::Native
