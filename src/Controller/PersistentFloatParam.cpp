/*
 * Starts with a stored number that it owns or follows a live one. Range, unit and the meaning of
 * the minimum are asked of the current target on each call, so they change with it.
 */
#include "Controller/PersistentFloatParam.h"

namespace Controller {

PersistentFloatParam::PersistentFloatParam(String unit, float defaultValue, value_range<float> allowed)
    : PersistentParam(std::make_unique<FloatParamMemory>(std::move(unit), defaultValue, allowed)) {}

PersistentFloatParam::PersistentFloatParam(FloatParam* live) : PersistentParam(live) {}

value_range<float> PersistentFloatParam::GetRange() const { return GetTarget().GetRange(); }

String PersistentFloatParam::GetLabel() const { return GetTarget().GetLabel(); }

bool PersistentFloatParam::IsMinusInfinityAtMinimum() const { return GetTarget().IsMinusInfinityAtMinimum(); }

} // namespace Controller
