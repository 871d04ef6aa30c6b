// A hierarchy whose leaves are files. The preset library reads and writes through it.
#pragma once

#include "VyxBase/Util/FilePath.h"
#include "VyxBase/Util/Hierarchy.h"
#include "VyxBase/Util/Result.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Scrivane {

// Where the files of a directory are saved on disk.
struct FileSaveInfo {
    FilePath folder;
    std::string extension; // without the dot

    friend bool operator==(const FileSaveInfo& a, const FileSaveInfo& b) {
        return a.folder.GetText() == b.folder.GetText() && a.extension == b.extension;
    }
};

// [main thread]
template <typename ErrorType>
class FileHierarchyDriver : public VyxBase::Hierarchy::Provider {
public:
    using DirectoryPath = VyxBase::Hierarchy::DirectoryPath;
    using LeafPath = VyxBase::Hierarchy::LeafPath;
    using Bytes = std::vector<std::uint8_t>;
    using Error = ErrorType;
    using Status = Util::Result<void, Error>;

    virtual Util::Result<Bytes, Error> ReadFile(const LeafPath& path) = 0;
    virtual bool FileExists(const LeafPath& path) = 0;
    virtual Status SaveFile(const LeafPath& path, std::span<const std::uint8_t> content) = 0;
    virtual Status RemoveFile(const LeafPath& path) = 0;
    virtual Status MoveFile(const LeafPath& from, const LeafPath& to) = 0; // replaces a file of that name

    // The leaf for a file on disk, whether or not the file exists.
    virtual std::optional<LeafPath> GetLeafPathForFile(const FilePath& file) = 0;
    // Announces a change that was made behind the hierarchy's back.
    virtual void Refresh() = 0;
    virtual std::optional<FileSaveInfo> GetFileSaveInfoForPath(const DirectoryPath& directory) = 0;
    virtual bool IsDirectoryWritable(const DirectoryPath& directory) = 0;
};

} // namespace Scrivane
