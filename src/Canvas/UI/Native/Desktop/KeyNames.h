// Shortcuts as menus show them.
#pragma once

#include <string>

namespace UI::Native {

// Such as "Ctrl+Shift+S", for a key code and the modifiers of input messages; empty for no key.
std::string GetKeyName(unsigned keyCode, unsigned modifiers);

} // namespace UI::Native
