/*
 * Connects a combo box to one of two sources: an EnumParam, which the combo box handles itself, or
 * a custom controller with its own items, reporter and callback. Each path first undoes what the
 * other may have left, so the same combo box can be switched between them. Only the custom path
 * uses the tracker, which has to end before the combo box does because the callbacks hold a
 * reference to it.
 */
#include "Kelvane/PopUpButtonController.h"

#include "Controller/ReporterFunctions.h"
#include "Fennick/ComboBox.h"

namespace Kelvane {

namespace {

const RegisterPropertyTypes<OptionalProperty<PopUpButtonControllerPropertyType>> registration;

void Fill(Fennick::ComboBox& comboBox, std::vector<String> items, const std::string& placeholder) {
    comboBox.SetItems(std::move(items));
    comboBox.ResetItemFlags();
    comboBox.SetPlaceholderText(String(placeholder));
}

// Maps a missing index and a negative one to no selection. Without the test, -1 would turn into
// the largest unsigned.
std::optional<unsigned> ToIndex(std::optional<int> index) {
    return index && *index >= 0 ? std::optional(static_cast<unsigned>(*index)) : std::nullopt;
}

void Connect(Fennick::ComboBox& comboBox, const CustomPopUpButtonController& controller,
             const Trackable& tracker) {
    comboBox.SetController(nullptr);
    Fill(comboBox, {controller.items.begin(), controller.items.end()}, controller.placeholderText);
    comboBox.SetDefaultIndex(ToIndex(controller.defaultIndex));
    if (controller.defaultIndex)
        comboBox.SetSelectedIndex(ToIndex(controller.defaultIndex));

    // Follows the reporter after the default is set, so that a reported index replaces it.
    Controller::Follow(tracker, controller.selectedIndex.get(), [&comboBox](const std::optional<int>& index) {
        comboBox.SetSelectedIndex(ToIndex(index));
    });
    // Connected last, so that nothing selected during the setup above reaches onSelect. The
    // callback is copied because the controller is only borrowed for this call. A cleared
    // selection isn't reported.
    comboBox.SelectionChanged.Connect(tracker, [&comboBox, onSelect = controller.onSelect] {
        if (const auto selected = comboBox.GetSelectedIndex())
            onSelect(static_cast<int>(*selected));
    });
}

} // namespace

std::optional<PopUpButtonController>
PopUpButtonControllerPropertyType::Find(const Controller::KVCAny& value) {
    auto* parameter = Controller::GetKVCObject<Controller::EnumParam>(value);
    return parameter ? std::optional<PopUpButtonController>(parameter) : std::nullopt;
}

void ConnectComboBox(Fennick::ComboBox& comboBox, const std::optional<PopUpButtonController>& controller,
                     const Trackable& tracker) {
    if (const auto* custom = controller ? std::get_if<CustomPopUpButtonController>(&*controller) : nullptr)
        return Connect(comboBox, *custom, tracker);
    // Clears the items, placeholder and default index of a former custom controller before the
    // parameter, or null, takes over.
    Fill(comboBox, {}, "");
    comboBox.SetDefaultIndex({});
    // The custom case has returned above, so a controller that is present holds the parameter
    // pointer here.
    comboBox.SetController(controller ? std::get<Controller::EnumParam*>(*controller) : nullptr);
}

} // namespace Kelvane
