// The types under which a loaded-file manager hands out its operations by key.
#pragma once

#include "Presets/FileHierarchyDriver.h"

#include <functional>

// Key-value coding holds a pointer to each, which lives as long as the manager.
namespace Scrivane::LoadedFileActions {

using VyxBase::Hierarchy::DirectoryPath;
using VyxBase::Hierarchy::LeafPath;

// A failure gives its reason, in words for the user.
using Outcome = Util::Result<void, String>;

using LoadFile = std::function<Outcome(const LeafPath&)>;
using SaveDataAsFile = std::function<Outcome(const LeafPath&)>;
using SaveDataToDisk = std::function<Outcome(const FilePath&)>;
using RenameFile = std::function<Outcome(const std::string& newName)>;
using RemoveFile = std::function<Outcome()>;
using GetFileSaveInfoForPath = std::function<std::optional<FileSaveInfo>(const DirectoryPath&)>;
using IsDirectoryWritable = std::function<bool(const DirectoryPath&)>;

} // namespace Scrivane::LoadedFileActions
