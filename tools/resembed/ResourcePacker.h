// Builds the resource archive of the plug-in's bundle.
#pragma once

#include "VyxBase/Util/File.h"

#include <span>

struct ResourceFolder {
    FilePath root;
    String name; // below the root
};

// Packs every file in the folders under its path relative to the root; hidden ones are left out.
Util::File::Status PackResources(std::span<const ResourceFolder> folders, const FilePath& archive);
