/*
 * Copies pixels that a frame has already drawn into a bitmap and hands them on as PNG, either to a
 * file that the user picks or to the pasteboard. Both ways take their rectangle from the design
 * tools, else the whole frame, and share one copying step. Saving takes the buffer as it is once
 * the dialogs are closed. The pasteboard way first renders the frame with the design suppressed,
 * then puts the earlier state back and renders again.
 */
#include "Canvas/UI/Screenshot.h"

#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/Bitmap.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Graphics/PNGCompressor.h"
#include "Canvas/UI/Graphics/PNGEncoder.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Platform/Base/Pasteboard.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/File.h"

#include <algorithm>

namespace UI {

namespace {

constexpr const char* folderSetting = "LastScreenShotFolder";
constexpr const char* nameSetting = "LastScreenShotFilename";

Rect GetArea(const Frame& frame) {
    const auto chosen = frame.GetDesign() ? frame.GetDesign()->GetCaptureRect() : std::nullopt;
    return chosen.value_or(Rect::At({}, frame.GetSize()));
}

// Where the user wants the file; null for nowhere.
FilePath AskForFile(void* view, Util::ConfigFile& settings) {
    FilePath path =
        Native::ShowSaveFileDialog({.folder = FilePath::AsFolderPath(settings.GetString(folderSetting, "")),
                                    .defaultName = settings.GetString(nameSetting, ""),
                                    .filter = "*.png",
                                    .title = "Save Screenshot",
                                    .parent = view});
    if (path.IsEmpty())
        return {};
    // The case of the ending doesn't matter: "shot.PNG" stays as it is, while "shot.jpg" becomes
    // "shot.jpg.png".
    if (!(path.GetExtension().ToLower() == "png"))
        path = path.GetPath() + ".png";
    const String name = path.GetLastComponent();
    // Checked here for the final name, because the ending may have been added after the dialog
    // closed.
    if (Util::File::Exists(path) &&
        !Native::ShowMessageBox(
            String("The file %1 already exists, are you sure you want to overwrite it?").Arg(name),
            Native::MessageStyle::Information, {.yesNo = true, .positiveFirst = false}))
        return {};
    // Stored only when the file is settled, so a cancelled dialog keeps the earlier folder and
    // name.
    settings.SetString(folderSetting, path.GetParentFolder().ToPortable());
    settings.SetString(nameSetting, name);
    return path;
}

} // namespace

std::shared_ptr<DIBits> CopyRectToBitmap(const Frame& frame, const Rect& rect) {
    const auto buffer = frame.GetDrawContext() ? frame.GetDrawContext()->GetPixelBuffer() : nullptr;
    if (!buffer || rect.IsEmpty())
        return nullptr;
    const float scale = frame.GetScaleFactor();
    // In device pixels and cut to the buffer, so that the rows read below stay inside it. At a
    // scale of 2, a rectangle 100 wide gives up to 200 columns.
    const Rect area = rect.Scaled(scale).Intersected(Rect::At({}, buffer->GetSize()));
    auto bitmap = DIBits::Create(area.GetSize());
    bitmap->scale = scale;
    // The range ends one past area.right, so that column is copied too. Setting the top byte makes
    // each pixel opaque, whatever alpha the buffer holds.
    for (int y = 0; y < area.GetHeight(); ++y)
        std::transform(buffer->GetRow(area.top + y) + area.left,
                       buffer->GetRow(area.top + y) + area.right + 1, bitmap->GetRow(y),
                       [](std::uint32_t pixel) { return pixel | 0xFF000000; });
    return bitmap;
}

void SaveScreenshot(Frame& frame) {
    // Taken before the dialogs, which the frame may not survive: the frame must not be touched
    // after them until the token has been checked.
    const auto alive = frame.GetToken();
    Util::ConfigFile settings("com.quellmark");
    const FilePath path = AskForFile(frame.GetNativeView(), settings);
    if (path.IsEmpty() || alive.expired()) // the host may have closed the editor meanwhile
        return;
    const auto pixels = CopyRectToBitmap(frame, GetArea(frame));
    if (!pixels)
        return;
    Bmp::Bitmap bitmap;
    bitmap.CopyColors(*pixels);
    if (EncodePNGFile(path.GetPath(), bitmap, false, true) != PNGResult::Written)
        Native::ShowMessageBox(String("The file %1 couldn't be written.").Arg(path.GetLastComponent()),
                               Native::MessageStyle::Error);
}

void CopyScreenshotToPasteboard(Frame& frame) {
    const Rect area = GetArea(frame);
    if (!frame.GetDrawContext() || area.IsEmpty())
        return;
    const Rect whole = Rect::At({}, frame.GetSize());
    FrameDesign* design = frame.GetDesign();
    const bool wasSuppressed = design && design->IsSuppressed();
    frame.SetDesignSuppressed(true);
    frame.RenderNow(whole);
    const auto pixels = CopyRectToBitmap(frame, area);
    // Comes before the check of the pixels, so that a failed copy doesn't leave the design hidden.
    frame.SetDesignSuppressed(wasSuppressed);
    frame.RenderNow(whole);
    if (!pixels)
        return;

    Bmp::Bitmap bitmap;
    bitmap.CopyColors(*pixels);
    const PNGEncodeOptions options;
    if (auto file = CompressPNG(MakePNGRows(bitmap, false, options.tryPalette, options.sortPalette), options))
        Platform::Pasteboard::Get().SetContents({{"image/png", std::move(*file)}});
}

} // namespace UI
