// Sets a parameter from the position, 0 to 1, of its control.
#pragma once

#include "Kelvane/FloatScale.h"
#include "Kelvane/Property/ControllerTypes.h"

namespace Kelvane {

// Whether they differ by more than rounding. What hasn't moved isn't set, or the host would record it.
bool HasMoved(float from, float to);

// Sets the parameter to the value at the position, unless it is there already. The ends are reached exactly,
// however near the value is: what is nearly dry isn't dry. NaN changes nothing.
void SetPosition(const EnumOrFloatController& controller, float position, const FloatScale& scale);

} // namespace Kelvane
