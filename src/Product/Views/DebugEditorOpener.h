// Opens the window that shows all values of an instance.
#pragma once

#include <functional>

class Plugin;

namespace UI {
class Canvas;
}

namespace OrvelReverb {

// Call the function only while the editor is open. It keeps the window until the next call opens another one.
std::function<void(UI::Canvas& canvas, Plugin& plugin)> MakeDebugEditorOpener();

} // namespace OrvelReverb
