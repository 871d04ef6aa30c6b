// Builds the resource archive of the plug-in's bundle.
#pragma once

#include "VyxBase/Util/File.h"

#include <span>

// Packs every file below the root's given folders under its path relative to the root; hidden ones are left
// out.
Util::File::Status PackResources(const FilePath& root, std::span<const String> folders,
                                 const FilePath& archive);
