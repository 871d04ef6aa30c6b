/*
 * Starts with a stored switch that it owns or follows a live one that it doesn't.
 */
#include "Controller/PersistentBoolParam.h"

namespace Controller {

PersistentBoolParam::PersistentBoolParam(bool defaultValue)
    : PersistentParam(std::make_unique<BoolParamMemory>(defaultValue)) {}

PersistentBoolParam::PersistentBoolParam(BoolParam* live) : PersistentParam(live) {}

} // namespace Controller
