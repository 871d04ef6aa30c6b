// Where a pop-up button gets its items and its selection from.
#pragma once

#include "Controller/ValueReporter.h"
#include "Kelvane/Property/ControllerTypes.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace Fennick {
class ComboBox;
}

namespace Kelvane {

// The box shows a pick and reports it; otherwise its selection follows the reporter.
struct CustomPopUpButtonController {
    std::shared_ptr<Controller::ValueReporter<std::optional<int>>> selectedIndex;
    std::function<void(int)> onSelect;
    std::string placeholderText{}; // while nothing is selected
    std::vector<std::string> items{};
    std::optional<int> defaultIndex{}; // selected by an Option-click, and at first if there is no reporter
};

// The parameter belongs to others and must outlive the button.
using PopUpButtonController = std::variant<CustomPopUpButtonController, Controller::EnumParam*>;

// As a text, the key path of an EnumParam.
struct PopUpButtonControllerPropertyType
    : ControllerType<PopUpButtonControllerPropertyType, PopUpButtonController> {
    static std::string Key() { return "PopUpButtonController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
};

// Without a controller the box is empty. The connections to a custom one end with the tracker.
void ConnectComboBox(Fennick::ComboBox& comboBox, const std::optional<PopUpButtonController>& controller,
                     const Trackable& tracker);

} // namespace Kelvane
