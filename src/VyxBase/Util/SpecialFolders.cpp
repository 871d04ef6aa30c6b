/*
 * Derives folders from the place of the loaded code, from the XDG variables of the environment and
 * from the user's home. The bundle is found by climbing from the code's folder until a package
 * appears. The data folders take the environment's absolute paths first and fixed defaults
 * otherwise, and the searches for installed or document folders build on them.
 */
#include "VyxBase/Util/SpecialFolders.h"

#include "Platform/Base/HomeFolder.h"
#include "VyxBase/Util/Folder.h"

#include <dlfcn.h>

#include <cstdlib>

namespace Util {

namespace {

String GetVariable(const char* name) { return String(std::getenv(name)); }

// An empty path stays null instead of becoming a folder, so callers can detect a missing home with
// IsNull.
FilePath ToFolder(const std::string& path) {
    return path.empty() ? FilePath() : FilePath::AsFolderPath(String(path));
}

FilePath GetHomeFolder() { return ToFolder(Platform::GetHomeFolder()); }

bool IsPackage(const FilePath& folder) { return Folder::Exists(FilePath::Combine(folder, "Contents")); }

} // namespace

String GetPluginBundlePath(bool bundleItself) {
    Dl_info module;
    // Looks up this function's own address, which gives the plug-in's module and not the host's
    // executable.
    if (!dladdr(reinterpret_cast<const void*>(&GetPluginBundlePath), &module) || !module.dli_fname ||
        !*module.dli_fname)
        return "~";
    return GetBundlePath(FilePath::FromCString(module.dli_fname), bundleItself);
}

String GetBundlePath(const FilePath& code, bool bundleItself) {
    const FilePath codeFolder = code.GetParentFolder();
    // For /opt/A/Contents/x/b.so the climb tests /opt/A/Contents/x, then /opt/A/Contents, then
    // /opt/A, which holds "Contents". The result is /opt/A, or /opt without the bundle itself. The
    // root is not tested.
    for (FilePath folder = codeFolder; !FilePath::IsRoot(folder.GetText());
         folder = folder.GetParentFolder()) {
        if (IsPackage(folder))
            return (bundleItself ? folder : folder.GetParentFolder()).ToPortable();
    }
    return codeFolder.ToPortable();
}

FilePath GetUserApplicationSupportFolder() {
    // Relative paths are to be ignored.
    if (const String folder = GetVariable("XDG_DATA_HOME"); folder.StartsWith("/"))
        return FilePath::AsFolderPath(folder);
    const FilePath home = GetHomeFolder();
    return home.IsNull() ? GetSharedApplicationSupportFolder() : FilePath::Append(home, ".local/share");
}

FilePath GetSharedApplicationSupportFolder() {
    const String folders = GetVariable("XDG_DATA_DIRS");
    // "/a:/b" gives "/a". Without a colon find returns npos, and the whole text is taken.
    const String first(folders.GetView().substr(0, folders.GetView().find(':')));
    return FilePath::AsFolderPath(first.StartsWith("/") ? first : String("/usr/local/share"));
}

FilePath FindInstalledFolder(const String& name) {
    const String shared = GetVariable("XDG_DATA_DIRS");
    auto places = String::Split(':', shared.IsEmpty() ? "/usr/local/share:/usr/share" : shared);
    // First in the list, so the user's own copy wins over a shared one.
    places.insert(places.begin(), GetUserApplicationSupportFolder().GetText());
    for (const String& place : places)
        if (FilePath folder = FilePath::Append(FilePath::AsFolderPath(place), name);
            place.StartsWith("/") && Folder::Exists(folder))
            return folder;
    return FilePath::Append(GetSharedApplicationSupportFolder(), name);
}

FilePath GetUserDocumentsFolder() { return ToFolder(Platform::GetDocumentsFolder()); }

FilePath FindDocumentsSubfolder(const String& name) {
    const FilePath home = GetHomeFolder();
    if (home.IsNull())
        return home;
    const FilePath english = FilePath::Append(FilePath::Append(home, "Documents"), name);
    return Folder::Exists(english) ? english : FilePath::Append(GetUserDocumentsFolder(), name);
}

std::vector<FilePath> GetFontFolders() {
    return {String("/usr/local/share/fonts/"), String("/usr/share/fonts/"),
            FilePath::Append(GetUserApplicationSupportFolder(), "fonts")};
}

} // namespace Util
