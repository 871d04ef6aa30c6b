/*
 * Turns an alert into a menu, with the text wrapped by measured width into disabled items, then a
 * separator and an item for each button, and works out a place for it near the owner's middle.
 */
#include "Platform/Window/AlertMenu.h"

#include "Platform/Window/Desktop.h"

#include <algorithm>
#include <string_view>

namespace Platform {

namespace {

constexpr float mostWidth = 420; // of a line
constexpr float padding = 12;    // of the menu

// Where the first line ends: at a break, or before the word that doesn't fit.
std::size_t FindLineEnd(const Graphics::Font& font, std::string_view text) {
    const std::size_t lineBreak = std::min(text.find('\n'), text.size());
    // The first word is taken without being measured, so one that is wider than the limit still
    // gets a line of its own.
    std::size_t end = std::min(text.find(' '), lineBreak);
    while (end < lineBreak) {
        const std::size_t next = std::min(text.find(' ', end + 1), lineBreak);
        if (font.MeasureText(std::string(text.substr(0, next))) > mostWidth)
            break;
        end = next;
    }
    return end;
}

} // namespace

AlertMenu::AlertMenu(Desktop& desktop, Rect owner, const AlertSpec& alert) {
    const Graphics::Font& font = desktop.GetFont();
    float width = 0;
    for (std::string_view rest = alert.text; !rest.empty();) {
        const std::size_t end = FindLineEnd(font, rest);
        menu.push_back({.label = std::string(rest.substr(0, end)), .enabled = false});
        width = std::max(width, font.MeasureText(menu.back().label));
        // Drops the space or break that ended the line. The last line has none after it, so the
        // count is kept within the text.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    menu.push_back({.separator = true});
    // Has to loop by reference: a button's index is its distance from the vector's first element.
    for (const std::string& button : alert.buttons)
        menu.push_back({.label = button, .id = unsigned(&button - alert.buttons.data())});
    if (alert.buttons.empty())
        menu.push_back({.label = "OK"});
    at = {owner.x + owner.width / 2 - int(width / 2 + padding), owner.y + owner.height / 3};
}

} // namespace Platform
