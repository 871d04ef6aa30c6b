/*
 * Keeps buttons by number and makes one choice out of their clicks. AddButton connects each kind
 * of button so that a choice ends in Select, which in an exclusive group releases the others
 * before it reports the id. SelectButton is the silent way in from the program. Both loops walk
 * over a copy of the map and test the token, since changing a button may run slots that add
 * buttons or delete the group.
 */
#include "Canvas/UI/Widgets/Buttons/ButtonGroup.h"

#include "Canvas/UI/Widgets/Buttons/MouseOverPixmapButton.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"

#include <utility>

namespace UI {

namespace {

// Sets a button that has a switch of its own; returns false for any other.
bool SetSwitch(Button& button, bool on) {
    auto* const pixmapButton = dynamic_cast<PixmapButton*>(&button);
    if (pixmapButton)
        pixmapButton->SetOn(on);
    return pixmapButton != nullptr;
}

void Release(Button& button) {
    if (auto* radio = dynamic_cast<RadioButton*>(&button)) {
        if (!radio->IsBound()) // otherwise its parameter releases it
            radio->SetSelected(false);
    } else if (!SetSwitch(button, false))
        button.SetPressed(false);
}

void Choose(Button& button) {
    if (auto* radio = dynamic_cast<RadioButton*>(&button))
        radio->SetSelected(true);
    else if (!SetSwitch(button, true))
        button.SetPressed(true);
}

} // namespace

ButtonGroup::ButtonGroup(Object* groupOwner, String groupName, bool isExclusive)
    : Object(std::move(groupName)), exclusive(isExclusive) {
    if (groupOwner)
        SetOwner(groupOwner);
}

void ButtonGroup::AddButton(Button* button, checked_value<unsigned> id) {
    // One more than the highest id, so gaps stay open: after 0 and 5 comes 6.
    const unsigned number = id ? *id : buttons.empty() ? 0 : buttons.rbegin()->first + 1;
    // A refused button has not been touched or connected yet.
    if (!buttons.try_emplace(number, button).second)
        return;
    if (auto* radio = dynamic_cast<RadioButton*>(button)) {
        // A change of selection only releases the others; a choice by the user is reported as
        // well.
        radio->GetSelectionChangedSignal().Connect(*this,
                                                   [this, number] { FollowRadioButton(number, false); });
        radio->GetUserSelectedSignal().Connect(*this, [this, number] { FollowRadioButton(number, true); });
    } else {
        const bool isMouseOver = dynamic_cast<MouseOverPixmapButton*>(button);
        // A latching button stays down after its click, until Select releases it for another.
        button->mode = Button::Mode::Latching;
        if (auto* pixmapButton = dynamic_cast<PixmapButton*>(button)) {
            button->mode = isMouseOver ? Button::Mode::ToggleOnPress : Button::Mode::Momentary;
            // Select sets the switch through SetOn, so the click itself must not toggle it.
            pixmapButton->togglesOnClick = false;
        }
        button->GetClickedSignal().Connect(*this, [this, number] { Select(number, true); });
        if (!isMouseOver)
            button->GetSecondaryClickedSignal().Connect(*this,
                                                        [this, number] { secondaryClicked.Emit(number); });
    }
    OnButtonAdded(button, number);
}

void ButtonGroup::FollowRadioButton(unsigned id, bool notify) {
    // A radio button that has just been released must not be chosen again.
    if (static_cast<RadioButton*>(buttons.at(id))->IsSelected())
        Select(id, notify);
}

void ButtonGroup::Select(unsigned id, bool notify) {
    const auto lifetime = GetToken();
    if (exclusive) {
        for (const auto& [number, button] : std::map(buttons)) {
            if (number != id)
                Release(*button);
            if (lifetime.expired())
                return;
        }
        // Only pixmap and push buttons: all others are selected by their own clicks or parameters.
        if (const auto chosen = buttons.find(id); chosen != buttons.end())
            if (!SetSwitch(*chosen->second, true) && dynamic_cast<PushButton*>(chosen->second))
                chosen->second->SetPressed(true);
    }
    if (notify && !lifetime.expired())
        selected.Emit(id);
}

void ButtonGroup::SelectButton(Button* button) {
    const auto lifetime = GetToken();
    // Looks for the button itself, not its id, and leaves the others alone if the group isn't
    // exclusive.
    for (const auto& [number, member] : std::map(buttons)) {
        if (member == button)
            Choose(*member);
        else if (exclusive)
            Release(*member);
        if (lifetime.expired())
            return;
    }
}

} // namespace UI
