// Ties buttons together, of which one at a time may be chosen.
#pragma once

#include "VyxBase/Util/Object.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <map>

namespace UI {

class Button;

// The buttons belong to others, and don't go before the group.
class ButtonGroup : public Object {
public:
    // The owner deletes the group. One that isn't exclusive only reports clicks.
    ButtonGroup(Object* groupOwner, String groupName, bool isExclusive);

    // Without an id it gets the next one. One that is taken is refused.
    void AddButton(Button* button, checked_value<unsigned> id = {});

    void Select(unsigned id, bool notify);
    // Without a signal; null releases all.
    void SelectButton(Button* button);

    // The id that the user chose.
    Signal<unsigned>& GetSelectionSignal() { return selected; }

    Signal<unsigned>& GetSecondarySignal() { return secondaryClicked; }

protected:
    virtual void OnButtonAdded(Button*, unsigned /*id*/) {}

private:
    void FollowRadioButton(unsigned id, bool notify);

    Signal<unsigned> selected, secondaryClicked;
    std::map<unsigned, Button*> buttons;
    const bool exclusive;
};

} // namespace UI
