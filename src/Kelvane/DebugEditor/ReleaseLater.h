// Lets views go that may be in the middle of a click.
#pragma once

#include <memory>

namespace UI {
class Canvas;
}

namespace KelvaneAudio {

// Releases the object in the next pass of the run loop, as UI code of the canvas, if there is one.
void ReleaseLater(std::shared_ptr<void> object, const UI::Canvas* canvas);

} // namespace KelvaneAudio
