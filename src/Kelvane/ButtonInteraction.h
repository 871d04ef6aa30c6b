// What pressing a button does.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/KeyValueCoding.h"
#include "Kelvane/Property/PropertyType.h"

#include <functional>
#include <memory>
#include <string>
#include <variant>

namespace Kelvane {

namespace ButtonInteractions {

// Parameters held by plain pointers belong to others and must outlive the button.
struct Toggle {
    Controller::BoolParam* param = nullptr;
};

// On while the button is held.
struct Momentary {
    Controller::BoolParam* param = nullptr;
};

// Selects one value of a choice, which the parameter stands for.
struct Radio {
    std::shared_ptr<Controller::BoolParam> param;
};

struct PushButton {
    std::function<void()> action;
};

} // namespace ButtonInteractions

using ButtonInteraction = std::variant<ButtonInteractions::Toggle, ButtonInteractions::Momentary,
                                       ButtonInteractions::Radio, ButtonInteractions::PushButton>;

// "toggle: path", "momentary: path", "radio: 2@path" or "push: path". A path of "push" leads to a
// std::function<void()>*, also a constant one, which may still be empty.
struct ButtonInteractionPropertyType {
    using Value = ButtonInteraction;
    using Context = Controller::KeyValueCoding*;

    static std::string Key() { return "Kelvane::ButtonInteraction"; }

    // Writes only what was read from a text.
    static std::optional<std::string> Write(const ButtonInteraction& value, const SourceText* source);
    static std::optional<Parsed<ButtonInteraction>> Read(const std::string& text, const Context* context);
};

} // namespace Kelvane
