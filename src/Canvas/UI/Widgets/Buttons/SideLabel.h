// The label beside a button is a window next to it, and goes where the button goes.
#pragma once

namespace UI {

class Window;

// Under every new parent of the button. The label dies first, or with its parent.
void KeepBeside(Window& label, Window& button);
// To the right of the square at the button's left end, in the middle of its height.
void PlaceBesideBox(Window& label, const Window& button);

constexpr int BoxLabelGap = 4; // points

} // namespace UI
