// Sends a command with the help for the window under the mouse.
#pragma once

#include "VyxBase/Util/Types.h"

namespace UI {

class Canvas;
class Window;

// [main thread]
class DynamicHelp : noncopyable {
public:
    explicit DynamicHelp(Canvas& owner) : canvas(owner) {}

    void Tick();

private:
    Canvas& canvas;
    const Window* last = nullptr; // only ever compared
};

} // namespace UI
