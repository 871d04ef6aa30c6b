// Data and files that the user drags out of a host window.
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Native/Desktop/DragTypes.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"
#include "Canvas/UI/Native/DragSource.h"
#include "Platform/Window/FileURI.h"

#include <algorithm>

namespace UI::Native {

namespace {

Platform::Pasteboard::Bytes ToBytes(const std::string& text) { return {text.begin(), text.end()}; }

// Every provider runs here, before the drag begins, so the view gets finished bytes and asks the
// source for nothing later. A string provider wins over a data provider for the same type, and a
// type with neither gets no entry.
Platform::Pasteboard::Contents CollectContents(const DragSource& source) {
    Platform::Pasteboard::Contents contents;
    for (const String& type : source.GetTypes()) {
        if (const auto text = source.GetStringProvider(type))
            contents[PasteboardTypeForTypeName(type)] = ToBytes(text().GetBytes());
        else if (const auto fill = source.GetDataProvider(type))
            fill(contents[PasteboardTypeForTypeName(type)]);
    }
    return contents;
}

} // namespace

// A file list counts once file drops are on, even if dragTypes doesn't name it. Otherwise one
// shared type is enough.
bool HostWindowNative::AcceptsDrag(const std::set<String>& types) const {
    return (acceptsFileDrops && types.contains(Platform::fileListType)) ||
           std::ranges::any_of(dragTypes, [&](const String& type) { return types.contains(type); });
}

// The callbacks hold the source by reference, so it has to live until Drag returns.
void HostWindowNative::StartDrag(DragSource& source) {
    auto* const view = GetView();
    if (!view)
        return;
    Platform::DragSpec drag{.contents = CollectContents(source),
                            .operations = source.operations,
                            .hotSpot = {source.hotSpot.m_x, source.hotSpot.m_y},
                            .began = [&](Platform::Point at) { source.DragBegan({at.x, at.y}); },
                            .moved = [&](Platform::Point at) { source.DragMoved({at.x, at.y}); }};
    const auto image = source.image; // the source may let go of it meanwhile
    if (image)
        drag.image = {image->pixels.get(), image->width, image->height, image->stride, image->scale};
    // Drag gives back the outcome, so DragEnded follows from here, and just for a drag that really
    // started. After this call the window's own members are left alone.
    const auto result = view->Drag(drag);
    if (result.started)
        source.DragEnded({result.at.x, result.at.y}, result.operation);
}

// The list holds a single URI, ended by CR LF as in a URI list. The unnamed screen point has no
// effect, and the outcome of the drag is dropped.
void HostWindowNative::DragFile(const String& path, Point, const DIBSection& image, Point offset) {
    if (auto* const view = GetView())
        view->Drag(
            {.contents = {{Platform::fileListType, ToBytes(Platform::GetURIOfPath(path.GetView()) + "\r\n")}},
             .image = {image.GetPixels(), image.GetWidth(), image.GetHeight(), image.GetStride(),
                       image.GetScale()},
             .hotSpot = {offset.m_x, offset.m_y}});
}

} // namespace UI::Native
