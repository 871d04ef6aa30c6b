// What each kind of classic control is for assistive technology.
#pragma once

#include "Platform/Window/AccessibleControl.h"

#include <optional>

namespace UI {
class Window;
}

namespace UI::Native {

// Nothing for windows that only hold others.
std::optional<Platform::AccessibleControl> DescribeControl(Window& window);

} // namespace UI::Native
