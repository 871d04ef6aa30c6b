/*
 * Hands the base class a storage in memory, then sets the range and the default; the unit is fixed
 * at construction.
 */
#include "Controller/FloatParamMemory.h"

#include "Controller/ParamMemoryStorage.h"

namespace Controller {

FloatParamMemory::FloatParamMemory(String unit, float initial, value_range<float> allowed)
    : FloatParam(MakeParamMemoryStorage(initial)), label(std::move(unit)) {
    SetRange(allowed);
    SetDefault(initial);
}

String FloatParamMemory::GetLabel() const { return label; }

} // namespace Controller
