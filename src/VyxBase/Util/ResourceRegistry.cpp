#include "VyxBase/Util/ResourceRegistry.h"

#include "VyxBase/Util/File.h"
#include "VyxBase/Util/Folder.h"

#include <algorithm>
#include <optional>

namespace Util {

namespace {

using Bytes = File::Bytes;

constexpr std::uint64_t largestArchive = 1'000'000'000;

std::optional<Bytes> ReadArchive(const FilePath& path) {
    const auto size = File(path).GetSize();
    if (!size || *size > largestArchive)
        return {};
    auto content = File::ReadWholeFile(path);
    return content ? std::optional(std::move(content.GetValue())) : std::nullopt;
}

std::uint32_t ReadUInt32(const std::uint8_t* bytes) {
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | std::uint32_t(bytes[3]) << 24;
}

std::int32_t GetVersionOf(const FilePath& path) {
    const auto times = File(path).GetModificationTime();
    return times ? times.GetValue().lastModification : 0;
}

} // namespace

ResourceRegistry& ResourceRegistry::Instance() {
    static ResourceRegistry registry;
    return registry;
}

bool ResourceRegistry::LocateResourceArchive(const FilePath& bundleFolder, const String& archiveName) {
    if (loaded)
        return true;
    const String name = archiveName.IsEmpty() ? String("resources.resembed") : archiveName;
    // A later archive replaces an earlier one, but only if it can be used.
    for (const char* subfolder : {"Contents/Resources/", "Resources/"}) {
        const FilePath path = FilePath::Combine(bundleFolder, subfolder + name);
        auto candidate = ReadArchive(path);
        Index candidateIndex;
        if (!candidate || !ReadIndex(*candidate, candidateIndex))
            continue;
        archive = std::move(*candidate);
        index = std::move(candidateIndex);
        archivePath = path;
        loaded = true;
    }
    return loaded;
}

// Each entry is a name, its NUL, and the offset and the size of its data; a further NUL ends the index.
bool ResourceRegistry::ReadIndex(const Bytes& archive, Index& index) {
    if (archive.empty())
        return true;
    for (auto cursor = archive.begin();;) {
        const auto end = std::find(cursor, archive.end(), 0);
        if (end == archive.end())
            return false;
        if (end == cursor)
            return true;
        if (archive.end() - end < 1 + 8)
            return false;
        const Entry entry{ReadUInt32(&end[1]), ReadUInt32(&end[5])};
        if (std::uint64_t(entry.offset) + entry.size <= archive.size())
            index[String(std::string(cursor, end))] = entry;
        cursor = end + 9;
    }
}

ResourceRegistry::View ResourceRegistry::GetResourceData(const String& name) {
    if (name.IsEmpty())
        return {};
    if (Folder::Exists(overrideFolder)) {
        if (const View view = GetOverride(name); !view.empty())
            return view;
    }
    const auto found = index.find(name);
    if (found == index.end())
        return {};
    return {archive.data() + found->second.offset, found->second.size};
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
    const std::int32_t version = GetVersionOf(path);
    // Old versions stay, since views of them may be in use.
    auto& versions = overrideVersions[name];
    auto found = versions.find(version);
    if (found == versions.end()) {
        auto content = File::ReadWholeFile(path);
        if (!content)
            return {};
        found = versions.emplace(version, std::move(content.GetValue())).first;
    }
    return found->second;
}

} // namespace Util
