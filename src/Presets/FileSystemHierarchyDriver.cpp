/*
 * Maps the paths of a hierarchy to files below one root folder and carries out the file operations
 * on them. Paths are checked name by name before the disk is touched, then turned into a file path
 * by adding the extension. Saving, removing and moving end in Announce, which sends the changed
 * signal whether or not they worked. In the other direction, GetEntries and GetLeafPathForFile
 * turn what is on disk back into leaf names and paths.
 */
#include "Presets/FileSystemHierarchyDriver.h"

#include "VyxBase/Util/Folder.h"

#include <algorithm>
#include <filesystem>

namespace Scrivane {

namespace {

using Util::File;
using VyxBase::Hierarchy::EntryList;

// Names come from users and foreign projects too. A backslash separates like a slash, and a NUL would hide
// what follows it from the system.
bool IsOneComponent(const std::string& name) {
    // The length of 3 is needed because the literal contains a NUL; without it the set would end
    // after the backslash. "a..b" passes, while ".." and "a/b" don't.
    return !name.empty() && name != "." && name != ".." &&
           name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

class FileSystemHierarchyDriver final : public FileHierarchyDriver<File::Error> {
public:
    FileSystemHierarchyDriver(FilePath rootFolder, std::string leafExtension)
        : root(std::move(rootFolder)), extension(std::move(leafExtension)) {}

    std::optional<EntryList> GetEntries(const DirectoryPath& directory) override;

    Connectable<>& GetChangedSignal() override { return changed; }

    Util::Result<Bytes, Error> ReadFile(const LeafPath& path) override;
    bool FileExists(const LeafPath& path) override;
    Status SaveFile(const LeafPath& path, std::span<const std::uint8_t> content) override;
    Status RemoveFile(const LeafPath& path) override;
    Status MoveFile(const LeafPath& from, const LeafPath& to) override;
    std::optional<LeafPath> GetLeafPathForFile(const FilePath& file) override;

    // Sends the signal without looking at the disk; it is up to the listeners to read again.
    void Refresh() override { changed(); }

    std::optional<FileSaveInfo> GetFileSaveInfoForPath(const DirectoryPath& directory) override;

    // The router decides which hierarchies are writable.
    bool IsDirectoryWritable(const DirectoryPath&) override { return true; }

private:
    FilePath GetFolder(const DirectoryPath& directory) const;
    FilePath GetFile(const LeafPath& path) const;
    bool LeadsUpwards(DirectoryPath directory, const String& subfolder) const;
    std::optional<std::string> GetLeafName(const String& fileName) const;

    // An empty path passes, since it stands for the root itself.
    static bool IsBelowRoot(const DirectoryPath& directory) {
        return std::ranges::all_of(directory, IsOneComponent);
    }

    static bool IsBelowRoot(const LeafPath& path) {
        return IsBelowRoot(path.directories) && IsOneComponent(path.name);
    }

    // The error for a path that leads out of the root.
    Error Refuse(const LeafPath& path) const {
        // The path is built just to name the file in the error; nothing is opened.
        return {Error::Open, "A name can't contain / or \\, or be . or ..", GetFile(path)};
    }

    // Listeners look again even if the operation failed.
    Status Announce(Status status) {
        // The operation has already run as the argument of this call, so listeners see its result
        // on disk.
        changed();
        return status;
    }

    const FilePath root;
    const std::string extension;
    Signal<> changed;
};

// Joins the names without checking them, so callers must test IsBelowRoot before they use the
// result on disk.
FilePath FileSystemHierarchyDriver::GetFolder(const DirectoryPath& directory) const {
    FilePath folder = root;
    for (const std::string& name : directory)
        folder = FilePath::Append(folder, String(name));
    return folder;
}

FilePath FileSystemHierarchyDriver::GetFile(const LeafPath& path) const {
    // The extension is appended, not exchanged: with "abc", the name "Pad 1.5" becomes "Pad
    // 1.5.abc".
    return FilePath::Combine(GetFolder(path.directories), String(path.name + "." + extension));
}

// Whether the subfolder is a link to one of the folders around it, which would make the tree endless.
bool FileSystemHierarchyDriver::LeadsUpwards(DirectoryPath directory, const String& subfolder) const {
    const std::string path = FilePath::Append(GetFolder(directory), subfolder).GetText().GetBytes();
    std::error_code ignored;
    // For the directory A/B this compares the subfolder with A/B, then A, then the root. The root
    // is compared before the test for empty, which in turn keeps pop_back from running on an empty
    // path. A comparison that fails with an error counts as no match.
    for (;; directory.pop_back()) {
        if (std::filesystem::equivalent(path, GetFolder(directory).GetText().GetBytes(), ignored))
            return true;
        if (directory.empty())
            return false;
    }
}

std::optional<std::string> FileSystemHierarchyDriver::GetLeafName(const String& fileName) const {
    std::string_view name = fileName.GetView();
    // The match includes the dot and is case-sensitive. With "abc", "Warm.abc" gives "Warm",
    // "Warm.ABC" gives nothing, and ".abc" leaves an empty name, which is refused below.
    if (!name.ends_with("." + extension))
        return {};
    name.remove_suffix(extension.size() + 1);
    return IsOneComponent(std::string(name)) ? std::optional(std::string(name)) : std::nullopt;
}

std::optional<EntryList> FileSystemHierarchyDriver::GetEntries(const DirectoryPath& directory) {
    const FilePath folder = GetFolder(directory);
    // A root that doesn't exist yet is an empty hierarchy, whereas a missing or refused subfolder
    // gives nothing at all.
    if (!IsBelowRoot(directory) || !Util::Folder::Exists(folder))
        return directory.empty() ? std::optional<EntryList>(EntryList()) : std::nullopt;

    EntryList entries;
    std::vector<String> names;
    Util::Folder::GetSubfolders(folder, names);
    // Links back to a surrounding folder are left out, so that walking the tree comes to an end.
    for (const String& name : names)
        if (IsOneComponent(name.GetBytes()) && !LeadsUpwards(directory, name))
            entries.push_back(VyxBase::Hierarchy::Directory{name.GetBytes()});
    Util::Folder::GetFiles(folder, names);
    for (const String& name : names)
        if (auto leaf = GetLeafName(name))
            entries.push_back(VyxBase::Hierarchy::Leaf{std::move(*leaf)});
    // Directories come before leaves, each group in the order in which the folder listing gave it.
    return entries;
}

Util::Result<File::Bytes, File::Error> FileSystemHierarchyDriver::ReadFile(const LeafPath& path) {
    if (!IsBelowRoot(path))
        return Refuse(path);
    return File::ReadWholeFile(GetFile(path));
}

bool FileSystemHierarchyDriver::FileExists(const LeafPath& path) {
    // A refused path counts as a file that doesn't exist.
    return IsBelowRoot(path) && File::Exists(GetFile(path));
}

File::Status FileSystemHierarchyDriver::SaveFile(const LeafPath& path,
                                                 std::span<const std::uint8_t> content) {
    if (!IsBelowRoot(path))
        return Announce(Refuse(path));
    // The folders come first, since a file can't be written into a missing one. If they can't be
    // made, the write isn't tried.
    if (const auto created = Util::Folder::Create(GetFolder(path.directories)); !created)
        return Announce(created.GetError());
    return Announce(File::WriteWholeFile(GetFile(path), content));
}

File::Status FileSystemHierarchyDriver::RemoveFile(const LeafPath& path) {
    return Announce(IsBelowRoot(path) ? File(GetFile(path)).Remove() : Refuse(path));
}

File::Status FileSystemHierarchyDriver::MoveFile(const LeafPath& from, const LeafPath& to) {
    // The error names the path at fault, or the source if both are.
    if (!IsBelowRoot(from) || !IsBelowRoot(to))
        return Announce(Refuse(IsBelowRoot(from) ? to : from));
    return Announce(File::Rename(GetFile(from), GetFile(to)));
}

std::optional<FileSystemHierarchyDriver::LeafPath>
FileSystemHierarchyDriver::GetLeafPathForFile(const FilePath& file) {
    // A file with another extension isn't a leaf, whatever folder it lies in.
    auto name = GetLeafName(file.GetLastComponent());
    if (!name)
        return {};
    LeafPath path{{}, std::move(*name)};
    // Climbs from the file's folder until it meets the root. With the root /P, the file
    // /P/Bass/Warm.abc starts at /P/Bass, notes "Bass", then matches /P and gives the leaf Warm in
    // Bass.
    for (FilePath folder = file.GetParentFolder();; folder = folder.GetParentFolder()) {
        // Links may give one folder several paths.
        std::error_code ignored;
        if (std::filesystem::equivalent(folder.GetText().GetBytes(), root.GetText().GetBytes(), ignored))
            return path;
        // Tested after the comparison, so that a hierarchy whose root is the top of a volume is
        // still found. Without this stop, a file from elsewhere would keep the loop going.
        if (FilePath::IsRoot(folder.GetText()))
            return {};
        // Inserted at the front, because the climb meets the innermost folder first.
        path.directories.insert(path.directories.begin(),
                                FilePath::GetDisplayName(folder.GetText()).GetBytes());
    }
}

std::optional<FileSaveInfo>
FileSystemHierarchyDriver::GetFileSaveInfoForPath(const DirectoryPath& directory) {
    if (!IsBelowRoot(directory))
        return {};
    (void)Util::Folder::Create(root); // file dialogs start there
    // The folder returned may not exist yet; just the root is created above, and a failure to do
    // so is ignored.
    return FileSaveInfo{GetFolder(directory), extension};
}

} // namespace

// The class stays private to this file, so callers depend on the interface alone.
std::unique_ptr<FileHierarchyDriver<File::Error>> MakeFileSystemHierarchyDriver(FilePath root,
                                                                                std::string extension) {
    return std::make_unique<FileSystemHierarchyDriver>(std::move(root), std::move(extension));
}

} // namespace Scrivane
