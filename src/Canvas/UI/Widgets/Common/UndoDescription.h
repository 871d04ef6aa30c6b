// Tells in words what the user changed with a control.
#pragma once

#include "VyxBase/Util/String.h"

namespace UI {

class Window;

// "Prefix: Value", from the control's property "UndoPrefix"; nothing without a prefix. Controls with numbers
// have "UndoUnits" behind the value. A slot may delete the control.
void SendUndoDescription(Window& control, const String& value, bool withUnits = false);

} // namespace UI
