/*
 * Packs the files of several folders into one archive, which is an index followed by the contents.
 * An index entry is a name with its closing zero, then the offset and the size, and an empty name
 * ends the index. All files are collected first, because the offsets depend on the length of the
 * whole index. The archive is written last, so an error before that leaves it untouched.
 */
#include "ResourcePacker.h"

#include "VyxBase/Util/Folder.h"

#include <algorithm>
#include <cerrno>

namespace {

using Util::File;
using Bytes = File::Bytes;

// Keeps offsets and sizes well within the 32 bits they are stored in.
constexpr std::size_t largestArchive = 1'000'000'000;

// Adds the files with their names in the archive.
void Collect(const FilePath& root, const String& folder, std::vector<ResourceFolder>& files) {
    const FilePath path = FilePath::Combine(root, folder);
    std::vector<String> entries;
    Util::Folder::GetFiles(path, entries);
    for (const String& entry : entries) {
        if (!entry.StartsWith("."))
            files.push_back({root, folder + entry});
    }
    Util::Folder::GetSubfolders(path, entries);
    for (const String& entry : entries) {
        if (!entry.StartsWith("."))
            Collect(root, folder + entry + "/", files);
    }
}

// The lowest byte comes first: 258 becomes 2, 1, 0, 0.
void AppendUInt32(Bytes& bytes, std::size_t value) {
    for (int shift = 0; shift < 32; shift += 8)
        bytes.push_back(static_cast<std::uint8_t>(value >> shift));
}

} // namespace

File::Status PackResources(std::span<const ResourceFolder> folders, const FilePath& archive) {
    std::vector<ResourceFolder> files;
    for (const auto& [root, folder] : folders) {
        const FilePath path = FilePath::Combine(root, folder);
        if (!Util::Folder::Exists(path))
            return File::Error(File::Error::Open, "There is no such folder", path);
        Collect(root, folder + "/", files);
    }

    // The name's closing zero, the offset and the size.
    constexpr std::size_t entryOverhead = 1 + 4 + 4;
    // Starts at 1 for the zero that ends the index. With a single file "a/b.png", the data starts
    // at 1 + 7 + 9 = 17, counted from the start of the archive.
    std::size_t dataStart = 1;
    for (const auto& [root, name] : files)
        dataStart += name.GetLength() + entryOverhead;

    Bytes index, data;
    for (const auto& [root, name] : files) {
        const auto content = File::ReadWholeFile(FilePath::Combine(root, name));
        if (!content)
            return content.GetError();
        const Bytes& bytes = content.GetValue();
        index.insert(index.end(), name.GetCString(), name.GetCString() + name.GetLength() + 1);
        AppendUInt32(index, dataStart + data.size());
        AppendUInt32(index, bytes.size());
        data.insert(data.end(), bytes.begin(), bytes.end());
        if (dataStart + data.size() > largestArchive)
            return File::Error(File::Error::Write, "The resources are too large", archive, EFBIG);
    }
    index.push_back(0);
    index.insert(index.end(), data.begin(), data.end());
    return File::WriteWholeFile(archive, index);
}
