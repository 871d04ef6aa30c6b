// What assistive technology is told of a control, and what it can do with it.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace Platform {

// Numbered as on the accessibility bus.
enum class AccessibleRole : std::uint32_t {
    CheckBox = 7,
    ComboBox = 11,
    Label = 29,
    Panel = 39,
    PushButton = 43,
    RadioButton = 44,
    Slider = 51,
    ToggleButton = 62,
    Application = 75,
    Entry = 79,
};

struct AccessibleControl {
    struct Range {
        double minimum, maximum, value;
        std::function<void(double)> set;
    };

    AccessibleRole role = AccessibleRole::Panel;
    std::string name{};
    std::string help{};
    std::string valueText{};
    std::optional<bool> isChecked{}; // of what can be on and off
    std::optional<Range> range{};
    std::function<void()> press{}; // empty when there is nothing to press
};

} // namespace Platform
