/*
 * Finds the archive below a bundle's folder, reads its index into memory, and then serves the data
 * of single entries by name. LocateResourceArchive has to succeed before the archive can deliver
 * anything; until then the index is empty. GetResourceData asks the override folder first and
 * falls back to the archive through GetBuiltInData. Both paths cache what they read and return
 * views into those caches, which is why nothing is removed from them.
 */
#include "VyxBase/Util/ResourceRegistry.h"

#include "VyxBase/Util/File.h"
#include "VyxBase/Util/Folder.h"

#include <algorithm>
#include <optional>

namespace Util {

namespace {

constexpr std::uint64_t largestArchive = 1'000'000'000;
constexpr std::uint64_t firstIndexPart = 0x4000; // enough for some hundred names

std::uint32_t ReadUInt32(const std::uint8_t* bytes) {
    // Little-endian: the bytes 01 02 00 00 give 0x0201. The last byte is widened first, since
    // shifting it by 24 as an int could reach the sign bit.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | std::uint32_t(bytes[3]) << 24;
}

} // namespace

ResourceRegistry& ResourceRegistry::Instance() {
    static ResourceRegistry registry;
    return registry;
}

bool ResourceRegistry::LocateResourceArchive(const FilePath& bundleFolder, const String& archiveName) {
    // Only a success is remembered, so after a failure the search can be repeated with another
    // folder.
    if (loaded)
        return true;
    const String name = archiveName.IsEmpty() ? String("resources.resembed") : archiveName;
    // A later archive replaces an earlier one, but only if it can be used.
    for (const char* subfolder : {"Contents/Resources/", "Resources/"}) {
        const FilePath path = FilePath::Combine(bundleFolder, subfolder + name);
        auto candidate = std::make_unique<File>(path);
        Index candidateIndex;
        if (!candidate->Open(File::OpenMode::Read) || !ReadIndex(*candidate, candidateIndex))
            continue;
        archive = std::move(candidate);
        index = std::move(candidateIndex);
        archivePath = path;
        loaded = true;
    }
    return loaded;
}

// Each entry is a name, its NUL, and the offset and the size of its data; a further NUL ends the index.
bool ResourceRegistry::ReadIndex(File& file, Index& index) {
    const auto size = file.GetSize();
    if (!size || *size > largestArchive)
        return false;
    // An empty file counts as a usable archive without resources.
    if (*size == 0)
        return true;
    Bytes start(static_cast<std::size_t>(std::min(*size, firstIndexPart)));
    for (;;) {
        if (!file.Seek(0) || !file.Read(start.data(), static_cast<std::uint32_t>(start.size())))
            return false;
        // Each round parses from the beginning again, so the entries of the shorter round have to
        // go.
        index.clear();
        auto cursor = start.begin();
        // The step of 9 skips the NUL and two numbers of 4 bytes. For the name "a" at 0, the NUL
        // is at 1, the offset at 2, the size at 6, and the next name at 10.
        for (auto end = cursor; (end = std::find(cursor, start.end(), 0)) != start.end(); cursor = end + 9) {
            if (end == cursor)
                return true;
            // The buffer ends inside this entry. A longer start of the file is needed, as when no
            // NUL is found.
            if (start.end() - end < 1 + 8)
                break;
            Entry entry{ReadUInt32(&end[1]), ReadUInt32(&end[5]), nullptr};
            // An entry that reaches beyond the file is left out. The sum is made in 64 bits, since
            // it could wrap in 32.
            if (std::uint64_t(entry.offset) + entry.size <= *size)
                index[String(std::string(cursor, end))] = std::move(entry);
        }
        // The whole file has been read and the index still has no end, so this is no valid
        // archive.
        if (start.size() == *size)
            return false;
        // The buffer grows from 16,384 bytes to 65,536, then 262,144 and so on, up to the size of
        // the file.
        start.resize(static_cast<std::size_t>(std::min<std::uint64_t>(*size, start.size() * 4)));
    }
}

ResourceRegistry::View ResourceRegistry::GetResourceData(const String& name) {
    if (name.IsEmpty())
        return {};
    if (Folder::Exists(overrideFolder)) {
        if (const View view = GetOverride(name); !view.empty())
            return view;
    }
    return GetBuiltInData(name);
}

ResourceRegistry::View ResourceRegistry::GetBuiltInData(const String& name) {
    const auto found = index.find(name);
    // Entries exist only after an archive was loaded, so archive isn't null below.
    if (found == index.end())
        return {};
    Entry& entry = found->second;
    if (!entry.content) {
        Bytes content;
        content.reserve(entry.size + 1); // an empty resource has an address too
        content.resize(entry.size);
        if (!archive->Seek(entry.offset) || !archive->Read(content.data(), entry.size))
            return {};
        // Stored only after a complete read, so a failed one is tried again at the next request.
        entry.content = std::make_unique<const Bytes>(std::move(content));
    }
    return *entry.content;
}

std::vector<String> ResourceRegistry::GetResourceNames() const {
    std::vector<String> names;
    names.reserve(index.size());
    for (const auto& [name, entry] : index)
        names.push_back(name);
    return names;
}

void ResourceRegistry::SetOverrideFolder(const String& path) {
    overrideFolder = FilePath::AsFolderPath(path);
}

ResourceRegistry::View ResourceRegistry::GetOverride(const String& name) {
    const FilePath path = FilePath::Combine(overrideFolder, name);
    const std::filesystem::path file = path.GetPath().GetBytes();
    // With an error code these calls don't throw; a file that can't be examined gets their error
    // values as its version.
    std::error_code missing;
    const Version version(std::filesystem::last_write_time(file, missing),
                          std::filesystem::file_size(file, missing));
    // Old versions stay, since views of them may be in use.
    auto& versions = overrideVersions[name];
    auto found = versions.find(version);
    if (found == versions.end()) {
        auto content = File::ReadWholeFile(path);
        if (!content)
            return {};
        // Elements of a std::map stay where they are when others are added, so earlier views keep
        // pointing to their bytes.
        found = versions.emplace(version, std::move(content.GetValue())).first;
    }
    return found->second;
}

} // namespace Util
