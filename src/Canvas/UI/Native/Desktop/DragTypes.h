// The names of dragged data's types, as windows and as other programs know them.
#pragma once

#include "VyxBase/Util/String.h"

#include <string>

namespace UI::Native {

// "String" is plain text; other names of ours get a prefix for other programs, foreign types keep their
// names.
std::string PasteboardTypeForTypeName(const String& name);
String TypeNameForPasteboardType(const std::string& type);

} // namespace UI::Native
