// What each kind of control is for assistive technology.
#pragma once

#include "Platform/Window/AccessibleControl.h"

#include <optional>
#include <vector>

namespace UI {

class Window;

namespace Native {

// Nothing for windows that only hold others.
std::optional<Platform::AccessibleControl> DescribeControl(Window& window);

// Scrolls a list to its row.
void BringIntoView(Window& row);

// Rows in the order of their list, else the children.
std::vector<Window*> GetContent(Window& window);

} // namespace Native

} // namespace UI
