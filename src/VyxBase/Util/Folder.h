// Folders on disk.
#pragma once

#include "VyxBase/Util/File.h"

#include <vector>

namespace Util::Folder {

bool Exists(const FilePath& path);

// Without makeParents, the value says whether the folder was made, rather than found.
Result<bool, File::Error> Create(const FilePath& path, bool makeParents = true);

Result<FileTimes, File::Error> GetModificationTime(const FilePath& path);

// Sorted names of the entries that match a filter with at most one '*', in any letter case. Without a '*',
// names only have to start with the filter.
void GetFiles(const FilePath& folder, std::vector<String>& names, const String& filter = {},
              bool append = false, bool anyKind = false);
void GetSubfolders(const FilePath& folder, std::vector<String>& names, const String& filter = {},
                   bool append = false);

} // namespace Util::Folder
