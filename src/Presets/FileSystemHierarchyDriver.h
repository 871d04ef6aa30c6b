// A folder on disk as a hierarchy: its subfolders, and its files of one extension.
#pragma once

#include "Presets/FileHierarchyDriver.h"
#include "VyxBase/Util/File.h"

#include <memory>

namespace Scrivane {

// The folder needn't exist; saving creates it. Names that would lead out of it are refused.
std::unique_ptr<FileHierarchyDriver<Util::File::Error>> MakeFileSystemHierarchyDriver(FilePath root,
                                                                                      std::string extension);

} // namespace Scrivane
