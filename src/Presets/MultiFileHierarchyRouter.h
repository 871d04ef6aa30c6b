// Joins several hierarchies into one: each named one is a directory at the top, beside what the default
// hierarchy has there.
#pragma once

#include "Presets/FileHierarchyDriver.h"
#include "Presets/MultiFileHierarchyError.h"
#include "VyxBase/Util/ErrorVariant.h"

#include <map>
#include <memory>

namespace Scrivane {

// Resolves a path in the joined hierarchy through FindRoute to the hierarchy that owns it and the
// path that hierarchy knows, then hands the call to its driver. SaveFile, RemoveFile and MoveFile
// do so inside Write, which checks the permission and converts the driver's error. Calls that name
// no joined path, such as Refresh, go over the hierarchies themselves. A caller finds either a
// driver's SubError or the router's own MultiFileHierarchyError in the returned Error.
template <typename SubError>
class MultiFileHierarchyRouter final
    : public FileHierarchyDriver<Util::ErrorVariant<SubError, MultiFileHierarchyError>> {
    using Base = FileHierarchyDriver<Util::ErrorVariant<SubError, MultiFileHierarchyError>>;

public:
    using typename Base::Bytes;
    using typename Base::DirectoryPath;
    using typename Base::Error;
    using typename Base::LeafPath;
    using typename Base::Status;
    using EntryList = VyxBase::Hierarchy::EntryList;

    // The driver must not be null, as the constructor already connects to its signal.
    struct FileHierarchyWithMetadata {
        std::shared_ptr<FileHierarchyDriver<SubError>> driver;
        // Checked by the router before it writes; false blocks saving, removing and moving, while
        // reading still works.
        bool writable;
        std::optional<FileSaveInfo> saveInfo = {}; // for all its directories, in place of the driver's
    };

    using SubHierarchies = std::map<std::string, FileHierarchyWithMetadata>;

    MultiFileHierarchyRouter(SubHierarchies named, std::optional<FileHierarchyWithMetadata> rest)
        : subHierarchies(std::move(named)), defaultHierarchy(std::move(rest)) {
        // One signal serves for all, so listeners learn that something changed but not in which
        // hierarchy.
        ForEachHierarchy([this](auto& hierarchy) { hierarchy.driver->GetChangedSignal().Connect(changed); });
    }

    std::optional<EntryList> GetEntries(const DirectoryPath& directory) override {
        if (!directory.empty()) {
            const auto route = FindRoute(directory);
            return route ? route.owner->driver->GetEntries(route.directory) : std::nullopt;
        }
        // The top exists even without a default hierarchy, so a default that is absent or gives no
        // entries counts as empty, not as a failure. With "A" and "B" named and a file x in the
        // default, the result is x, A, B.
        EntryList entries;
        if (defaultHierarchy)
            entries = defaultHierarchy->driver->GetEntries({}).value_or(EntryList());
        for (const auto& [name, hierarchy] : subHierarchies)
            entries.push_back(VyxBase::Hierarchy::Directory{name});
        return entries;
    }

    Connectable<>& GetChangedSignal() override { return changed; }

    Util::Result<Bytes, Error> ReadFile(const LeafPath& path) override {
        const auto route = FindRoute(path.directories);
        if (!route)
            return Error(MultiFileHierarchyError(MultiFileHierarchyError::NotFound));
        auto content = route.owner->driver->ReadFile(route.GetLeaf(path));
        if (!content)
            return Error(content.GetError());
        return std::move(content.GetValue());
    }

    bool FileExists(const LeafPath& path) override {
        const auto route = FindRoute(path.directories);
        return route && route.owner->driver->FileExists(route.GetLeaf(path));
    }

    Status SaveFile(const LeafPath& path, std::span<const std::uint8_t> content) override {
        return Write(path,
                     [&](auto& driver, const LeafPath& leaf) { return driver.SaveFile(leaf, content); });
    }

    Status RemoveFile(const LeafPath& path) override {
        return Write(path, [](auto& driver, const LeafPath& leaf) { return driver.RemoveFile(leaf); });
    }

    // Moves files only within one hierarchy.
    Status MoveFile(const LeafPath& from, const LeafPath& to) override {
        const auto target = FindRoute(to.directories);
        if (!target)
            return Error(MultiFileHierarchyError(MultiFileHierarchyError::NotFound));
        // Owners can be compared by address because FindRoute points at the stored hierarchies,
        // not at copies. A source without an owner passes here and gets NotFound from Write.
        if (const auto source = FindRoute(from.directories); source && source.owner != target.owner)
            return Error(MultiFileHierarchyError(MultiFileHierarchyError::NotWritable));
        // Write checks only the source's owner, which by now is also the target's, so the target
        // needs no check of its own.
        return Write(from, [&](auto& driver, const LeafPath& leaf) {
            return driver.MoveFile(leaf, target.GetLeaf(to));
        });
    }

    std::optional<LeafPath> GetLeafPathForFile(const FilePath& file) override {
        // The first hierarchy that knows the file wins, in the order of the names; the default is
        // asked last.
        for (const auto& [name, hierarchy] : subHierarchies) {
            if (auto path = hierarchy.driver->GetLeafPathForFile(file)) {
                // The driver's path starts at its own top, so the name that FindRoute would strip
                // goes back in front: {"a"} found in "Lib" becomes {"Lib", "a"}.
                path->directories.insert(path->directories.begin(), name);
                return path;
            }
        }
        return defaultHierarchy ? defaultHierarchy->driver->GetLeafPathForFile(file) : std::nullopt;
    }

    void Refresh() override {
        ForEachHierarchy([](auto& hierarchy) { hierarchy.driver->Refresh(); });
    }

    std::optional<FileSaveInfo> GetFileSaveInfoForPath(const DirectoryPath& directory) override {
        const auto route = FindRoute(directory);
        if (!route)
            return {};
        return route.owner->saveInfo ? route.owner->saveInfo
                                     : route.owner->driver->GetFileSaveInfoForPath(route.directory);
    }

    // One flag holds for the whole hierarchy and its driver isn't asked. A path without an owner
    // is not writable.
    bool IsDirectoryWritable(const DirectoryPath& directory) override {
        const auto route = FindRoute(directory);
        return route && route.owner->writable;
    }

private:
    // Points into the router's own members, so it is meant for use within one call.
    struct Route {
        const FileHierarchyWithMetadata* owner = nullptr; // null: no hierarchy has this path
        DirectoryPath directory = {};                     // as the owner knows it

        explicit operator bool() const { return owner; }

        // Takes only the name from the path, so it has to be given the path whose directories led
        // to this route.
        LeafPath GetLeaf(const LeafPath& path) const { return {directory, path.name}; }
    };

    // The first directory alone decides. With "Lib" named, {"Lib", "a"} leads to that hierarchy as
    // {"a"}, while {"x", "a"} and the empty path go to the default unchanged. A name hides a
    // directory of the default that is called the same.
    Route FindRoute(const DirectoryPath& directory) const {
        if (!directory.empty())
            if (const auto found = subHierarchies.find(directory.front()); found != subHierarchies.end())
                return {&found->second, DirectoryPath(directory.begin() + 1, directory.end())};
        return defaultHierarchy ? Route{&*defaultHierarchy, directory} : Route();
    }

    // The driver is called only once an owner is found and writable, so a refused operation
    // changes nothing.
    template <typename Operation>
    Status Write(const LeafPath& path, Operation operation) {
        const auto route = FindRoute(path.directories);
        if (!route)
            return Error(MultiFileHierarchyError(MultiFileHierarchyError::NotFound));
        if (!route.owner->writable)
            return Error(MultiFileHierarchyError(MultiFileHierarchyError::NotWritable));
        const auto status = operation(*route.owner->driver, route.GetLeaf(path));
        // The driver's error is a SubError and has to be wrapped in the router's Error, so the
        // status can't be returned as it is.
        return status ? Status() : Status(Error(status.GetError()));
    }

    template <typename Operation>
    void ForEachHierarchy(Operation operation) {
        for (auto& [name, hierarchy] : subHierarchies)
            operation(hierarchy);
        if (defaultHierarchy)
            operation(*defaultHierarchy);
    }

    SubHierarchies subHierarchies;
    std::optional<FileHierarchyWithMetadata> defaultHierarchy;
    Signal<> changed;
};

} // namespace Scrivane
