// Where the plug-in, its shared data and the user's files are.
#pragma once

#include "VyxBase/Util/FilePath.h"

#include <vector>

// Folders come in folder form. [any thread]
namespace Util {

// The bundle that holds this code, or the folder around the bundle. Outside of a bundle the folder of the
// code.
String GetPluginBundlePath(bool bundleItself = true);
String GetBundlePath(const FilePath& code, bool bundleItself = true); // of other code

FilePath GetUserApplicationSupportFolder();
FilePath GetSharedApplicationSupportFolder();
// A folder that an installation has put into the user's application support folder or a shared one. If
// none has it, where it should be.
FilePath FindInstalledFolder(const String& name);
FilePath GetUserDocumentsFolder(); // null for a user without a home, as the next one
// A folder among the user's documents. One in "Documents" stays in use, even if the desktop's folder has
// another name.
FilePath FindDocumentsSubfolder(const String& name);
std::vector<FilePath> GetFontFolders();

} // namespace Util
