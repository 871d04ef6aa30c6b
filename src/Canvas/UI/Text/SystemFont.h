// Finds the installed font that a description means.
#pragma once

#include "Platform/Graphics/SystemFonts.h"
#include "VyxBase/Util/FilePath.h"

#include <optional>

namespace UI {

struct FontDescription;

// Searches by PostScript name first, then by family, and in the end takes any font of the system; nothing
// only if it has none. A font file that a description names can be found by its names from then on.
std::optional<Platform::Graphics::SystemFont> FindSystemFont(const FontDescription& description);

// Null when the file is gone.
FilePath GetSystemFontFileLocation(const Platform::Graphics::SystemFont& font, String& postScriptName);

// "<name> Bold Italic.ttf" in the folders for fonts; null when there is none.
String FindFontFile(const String& name, bool bold, bool italic);

} // namespace UI
