// Draws the editor with a preset, as the README shows it. No screen is needed.
#pragma once

#include "Platform/Window/MemoryView.h"

namespace Tools {

// At scale 2, after music of that length. The bundle's path ends with a slash. Throws when the preset doesn't
// load.
Platform::MemoryView::Picture DrawEditor(const char* bundle, int milliseconds);

// As PNG. False when the file can't be written.
bool Write(const Platform::MemoryView::Picture& picture, const char* file);

} // namespace Tools
