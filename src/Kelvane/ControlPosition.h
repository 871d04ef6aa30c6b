// What the places where the user moves a control, from 0 to 1, do to its parameter.
#pragma once

#include "Kelvane/FloatScale.h"
#include "Kelvane/Property/ControllerTypes.h"

namespace Kelvane {

// Less is rounding. What hasn't moved is not written, or the host would record it.
bool HasMoved(float from, float to);

// Sets the parameter to the value there, unless it is there already. The ends are reached exactly, however
// near the value is: what is nearly dry isn't dry. No number changes nothing.
void SetPosition(const EnumOrFloatController& controller, float position, const FloatScale& scale);

} // namespace Kelvane
