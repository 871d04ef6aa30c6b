// What a pop-up menu shows.
#pragma once

#include <string>
#include <vector>

namespace Platform {

struct MenuItem {
    std::string label{};
    unsigned id = 0;       // returned when the user picks the item; ids may repeat
    std::string keyText{}; // the shortcut's name at the right, such as "Ctrl+S"
    bool separator = false;
    bool enabled = true;
    bool checked = false;
    std::vector<MenuItem> submenu{}; // an item with one can't be picked itself
};

using Menu = std::vector<MenuItem>;

} // namespace Platform
