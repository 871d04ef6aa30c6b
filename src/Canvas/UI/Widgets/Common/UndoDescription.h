// Describes in words what the user has changed with a control.
#pragma once

#include "VyxBase/Util/String.h"

namespace UI {

class Window;

// Sends "Prefix: Value" with the prefix from the control's property "UndoPrefix", or nothing without one.
// withUnits adds the property "UndoUnits" after the value. A slot may delete the control.
void SendUndoDescription(Window& control, const String& value, bool withUnits = false);

} // namespace UI
