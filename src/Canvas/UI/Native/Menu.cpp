/*
 * Finds the item that a command id stands for and emits its signal. AddMenu takes a menu in, marks
 * its whole tree with this owner and renumbers the menu bar; HandleCommand later searches the same
 * trees. Ids therefore hold only until the next renumbering.
 */
#include "Canvas/UI/Native/Menu.h"

#include <functional>

namespace UI::Native {

namespace {

// Searches depth first, an item before its submenu. A match without a signal counts as not found,
// so the search goes on elsewhere.
std::shared_ptr<Signal<>> FindSignal(const PopupMenu& menu, unsigned id) {
    for (const auto& item : menu.GetItems()) {
        if (!item.separator && item.id == id)
            return item.signal;
        if (const auto signal = item.submenu ? FindSignal(*item.submenu, id) : nullptr)
            return signal;
    }
    return nullptr;
}

} // namespace

Menu::~Menu() {
    // The menus are shared and may outlive this object, so their pointers to it must go.
    for (const auto& menu : menus)
        SetOwner(*menu, nullptr);
}

void Menu::SetOwner(PopupMenu& menu, Menu* owner) {
    menu.owner = owner;
    for (const auto& item : menu.items)
        if (item.submenu)
            SetOwner(*item.submenu, owner);
}

void Menu::AddMenu(std::shared_ptr<PopupMenu> menu, bool intoMainMenu) {
    menu->inMenuBar = intoMainMenu;
    SetOwner(*menu, this);
    menus.push_back(std::move(menu));
    RenumberAll();
}

std::shared_ptr<PopupMenu> Menu::GetMenu(unsigned index) const {
    return index < menus.size() ? menus[index] : nullptr;
}

bool Menu::HandleCommand(unsigned id) {
    for (const auto& menu : menus) {
        // This copy of the shared pointer keeps the signal alive during Emit, even if a slot
        // deletes the menu.
        if (const auto signal = FindSignal(*menu, id)) {
            signal->Emit(); // which may delete this menu
            return true;
        }
    }
    return false;
}

void Menu::RenumberAll() {
    unsigned next = 1;
    for (const auto& menu : menus)
        if (menu->inMenuBar)
            NumberItems(*menu, next);
}

// Parents come before their submenu: items A, B with C and D below it, and E get 1 to 5.
// Separators use up no number.
void Menu::NumberItems(PopupMenu& menu, unsigned& next) {
    for (auto& item : menu.items) {
        if (item.separator)
            continue;
        item.id = next++;
        if (item.submenu)
            NumberItems(*item.submenu, next);
    }
}

} // namespace UI::Native
