// What a new window of the program's own should be like.
#pragma once

#include "Platform/Window/Geometry.h"

#include <optional>
#include <string>

namespace Platform {

class View;

struct WindowSpec {
    Rect rect{}; // of the content, without title bar and border
    std::string title{};

    bool borderless = false;   // above all others
    bool ignoresInput = false; // the mouse acts on what lies below, as with tool tips
    bool utility = false;      // a tool window, such as a palette
    bool resizable = true;
    bool minimizeButton = true;
    bool maximizeButton = true;
    bool closeButton = true;

    std::optional<Size> smallest{};
    std::optional<Size> largest{};
    View* owner = nullptr;
};

} // namespace Platform
