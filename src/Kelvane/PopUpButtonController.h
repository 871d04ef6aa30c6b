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

namespace Kelvane {

// A choice that no single parameter holds. The button shows what the reporter says, and only tells of picks.
struct CustomPopUpButtonController {
    std::shared_ptr<Controller::ValueReporter<std::optional<int>>> selectedIndex;
    std::function<void(int index)> onSelect;
    std::string placeholderText{}; // while nothing is selected
    std::vector<std::string> items{};
    std::optional<int> defaultIndex{};
};

using PopUpButtonController = std::variant<CustomPopUpButtonController, Controller::EnumParam*>;

// Texts name a parameter by its key path.
struct PopUpButtonControllerPropertyType
    : ControllerType<PopUpButtonControllerPropertyType, PopUpButtonController> {
    static std::string Key() { return "PopUpButtonController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
};

} // namespace Kelvane
