// A menu that a window pops up and waits for, or one of a menu bar.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <memory>
#include <vector>

namespace UI::Native {

class Menu;
class PopupMenu;

struct MenuItemOptions {
    bool checked = false;
    // The shortcut shown beside the label: a key code, 0 for none, and the modifiers of input messages.
    unsigned key = 0;
    unsigned modifiers = 0;
    std::shared_ptr<PopupMenu> submenu{};
    checked_value<unsigned> id{}; // what PopUp returns; unset: the number of items before this one
};

// Indices count separators too; those out of range are ignored. [main thread]
class PopupMenu : public Trackable, public noncopyable {
public:
    struct ItemInfo {
        bool separator = false;
        unsigned id = 0; // as menu bars use it: one more than what PopUp returns, 0 for separators
        String label{""};
        std::shared_ptr<Signal<>> signal{}; // emitted when the user picks the item
        std::shared_ptr<PopupMenu> submenu{};
        bool enabled = true;
        bool checked = false;
        unsigned key = 0;
        unsigned modifiers = 0;
    };

    // Every '&' is dropped from the label, but when there is a "&&" it becomes '&' and single ones stay.
    Signal<>& AddItem(const String& label, const MenuItemOptions& options = {});
    void AddSeparator();
    void RemoveAllItems();

    void SetItemText(unsigned index, const String& text); // drops every '&'
    void SetItemEnabled(unsigned index, bool enabled);
    void SetItemChecked(unsigned index, bool checked);
    void SetItemKeyEquivalent(unsigned index, unsigned key, unsigned modifiers);
    void ClearItemKeyEquivalent(unsigned index);

    const std::vector<ItemInfo>& GetItems() const { return items; }

    // Whether it belongs to a menu bar; PopUp then returns no id.
    bool IsOwned() const { return owner; }

    // Shows the menu at a point of the screen and returns when it has closed: with the id of the picked item,
    // after its signal, or unset. A slot may delete the menu, and the host may have closed the view.
    checked_value<unsigned> PopUp(void* view, Point screenPoint);

private:
    friend class Menu;

    ItemInfo* FindItem(unsigned index);
    void OnItemsChanged();

    std::vector<ItemInfo> items;
    bool inMenuBar = true;
    Menu* owner = nullptr;
};

} // namespace UI::Native
