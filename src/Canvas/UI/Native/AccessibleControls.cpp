#include "Canvas/UI/Native/AccessibleControls.h"

#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

namespace UI::Native {

namespace {

using Platform::AccessibleControl;
using Role = Platform::AccessibleRole;

constexpr unsigned activationKey = 4096;

// Names of windows often end with what they are.
std::string GetNameWithout(const Window& window, std::initializer_list<const char*> endings) {
    String name = window.GetName();
    for (const String ending : endings)
        if (name.EndsWith(ending, false))
            name = name.Left(name.GetLength() - ending.GetLength());
    return name.GetBytes();
}

AccessibleControl DescribeButton(Button& button) {
    AccessibleControl control{.role = Role::PushButton,
                              .name = GetNameWithout(button, {" Button"}),
                              .press = [&button] { button.SimulateClick(); }};
    if (dynamic_cast<PushButton*>(&button)) {
        control.name = GetNameWithout(button, {" PushButton", " Button"});
    } else if (const auto* box = dynamic_cast<CheckBox*>(&button)) {
        control.role = Role::CheckBox;
        control.isChecked = box->IsChecked();
    } else if (const auto* radio = dynamic_cast<RadioButton*>(&button)) {
        control.role = Role::RadioButton;
        if (const auto* label = radio->GetLabel())
            control.name = label->GetText().GetBytes();
        control.isChecked = radio->IsSelected();
    } else if (button.mode >= Button::Mode::ToggleOnPress) {
        control.role = Role::ToggleButton;
        control.isChecked = button.IsPressed();
    }
    return control;
}

AccessibleControl DescribeComboBox(ComboBox& box) {
    const auto selected = box.GetSelectedIndex();
    return {.role = Role::ComboBox,
            .name = GetNameWithout(box, {" ComboBox"}),
            .valueText = selected ? box.GetItems()[*selected].GetBytes() : "No selection",
            .press = [&box] {
                if (!box.IsPopupOpen())
                    box.OnKeyDown(activationKey, 0, false);
            }};
}

} // namespace

std::optional<AccessibleControl> DescribeControl(Window& window) {
    std::optional<AccessibleControl> control;
    if (auto* const button = dynamic_cast<Button*>(&window))
        control = DescribeButton(*button);
    else if (auto* const box = dynamic_cast<ComboBox*>(&window))
        control = DescribeComboBox(*box);
    else if (const auto* text = dynamic_cast<Text*>(&window))
        control = AccessibleControl{.role = Role::Label, .name = text->GetText().GetBytes()};
    if (control)
        control->help = window.GetToolTip().GetBytes();
    return control;
}

} // namespace UI::Native
