/*
 * Finds a choice's name by its distance from the range's minimum: with a minimum of 2, value 3 has
 * the second name.
 */
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

namespace DSP {

String ElementDispatcherParamEnum::GetValueName(unsigned value) const {
    // Contains comes first, since the unsigned subtraction would wrap for a value below the
    // minimum.
    if (!GetRange().Contains(value) || value - GetRange().minimum >= valueNames.size())
        return {};
    return valueNames[value - GetRange().minimum];
}

} // namespace DSP
