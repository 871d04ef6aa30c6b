// The fonts that the product's classic windows write with.
#pragma once

namespace UI {

class Canvas;

// Registers the property type "Font" and fills the canvas's normal and large font, before the first frame is
// made: it would bring fonts of its own.
void InstallDefaultFonts(Canvas* canvas);

} // namespace UI
