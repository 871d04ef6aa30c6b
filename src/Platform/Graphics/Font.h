// A typeface at one size, which measures text. Text is UTF-8; lengths are in the drawing's units.
#pragma once

#include "Platform/Graphics/Geometry.h"
#include "Platform/Graphics/Typeface.h"

#include <string>
#include <string_view>

namespace Platform::Graphics {

// Unhinted, at fractions of a pixel. Without a typeface nothing is drawn, and all lengths are 0. [main
// thread]
struct Font {
    // Measured from the baseline, downwards: top and ascent are negative.
    struct Metrics {
        float top = 0; // of the tallest glyph
        float ascent = 0;
        float descent = 0;
        float bottom = 0;  // of the deepest glyph
        float leading = 0; // recommended between two lines
    };

    TypefacePointer typeface{};
    float size = 12;

    // Has another typeface if this one lacks some of the text's characters; that one may lack some, too.
    Font ForText(const std::string& text, bool italic = false) const;

    // How far the pen moves.
    float MeasureText(std::string_view text) const;
    // What is inked when the pen starts at (0, 0).
    Rect GetTextBounds(std::string_view text) const;
    Metrics GetMetrics() const;
    // Large enough for every glyph.
    Rect GetBounds() const;
};

} // namespace Platform::Graphics
