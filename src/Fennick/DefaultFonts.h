// The fonts of the product's classic windows.
#pragma once

#include "VyxBase/Util/String.h"

namespace UI {

class Canvas;

// Registers the property type "Font" and fills the canvas's normal and large font from a file among the
// resources. Call it before the first frame is made, which would bring fonts of its own.
void InstallDefaultFonts(Canvas* canvas, const String& fontFile);

} // namespace UI
