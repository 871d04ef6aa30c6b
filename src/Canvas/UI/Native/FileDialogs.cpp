/*
 * Passes each file or folder question to the platform support installed at that moment, so its
 * base version, which shows nothing, answers with an empty path as if cancelled.
 */
#include "Canvas/UI/Native/FileDialogs.h"

#include "Canvas/UI/Native/PlatformSupport.h"

namespace UI::Native {

FilePath ShowSaveFileDialog(const SaveFileDialogOptions& options) {
    return GetPlatformSupportFactory().ShowSaveFileDialog(options);
}

FilePath ShowOpenFileDialog(const OpenFileDialogOptions& options) {
    return GetPlatformSupportFactory().ShowOpenFileDialog(options);
}

FilePath ChooseFolder(const FilePath& initialFolder, const String& title, void* parent) {
    return GetPlatformSupportFactory().ChooseFolder(initialFolder, title, parent);
}

} // namespace UI::Native
