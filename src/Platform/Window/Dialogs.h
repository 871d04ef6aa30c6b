// Questions in windows that look like the desktop's own: alerts, and panels that choose files.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

struct AlertSpec {
    enum class Style : std::uint8_t { Plain, Information, Warning, Error };

    std::string text{};
    Style style = Style::Plain;
    std::vector<std::string> buttons{}; // from left to right; none gives a single "OK"
    // The button that Escape or closing the window stands for; if none, they are no answer.
    std::optional<unsigned> cancelButton{};
};

// The functions are called while the panel is open.
struct FilePanelSpec {
    enum class Kind : std::uint8_t { Open, Save, Folder };

    struct CheckBox {
        std::string label{};
        bool ticked = false;
        bool enabled = true;
        std::function<void(bool ticked)> clicked{};
    };

    struct Format {
        std::string name{};
        std::string extension{}; // without the dot
    };

    Kind kind = Kind::Open;
    std::string title{};
    std::string folder{}; // shown first
    std::string name{};   // proposed
    // Allowed extensions, without the dot; none allows every file, and an empty one those without extension.
    std::vector<std::string> extensions{};
    bool multiple = false;

    std::vector<CheckBox> checkBoxes{};
    std::function<void(const std::string& path)> selectionChanged{};

    // For saving, in place of the extensions.
    std::vector<Format> formats{};
    unsigned selectedFormat = 0;
    std::function<void(unsigned index)> formatChanged{};
    std::string optionsLabel{}; // of a button beside the formats; none without a text
    std::function<void()> optionsClicked{};
};

} // namespace Platform
