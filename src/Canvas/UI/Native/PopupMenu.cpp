/*
 * Keeps the items of a popup menu and turns the platform's pick into a signal and an id. Adding or
 * removing items goes through OnItemsChanged, so that an owning menu bar can renumber. PopUp takes
 * what it needs from the items before it shows the menu and afterwards works from that list alone.
 */
#include "Canvas/UI/Native/PopupMenu.h"

#include "Canvas/UI/Native/Menu.h"
#include "Canvas/UI/Native/PlatformSupport.h"

namespace UI::Native {

namespace {

String MakeLabel(const String& text) {
    return text.Find("&&") ? text.ReplaceAll("&&", "&") : text.ReplaceAll("&", "");
}

// What a pick needs, since anything may happen to the menu while it is open.
struct Choice {
    std::shared_ptr<Signal<>> signal;
    checked_value<unsigned> answer;
};

// Lists an item before those of its submenu. With A, B holding X and Y, and C, the order is A, B,
// X, Y, C, so PopUp takes pick 3 as Y.
void CollectChoices(const PopupMenu& menu, std::vector<Choice>& choices) {
    for (const auto& item : menu.GetItems()) {
        // Stored ids are one too high, so an item with id 3 answers 2. A separator's 0 would wrap
        // around, hence the check first.
        choices.push_back({item.signal, item.separator || menu.IsOwned() ? checked_value<unsigned>()
                                                                         : checked_value(item.id - 1)});
        if (item.submenu)
            CollectChoices(*item.submenu, choices);
    }
}

} // namespace

Signal<>& PopupMenu::AddItem(const String& label, const MenuItemOptions& options) {
    const unsigned id = options.id ? *options.id : static_cast<unsigned>(items.size());
    const auto signal = std::make_shared<Signal<>>();
    items.push_back({.id = id + 1,
                     .label = MakeLabel(label),
                     .signal = signal,
                     .submenu = options.submenu,
                     .checked = options.checked,
                     .key = options.key,
                     .modifiers = options.modifiers});
    if (options.submenu)
        options.submenu->owner = owner;
    OnItemsChanged();
    // The item keeps the signal alive, so the reference lasts at least as long as the item.
    return *signal;
}

void PopupMenu::AddSeparator() {
    items.push_back({.separator = true});
    OnItemsChanged();
}

void PopupMenu::RemoveAllItems() {
    items.clear();
    OnItemsChanged();
}

void PopupMenu::OnItemsChanged() {
    if (owner)
        owner->RenumberAll();
}

PopupMenu::ItemInfo* PopupMenu::FindItem(unsigned index) {
    return index < items.size() ? &items[index] : nullptr;
}

void PopupMenu::SetItemText(unsigned index, const String& text) {
    if (auto* item = FindItem(index))
        item->label = text.ReplaceAll("&", "");
}

void PopupMenu::SetItemEnabled(unsigned index, bool enabled) {
    if (auto* item = FindItem(index))
        item->enabled = enabled;
}

void PopupMenu::SetItemChecked(unsigned index, bool checked) {
    if (auto* item = FindItem(index))
        item->checked = checked;
}

void PopupMenu::SetItemKeyEquivalent(unsigned index, unsigned key, unsigned modifiers) {
    if (auto* item = FindItem(index)) {
        item->key = key;
        item->modifiers = modifiers;
    }
}

void PopupMenu::ClearItemKeyEquivalent(unsigned index) { SetItemKeyEquivalent(index, 0, 0); }

checked_value<unsigned> PopupMenu::PopUp(void* view, Point screenPoint) {
    std::vector<Choice> choices;
    CollectChoices(*this, choices);
    const auto picked = GetPlatformSupportFactory().ShowPopupMenu(view, screenPoint, *this);
    if (!picked || *picked >= choices.size())
        return {};
    // This copy of the pointer keeps the signal alive while its slots run, even if one clears the
    // menu. No member is read after Emit.
    const auto [signal, answer] = choices[*picked];
    if (signal)
        signal->Emit();
    return answer;
}

} // namespace UI::Native
