/*
 * Turns a window into a description for assistive technology: a role, a name, a state or value,
 * and callbacks that act on the window. DescribeControl tries the widget types in turn and hands
 * the first match to a helper, which copies the present state out of the widget. The callbacks
 * keep a reference to the widget instead, so they may only be called while it exists. A window of
 * another type gives no description.
 */
#include "Canvas/UI/Native/AccessibleControls.h"

#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/Edit.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroupBase.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cmath>

namespace UI::Native {

namespace {

using Platform::AccessibleControl;
using Role = Platform::AccessibleRole;

constexpr unsigned activationKey = 4096;

// Names of windows often end with what they are.
std::string GetNameWithout(const Window& window, std::initializer_list<const char*> endings) {
    String name = window.GetName();
    // Each ending is tried once on what the earlier ones left: with " PushButton" and " Button",
    // "Load Button PushButton" becomes "Load". A window called just "Button" keeps its name,
    // because the endings begin with a space.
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
        // The label's text replaces the window's name; without a label the shortened name stays.
        if (const auto* label = radio->GetLabel())
            control.name = label->GetText().GetBytes();
        control.isChecked = radio->IsSelected();
    } else if (button.mode >= Button::Mode::ToggleOnPress) {
        // The test relies on the order of Button::Mode: ToggleOnPress and the modes after it count
        // as toggles, so a mode added there is shown with a checked state.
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
                // An open popup is left alone, so pressing again does not send the key a second
                // time.
                if (!box.IsPopupOpen())
                    box.OnKeyDown(activationKey, 0, false);
            }};
}

AccessibleControl DescribeEdit(Edit& edit) {
    return {.role = Role::Entry,
            .name = GetNameWithout(edit, {" Edit"}),
            .valueText = edit.GetText().GetBytes(),
            .press = [&edit] { edit.BeginInlineEdit(); }};
}

AccessibleControl DescribeSliderGroup(SliderGroupBase& group) {
    const auto range = group.GetController()->GetRange();
    const auto set = [&group](double value) {
        if (!std::isnan(value))
            group.SetParamValue(static_cast<float>(value));
    };
    const String label = group.GetLabelText();
    return {.role = Role::Slider,
            .name = label.IsEmpty() ? group.GetName().GetBytes() : label.GetBytes(),
            .range = AccessibleControl::Range{range.minimum, range.maximum, group.GetController()->GetValue(),
                                              set}};
}

AccessibleControl DescribeSlider(Slider& slider) {
    const auto set = [&slider](double value) {
        const double last = slider.GetRange();
        // NaN has to go before the clamp, which would pass it through to a conversion to unsigned
        // that is undefined.
        if (std::isnan(value))
            return;
        // Setting the position may run code that destroys the slider, so the signal is only
        // emitted if the token is still alive.
        const auto lifetime = slider.GetToken();
        // With a range of 10, a value of 12.7 gives 10, 3.9 gives 3 and -2 gives 0.
        slider.SetPosition(static_cast<unsigned>(std::clamp(value, 0.0, last)));
        if (!lifetime.expired())
            slider.userPositionChanged.Emit(slider.GetThumbPosition());
    };
    return {.role = Role::Slider,
            .name = GetNameWithout(slider, {" Slider"}),
            .range = AccessibleControl::Range{0, static_cast<double>(slider.GetRange()),
                                              static_cast<double>(slider.GetThumbPosition()), set}};
}

} // namespace

std::optional<AccessibleControl> DescribeControl(Window& window) {
    std::optional<AccessibleControl> control;
    if (auto* const button = dynamic_cast<Button*>(&window))
        control = DescribeButton(*button);
    else if (auto* const box = dynamic_cast<ComboBox*>(&window))
        control = DescribeComboBox(*box);
    else if (auto* const edit = dynamic_cast<Edit*>(&window))
        control = DescribeEdit(*edit);
    else if (auto* const group = dynamic_cast<SliderGroupBase*>(&window))
        control = DescribeSliderGroup(*group);
    else if (auto* const slider = dynamic_cast<Slider*>(&window))
        control = DescribeSlider(*slider);
    else if (const auto* text = dynamic_cast<Text*>(&window))
        control = AccessibleControl{.role = Role::Label, .name = text->GetText().GetBytes()};
    // The tooltip is added here for whichever kind matched, so the helpers leave the help text
    // unset.
    if (control)
        control->help = window.GetToolTip().GetBytes();
    return control;
}

} // namespace UI::Native
