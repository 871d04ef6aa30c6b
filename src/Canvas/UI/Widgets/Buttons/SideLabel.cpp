/*
 * Ties a label to a button that is its sibling, by following changes of parent and by working out
 * its place.
 */
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"

#include "Canvas/UI/Window.h"

namespace UI {

void KeepBeside(Window& label, Window& button) {
    button.GetParentChangedSignal().Connect(label, [&label, &button] {
        label.SetParent(button.GetParent(), button.GetFrame());
        label.MoveBehind(&button);
    });
}

void PlaceBesideBox(Window& label, const Window& button) {
    const Rect& rect = button.GetRect();
    const int height = button.GetHeight();
    // With the button at 10, 20, height 16 and a label 12 high: left 10 + 16 + 4 = 30, top 20 + 8
    // - 6 + 1 = 23.
    label.SetWindowRect(rect.left + height + BoxLabelGap, rect.top + height / 2 - label.GetHeight() / 2 + 1,
                        label.GetWidth(), label.GetHeight());
}

} // namespace UI
