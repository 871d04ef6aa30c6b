// Lets the help follow the mouse, for whoever handles the command.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Types.h"

namespace UI {

class Canvas;
class Window;

// [main thread]
class DynamicHelp : noncopyable {
public:
    explicit DynamicHelp(Canvas& owner) : canvas(owner) {}

    void Tick();

    // The deepest window at this point of its frame that has a help layout key.
    static Window* Find(Window& window, Point point);

private:
    Canvas& canvas;
    const Window* last = nullptr; // only ever compared
};

} // namespace UI
