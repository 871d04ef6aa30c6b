/*
 * Describes a window for assistive technology: its role, name and state, with callbacks to press
 * it or to set it by number or text. DescribeControl lets an AccessibleWindow speak for itself and
 * matches other windows by type to a helper, then adds the tooltip and some attributes. State is
 * copied when the description is made, while the callbacks reach the widget itself and need it to
 * be alive. For walking the windows, GetContent tells what lies inside one, and BringIntoView
 * scrolls to a row of a list.
 */
#include "Canvas/UI/Native/Desktop/AccessibleControls.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/AccessibleWindow.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/Edit.h"
#include "Canvas/UI/Widgets/Entry/ScrubText.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Lists/TreeListItem.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroupBase.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cmath>

namespace UI::Native {

namespace {

using Platform::AccessibleControl;
using Role = Platform::AccessibleRole;

constexpr double keySteps = 100; // from one end of a range to the other

// Names of windows often end with what they are.
std::string GetNameWithout(const Window& window, std::initializer_list<const char*> endings) {
    String name = window.GetName();
    // The order of the endings matters, as each is tried once. With " Edit" before " Text", "Name
    // Text Edit" becomes "Name", but "Name Edit Text" only becomes "Name Edit".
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
    } else if (auto* const box = dynamic_cast<CheckBox*>(&button)) {
        control.role = Role::CheckBox;
        control.isChecked = box->IsChecked();
        control.setText = [box](const std::string& text) {
            // Accepts "true" and "false" in upper or lower case; other text leaves the box as it
            // is.
            const String value = String(text).ToLower();
            if (value == "true" || value == "false")
                box->SetChecked(value == "true");
        };
    } else if (const auto* radio = dynamic_cast<RadioButton*>(&button)) {
        control.role = Role::RadioButton;
        if (const auto* label = radio->GetLabel())
            control.name = label->GetText().GetBytes();
        control.isChecked = radio->IsSelected();
    } else if (const auto* bound = dynamic_cast<ParamView<bool>*>(&button)) {
        // The state comes from the bound parameter, not from whether the button is pressed. This
        // case has to come before the test of the mode, which would read the button.
        control.role = Role::ToggleButton;
        control.isChecked = bound->GetController()->GetValue();
    } else if (button.mode >= Button::Mode::ToggleOnPress) {
        // ToggleOnPress is shown as a check box, the modes after it as toggle buttons.
        control.role = button.mode == Button::Mode::ToggleOnPress ? Role::CheckBox : Role::ToggleButton;
        control.isChecked = button.IsPressed();
    }
    return control;
}

AccessibleControl DescribeComboBox(ComboBox& box) {
    const auto selected = box.GetSelectedIndex();
    std::string name = GetNameWithout(box, {" ComboBox"});
    // The label is only asked if nothing is left of the window's name.
    if (name.empty() && box.GetLabel())
        name = box.GetLabel()->GetText().GetBytes();
    return {.role = Role::ComboBox,
            .name = std::move(name),
            .valueText = selected ? box.GetItems()[*selected].GetBytes() : "No selection",
            .isExpanded = box.IsPopupOpen(),
            .isUsable = !box.GetItems().empty(),
            .press =
                [&box] {
                    // Pressing only opens the list; if it is open already, nothing happens.
                    if (!box.IsPopupOpen())
                        box.OnKeyDown(KeyCode::Enter, 0, false);
                },
            .setText = [&box](const std::string& text) { box.SelectItemByText(String(text)); }};
}

AccessibleControl DescribeEdit(Edit& edit) {
    return {.role = Role::Entry,
            .name = GetNameWithout(edit, {" Edit", " Text"}),
            .valueText = edit.GetText().GetBytes(),
            .press = [&edit] { edit.BeginInlineEdit(); },
            .setText =
                [&edit](const std::string& text) {
                    // Setting the text may run code that destroys the field, so the commit is only
                    // announced if the token is still alive.
                    const auto lifetime = edit.GetToken();
                    edit.SetText(String(text));
                    if (!lifetime.expired())
                        edit.TextCommitted.Emit();
                }};
}

// Only calls set for a text that is a number as a whole.
std::function<void(const std::string&)> SetFromText(std::function<void(double)> set) {
    // The returned function owns its copy of set, so it may outlive this call.
    return [set = std::move(set)](const std::string& text) {
        if (const auto number = String(text).ToDouble())
            set(*number);
    };
}

// Shared by slider groups and scrub texts. The caller's setValue decides how a new value reaches
// the parameter, and both the range and the text setter go through it.
AccessibleControl DescribeParameter(std::string name, Controller::FloatParam& param,
                                    std::function<void(float)> setValue) {
    const auto range = param.GetRange();
    const auto set = [setValue = std::move(setValue)](double value) {
        // A NaN is dropped here, before it can reach the parameter.
        if (!std::isnan(value))
            setValue(static_cast<float>(value));
    };
    // The step is a hundredth of the range, so -60 to 0 gives 0.6. A maximum below the minimum
    // gives 0 instead of a negative step.
    return {.role = Role::Slider,
            .name = std::move(name),
            .isVertical = false,
            .range = AccessibleControl::Range{range.minimum, range.maximum, param.GetValue(), set,
                                              std::max(0., double(range.maximum) - range.minimum) / keySteps},
            .setText = SetFromText(set)};
}

AccessibleControl DescribeSliderGroup(SliderGroupBase& group) {
    const String label = group.GetLabelText();
    return DescribeParameter(label.IsEmpty() ? GetNameWithout(group, {" Slider", " SliderGroup"})
                                             : label.GetBytes(),
                             *group.GetController(), [&group](float value) { group.SetParamValue(value); });
}

AccessibleControl DescribeScrubText(ScrubText& number) {
    auto control = DescribeParameter(number.GetName().GetBytes(), *number.GetController(),
                                     [&number](float value) { number.GetController()->Set(value); });
    // Adds what a plain parameter lacks: the text as it is displayed, and a press that starts
    // typing.
    control.valueText = number.GetDisplayText().GetBytes();
    control.press = [&number] { number.BeginTextEntry(); };
    return control;
}

AccessibleControl DescribeSlider(Slider& slider) {
    // Read once, so that the callback clamps to the same end that the description reports.
    const double last = slider.GetRange();
    const auto set = [&slider, last](double value) {
        // The clamp below would let NaN through, and converting that to unsigned is undefined.
        if (std::isnan(value))
            return;
        // Listeners are told after the move, but only if the slider has survived it.
        const auto lifetime = slider.GetToken();
        slider.SetPosition(static_cast<unsigned>(std::clamp(value, 0.0, last)));
        if (!lifetime.expired())
            slider.userPositionChanged.Emit(slider.GetThumbPosition());
    };
    return {.role = Role::Slider,
            .name = GetNameWithout(slider, {" Slider", " SliderGroup"}),
            .isVertical = slider.orientation == Orientation::Vertical,
            .range = AccessibleControl::Range{0, last, double(slider.GetThumbPosition()), set, 1},
            .setText = [set](const std::string& text) {
                // Text that is no unsigned number changes nothing; a number beyond the end is
                // clamped by set.
                if (const auto position = String(text).ToUnsigned())
                    set(*position);
            }};
}

// The list above the row, and the row's place in it.
std::optional<std::pair<ListBox*, unsigned>> FindInList(const ListBoxItem& row) {
    // A row lies in a content window, and that in the list, so the list is two levels up. A row
    // that is placed otherwise gives nothing.
    const Window* const content = row.GetParent();
    auto* const list = content ? dynamic_cast<ListBox*>(content->GetParent()) : nullptr;
    if (!list)
        return {};
    // The list owns its rows through smart pointers, so their raw pointers are compared with the
    // row.
    const auto found = std::ranges::find(list->GetRows(), &row, &ListBox::Row::get);
    if (found == list->GetRows().end())
        return {};
    return std::pair(list, static_cast<unsigned>(found - list->GetRows().begin()));
}

AccessibleControl DescribeRow(ListBoxItem& row) {
    return {
        .role = Role::RadioButton, .name = row.text.GetBytes(), .isChecked = row.selected, .press = [&row] {
            // The place is looked up when the row is pressed, as it may have changed since the
            // description was made.
            if (const auto place = FindInList(row)) {
                place->first->EnsureItemVisible(place->second);
                place->first->ClickItem(place->second);
            }
        }};
}

AccessibleControl DescribeRow(TreeListItem& row) {
    const TreeNode& node = row.GetNode();
    return {.role = Role::TreeItem,
            .name = node.text.GetBytes(),
            .isSelected = node.selected,
            .isExpanded = node.children.empty() ? std::nullopt : std::optional(!node.collapsed),
            .press = [&row] { row.Clicked.Emit(); }};
}

template <typename T>
bool Describe(Window& window, std::optional<AccessibleControl>& control, AccessibleControl (*describe)(T&)) {
    auto* const found = dynamic_cast<T*>(&window);
    if (found)
        control = describe(*found);
    // True as soon as the type fits, which ends the chain of attempts in DescribeControl.
    return found;
}

} // namespace

std::optional<AccessibleControl> DescribeControl(Window& window) {
    std::optional<AccessibleControl> control;
    // A window of this kind has the last word: if it returns nothing, the other types are not
    // tried, and it counts as a mere holder of others.
    if (auto* const own = dynamic_cast<AccessibleWindow*>(&window))
        control = own->DescribeControl();
    else if (const auto* text = dynamic_cast<Text*>(&window))
        control = AccessibleControl{.role = Role::Label, .name = text->GetText().GetBytes()};
    else
        static_cast<void>(
            Describe(window, control, DescribeEdit) || Describe(window, control, DescribeButton) ||
            Describe(window, control, DescribeSliderGroup) || Describe(window, control, DescribeSlider) ||
            Describe(window, control, DescribeScrubText) || Describe(window, control, DescribeComboBox) ||
            Describe<ListBoxItem>(window, control, DescribeRow) ||
            Describe<TreeListItem>(window, control, DescribeRow));
    if (!control)
        return control;
    // A tooltip that only repeats the name is left out, so that the same text is not given twice.
    if (const String help = window.GetToolTip(); help.GetBytes() != control->name)
        control->help = help.GetBytes();
    // Attributes without a value are left out, so a control with no bound parameter does not carry
    // an empty one.
    for (const auto& [name, value] : {std::pair("VYXBoundParameter", window.GetBoundParameterName()),
                                      {"VYXWindowType", window.GetTypeName()}})
        if (!value.IsEmpty())
            control->attributes.emplace_back(name, value.GetBytes());
    return control;
}

void BringIntoView(Window& row) {
    // Windows other than list rows are left where they are, and so is a row whose list is not
    // found.
    if (const auto* const listed = dynamic_cast<ListBoxItem*>(&row))
        if (const auto place = FindInList(*listed))
            place->first->EnsureItemVisible(place->second);
}

std::vector<Window*> GetContent(Window& window) {
    // Lists and scroll views name their rows and items directly, which skips the windows in
    // between that only serve scrolling. The result points to windows owned elsewhere and is meant
    // for use at once.
    std::vector<Window*> rows;
    if (auto* list = dynamic_cast<ListBox*>(&window)) {
        for (const auto& row : list->GetRows())
            rows.push_back(row.get());
        return rows;
    }
    if (auto* view = dynamic_cast<ScrollView*>(&window)) {
        for (const auto& item : view->GetItems())
            rows.push_back(item.window);
        return rows;
    }
    return window.GetChildren();
}

} // namespace UI::Native
