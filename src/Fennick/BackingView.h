// The classic window behind a toolkit view: paints it, and hands it its input.
#pragma once

#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"

#include <cstdint>
#include <memory>

namespace Kelvane {
class View;
}

namespace Fennick {

// The view owns the window, and the window's parent never deletes it.
class BackingView : public UI::Window, public CanFocus {
public:
    BackingView(const String& name, Kelvane::View& backedView);
    ~BackingView() override;
};

} // namespace Fennick
