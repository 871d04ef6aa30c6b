// What the context does with the editor's toolkit, which it may not know itself.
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
    // The window that shows all values by key path.
    std::function<void(UI::Canvas& canvas, Plugin& plugin)> openDebugEditor{};
};

} // namespace OrvelReverb
