// The menus of a host window, whose items run by their ids.
#pragma once

#include "Canvas/UI/Native/PopupMenu.h"

#include <memory>
#include <vector>

namespace UI::Native {

// This platform shows no menu bar: it is a model that HandleCommand serves. [main thread]
class Menu : public noncopyable {
public:
    Menu() = default;
    ~Menu();

    // Menus with intoMainMenu share one range of ids, from 1; others keep theirs.
    void AddMenu(std::shared_ptr<PopupMenu> menu, bool intoMainMenu);
    std::shared_ptr<PopupMenu> GetMenu(unsigned index) const; // empty when there is none

    // Runs the first item with that id. False when there is none.
    bool HandleCommand(unsigned id);

    // Called after items were added or removed.
    void RenumberAll();

private:
    static void NumberItems(PopupMenu& menu, unsigned& next);
    static void SetOwner(PopupMenu& menu, Menu* owner);

    std::vector<std::shared_ptr<PopupMenu>> menus;
};

} // namespace UI::Native
