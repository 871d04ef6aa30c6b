// Keeps a button's label, which is a separate window, beside the button.
#pragma once

namespace UI {

class Window;

// Moves the label along to each new parent of the button. Deleting it stays up to its owner.
void KeepBeside(Window& label, Window& button);
// Puts the label to the right of the square at the button's left end, and centres it vertically.
void PlaceBesideBox(Window& label, const Window& button);

constexpr int BoxLabelGap = 4; // points

} // namespace UI
