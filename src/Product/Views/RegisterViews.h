// Makes a canvas ready for the product's views.
#pragma once

namespace UI {
class Canvas;
}

namespace OrvelReverb {

// Registers fonts and the classes that layout files name. Called before the canvas has its first frame.
void RegisterViews(UI::Canvas& canvas);

} // namespace OrvelReverb
