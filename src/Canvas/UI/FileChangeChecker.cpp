/*
 * A timer compares each file's modification time with the one stored for it, and a difference in
 * either direction counts as a change. The first stamps are taken in the constructor, so existing
 * files aren't announced at the start.
 */
#include "Canvas/UI/FileChangeChecker.h"

#include "Canvas/UI/CanvasUICodeToken.h"
#include "VyxBase/Util/File.h"

#include <utility>

namespace UI {

namespace {

std::filesystem::file_time_type ReadStamp(const FilePath& path) {
    std::error_code missing;
    // On failure this overload returns the minimum time instead of throwing, so a file that stays
    // missing compares equal and is announced once.
    return std::filesystem::last_write_time(path.GetPath().GetBytes(), missing);
}

} // namespace

FileChangeChecker::FileChangeChecker(std::uint32_t milliseconds, std::vector<FilePath>&& paths,
                                     std::shared_ptr<CanvasUICodeToken> uiToken)
    : timer([this] { Check(); }, milliseconds, false, std::move(uiToken)) {
    for (FilePath& path : paths)
        if (Util::File::Exists(path))
            files.push_back({std::move(path), {}});
    for (WatchedFile& file : files)
        file.stamp = ReadStamp(file.path);
}

void FileChangeChecker::Check() {
    const auto lifetime = GetToken();
    for (std::size_t i = 0; i < files.size(); ++i) {
        const auto stamp = ReadStamp(files[i].path);
        // The new stamp is stored before the signal goes out, so one change isn't reported twice.
        if (stamp == std::exchange(files[i].stamp, stamp))
            continue;
        // A copy, because a slot may destroy the list that holds the original.
        const FilePath path = files[i].path;
        changed.Emit(path);
        if (lifetime.expired())
            return;
    }
}

} // namespace UI
