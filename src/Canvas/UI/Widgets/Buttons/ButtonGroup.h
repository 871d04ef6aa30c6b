// A group of buttons, of which one at a time can be chosen.
#pragma once

#include "VyxBase/Util/Object.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <map>

namespace UI {

class Button;

// The buttons belong to others. Don't use the group once one of them is gone.
class ButtonGroup : public Object {
public:
    // The owner deletes the group. A group that isn't exclusive only reports clicks.
    ButtonGroup(Object* groupOwner, String groupName, bool isExclusive);

    // Without an id the button gets the next one. A button whose id is taken is refused.
    void AddButton(Button* button, checked_value<unsigned> id = {});

    void Select(unsigned id, bool notify);
    // Emits no signal. In an exclusive group null releases all but radio buttons with a parameter.
    void SelectButton(Button* button);

    // Emits the id that the user chose.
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
