// Opens the text field in which the user types into a control.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Types.h"

#include <vector>

namespace UI {

class Window;

enum class InlineEditResult {
    Accepted,
    Cancelled,    // the text is as before
    ControlIsGone // the caller must return without touching it
};

struct InlineEditOptions {
    Point centre{}; // of the field, in the control
    checked_value<int> width{};
    std::vector<char> refusedCharacters{};
    int alignment = 0; // 0 left, 1 centred, 2 right
};

// Returns when the user is done. Meanwhile the editor keeps running and may be closed.
InlineEditResult EditInline(Window& control, String& text, const InlineEditOptions& options);

} // namespace UI
