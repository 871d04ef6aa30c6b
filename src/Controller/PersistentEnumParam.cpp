/*
 * Starts with a stored choice that it owns or follows a live one. Range and names are asked of the
 * current target on each call, so they change with it.
 */
#include "Controller/PersistentEnumParam.h"

namespace Controller {

PersistentEnumParam::PersistentEnumParam(unsigned defaultIndex, std::vector<String> names)
    : PersistentParam(std::make_unique<EnumParamMemory>(defaultIndex, std::move(names))) {}

PersistentEnumParam::PersistentEnumParam(EnumParam* live) : PersistentParam(live) {}

value_range<unsigned> PersistentEnumParam::GetRange() const { return GetTarget().GetRange(); }

String PersistentEnumParam::GetValueName(unsigned index) const { return GetTarget().GetValueName(index); }

} // namespace Controller
