// Cuts texts into pieces that are narrow enough, always between whole characters.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace UI {

// Returns the length in bytes of the longest start of the text that fits. Assumes that if a start doesn't
// fit, no longer one does.
std::size_t GetFittingLength(std::string_view text, const std::function<bool(std::string_view)>& fits);

struct TextLine {
    String text;
    int offset; // from the left edge
};

// Lines end at line feeds and, with a width, before white space where possible. A tab indents the following
// lines of its paragraph to the place where it was.
std::vector<TextLine> BreakLines(const String& text, std::optional<int> maxWidth,
                                 const std::function<int(std::string_view)>& measure);

} // namespace UI
