/*
 * Joins two control properties and a value, as in "Gain: 3dB", without a space before the units,
 * and sends the result.
 */
#include "Canvas/UI/Widgets/Common/UndoDescription.h"

#include "Canvas/UI/Window.h"

namespace UI {

void SendUndoDescription(Window& control, const String& value, bool withUnits) {
    const auto prefix = control.GetProperty<String>("UndoPrefix");
    if (prefix.IsEmpty())
        return;
    const String units = withUnits ? control.GetProperty<String>("UndoUnits") : String();
    control.GetUndoSignal()(prefix + ": " + value + units);
}

} // namespace UI
