// Makes a canvas ready for the product's views.
#pragma once

namespace UI {
class Canvas;
}

namespace OrvelReverb {

// Fonts, and the classes that layout files name. Before the canvas's first frame.
void RegisterViews(UI::Canvas& canvas);

} // namespace OrvelReverb
