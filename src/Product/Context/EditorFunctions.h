// The editor's functions that the context calls without knowing the toolkit.
#pragma once

#include <functional>

class Plugin;

namespace UI {
class Canvas;
}

namespace OrvelReverb {

// Each may be missing.
struct EditorFunctions {
    std::function<void(UI::Canvas& canvas)> registerViews{};
    // Opens the window that shows all values by key path.
    std::function<void(UI::Canvas& canvas, Plugin& plugin)> openDebugEditor{};
};

} // namespace OrvelReverb
