// The names of dragged data's types, as windows and as other programs know them.
#pragma once

#include "VyxBase/Util/String.h"

#include <string>

namespace UI::Native {

// "String" is plain text; our other names get a prefix for other programs, foreign types keep theirs.
std::string PasteboardTypeForTypeName(const String& name);
String TypeNameForPasteboardType(const std::string& type);

} // namespace UI::Native
