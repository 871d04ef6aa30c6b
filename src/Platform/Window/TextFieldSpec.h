// A line of text that the user edits in place, over a view.
#pragma once

#include "Platform/Graphics/Typeface.h"
#include "Platform/Window/Geometry.h"

#include <cstdint>
#include <string>

namespace Platform {

struct TextFieldSpec {
    enum class Alignment : std::uint8_t { Left, Centre, Right };

    std::string text{}; // selected when the field opens
    Point centre{};     // in the view
    int width = 100;
    Alignment alignment = Alignment::Left;
    std::string refusedCharacters{};      // none of them can be typed
    Graphics::TypefacePointer typeface{}; // none: the desktop's own
    float fontSize = 12;
};

} // namespace Platform
