// Draws the editor for the README, and for a test of what that doesn't show. No screen is needed.
#pragma once

#include "Platform/Window/MemoryView.h"

namespace Tools {

enum class EditorState {
    Preset,
    PartsOff, // a tail and the first equaliser; the shaper is on, and the pre-delay follows the tempo
};

// At scale 2, after music of that length. The bundle's path ends with a slash. Throws when the preset doesn't
// load.
Platform::MemoryView::Picture DrawEditor(const char* bundle, EditorState state, int milliseconds);

// As PNG. False when the file can't be written.
bool Write(const Platform::MemoryView::Picture& picture, const char* file);

} // namespace Tools
