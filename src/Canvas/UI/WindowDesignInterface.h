// How design tools and layout files see a classic window.
#pragma once

#include "Canvas/UI/Window.h"
#include "Fennick/DesignInterface.h"

namespace UI {

// What all windows have in common, those behind toolkit views too. Lives as long as its window, which
// may be null.
class WindowDesignInterface : public Fennick::DesignInterface {
public:
    explicit WindowDesignInterface(Window* designedWindow) : window(designedWindow) {}

    Window* GetWindow() const { return window; }

protected:
    Window* const window;
};

} // namespace UI
