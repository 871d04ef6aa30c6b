// The types under which a loaded-file manager hands out its operations by key.
#pragma once

#include "Presets/FileHierarchyDriver.h"

#include <functional>

// Key-value coding holds a pointer to each, which lives as long as the manager.
namespace Scrivane::LoadedFileActions {

using VyxBase::Hierarchy::DirectoryPath;
using VyxBase::Hierarchy::LeafPath;

using LoadFile = std::function<void(const LeafPath&)>;
using SaveDataAsFile = std::function<void(const LeafPath&)>;
using SaveDataToDisk = std::function<void(const FilePath&)>;
using RenameFile = std::function<void(const std::string& newName)>;
using RemoveFile = std::function<void()>;
using GetFileSaveInfoForPath = std::function<std::optional<FileSaveInfo>(const DirectoryPath&)>;
using IsDirectoryWritable = std::function<bool(const DirectoryPath&)>;

} // namespace Scrivane::LoadedFileActions
