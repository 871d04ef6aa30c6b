// Cuts texts into pieces that are narrow enough, always between whole characters.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace UI {

// The longest start of the text that fits, in bytes. Whatever is longer than one that doesn't fit doesn't
// either.
std::size_t GetFittingLength(std::string_view text, const std::function<bool(std::string_view)>& fits);

struct TextLine {
    String text;
    int offset; // from the left edge
};

// Lines end at line feeds and, with a width, before a blank where that helps. A tab makes the further lines
// of its paragraph begin below the place where it stood.
std::vector<TextLine> BreakLines(const String& text, std::optional<int> maxWidth,
                                 const std::function<int(std::string_view)>& measure);

} // namespace UI
