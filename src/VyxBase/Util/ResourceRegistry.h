// The resources of the plug-in's bundle by name, such as "UI/StyleSheet.json".
#pragma once

#include "VyxBase/Util/File.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace Util {

// Each resource is read when it is first asked for. Views stay valid until the process ends. [main thread]
class ResourceRegistry : noncopyable {
public:
    using View = std::span<const std::uint8_t>;

    static ResourceRegistry& Instance();

    ResourceRegistry() = default;

    // Loads the archive below the bundle's folder, unless one is loaded already.
    bool LocateResourceArchive(const FilePath& bundleFolder, const String& archiveName = {});

    // A null view when there is no such resource.
    View GetResourceData(const String& name);
    // The archive's own, whatever the override folder holds.
    View GetBuiltInData(const String& name);
    std::vector<String> GetResourceNames() const;

    // While this folder exists, its non-empty files replace the archive's resources of the same names.
    void SetOverrideFolder(const String& path);

    const FilePath& GetOverrideFolder() const { return overrideFolder; }

    // The file that the resources come from; null before it is loaded.
    const FilePath& GetArchivePath() const { return archivePath; }

private:
    using Bytes = File::Bytes;

    struct Entry {
        std::uint32_t offset;
        std::uint32_t size;
        std::unique_ptr<const Bytes> content; // once read
    };

    using Index = std::map<String, Entry>;
    using Version = std::pair<std::filesystem::file_time_type, std::uintmax_t>; // modification time and size

    static bool ReadIndex(File& file, Index& index);
    View GetOverride(const String& name);

    bool loaded = false;
    FilePath archivePath;
    std::unique_ptr<File> archive; // stays open, so that an update of the bundle changes nothing here
    Index index;
    FilePath overrideFolder;
    std::map<String, std::map<Version, Bytes>> overrideVersions; // by name
};

} // namespace Util
