// What assistive technology is told of a control, and what it can do with it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Platform {

// Numbered as on the accessibility bus.
enum class AccessibleRole : std::uint32_t {
    CheckBox = 7,
    ComboBox = 11,
    Frame = 23,
    Label = 29,
    MenuItem = 35,
    Panel = 39,
    PushButton = 43,
    RadioButton = 44,
    Slider = 51,
    ToggleButton = 62,
    Application = 75,
    Entry = 79,
    TreeItem = 91,
};

struct AccessibleControl {
    struct Range {
        double minimum, maximum, value;
        std::function<void(double)> set;
        double step = 0; // one press of an arrow key; 0: the range has none
    };

    AccessibleRole role = AccessibleRole::Panel;
    std::string name{};
    std::string help{};
    std::string valueText{};
    std::size_t caret = 0;           // in the value text
    std::optional<bool> isChecked{}; // of what can be on and off
    std::optional<bool> isSelected{};
    std::optional<bool> isExpanded{};
    std::optional<bool> isVertical{};
    bool isUsable = true; // apart from being enabled
    std::optional<Range> range{};
    std::function<void()> press{}; // empty when there is nothing to press
    std::function<void(const std::string&)> setText{};
    std::vector<std::pair<std::string, std::string>> attributes{};

    // Whether the value text is one that the user can go through letter by letter.
    bool HasText() const { return role == AccessibleRole::Entry || role == AccessibleRole::ComboBox; }
};

} // namespace Platform
