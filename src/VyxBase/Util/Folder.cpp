#include "VyxBase/Util/Folder.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <memory>

namespace Util::Folder {

namespace {

Result<bool, File::Error> MakeFolder(const FilePath& path, const String& name) {
    const int result = mkdir(name.GetCString(), 0755);
    if (result == 0)
        return true;
    const int error = errno;
    // A file of that name gives the same error.
    if (error == EEXIST && Exists(FilePath(name)))
        return false;
    return File::Error::ErrorForFolder(File::Error::Write, "mkdir() failed with %1/%2", path)
        .AddArgument(result)
        .AddArgument(error);
}

struct CloseFolder {
    void operator()(DIR* folder) const { closedir(folder); }
};

enum class Kind { Files, Subfolders, Any };

void List(const FilePath& folder, std::vector<String>& names, const String& filter, bool append,
          Kind wanted) {
    if (!append)
        names.clear();
    const String pattern = filter.IsEmpty() ? String("*") : filter.ToLower();
    const std::size_t star = pattern.GetView().find('*');
    const std::string_view prefix = pattern.GetView().substr(0, star);
    const std::string_view suffix =
        star == std::string_view::npos ? std::string_view() : pattern.GetView().substr(star + 1);

    const std::unique_ptr<DIR, CloseFolder> entries(opendir(folder.GetText().GetCString()));
    if (!entries)
        return;
    while (const dirent* entry = readdir(entries.get())) {
        const String name(entry->d_name);
        if (name == "." || name == "..")
            continue;
        const String lowered = name.ToLower();
        if (!lowered.GetView().starts_with(prefix) || !lowered.GetView().ends_with(suffix))
            continue;
        struct stat status;
        if (fstatat(dirfd(entries.get()), entry->d_name, &status, 0) != 0)
            continue;
        if (wanted == Kind::Any || S_ISREG(status.st_mode) == (wanted == Kind::Files))
            names.push_back(name);
    }
    std::sort(names.begin(), names.end());
}

} // namespace

bool Exists(const FilePath& path) {
    struct stat status;
    return !path.IsEmpty() && stat(path.ToPortable().GetCString(), &status) == 0 && S_ISDIR(status.st_mode);
}

Result<bool, File::Error> Create(const FilePath& path, bool makeParents) {
    if (path.IsEmpty())
        return File::Error::ErrorForFolder(File::Error::Write, "Create() called on invalid path", path);
    const String portable = path.ToPortable();
    if (!makeParents)
        return MakeFolder(path, portable);

    bool made = true;
    const std::string& name = portable.GetBytes();
    for (std::size_t end = name.find('/', 1); end != name.npos; end = name.find('/', end + 1)) {
        const String prefix(name.substr(0, end));
        if (Exists(FilePath(prefix)))
            continue;
        const auto result = MakeFolder(path, prefix);
        if (!result)
            return result;
        made = result.GetValue();
    }
    return made;
}

Result<FileTimes, File::Error> GetModificationTime(const FilePath& path) {
    struct stat status;
    if (stat(path.ToPortable().GetCString(), &status) != 0)
        return File::Error::ErrorForFolder(File::Error::Query, "Error getting folder time", path);
    return FileTimes{static_cast<std::int32_t>(status.st_atime), static_cast<std::int32_t>(status.st_mtime)};
}

void GetFiles(const FilePath& folder, std::vector<String>& names, const String& filter, bool append,
              bool anyKind) {
    List(folder, names, filter, append, anyKind ? Kind::Any : Kind::Files);
}

void GetSubfolders(const FilePath& folder, std::vector<String>& names, const String& filter, bool append) {
    List(folder, names, filter, append, Kind::Subfolders);
}

} // namespace Util::Folder
