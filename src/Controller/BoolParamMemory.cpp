/*
 * Builds a switch on memory storage, with ResetToDefault leading back to the initial value.
 */
#include "Controller/BoolParamMemory.h"

#include "Controller/ParamMemoryStorage.h"

namespace Controller {

BoolParamMemory::BoolParamMemory(bool initial) : BoolParam(MakeParamMemoryStorage(initial)) {
    SetDefault(initial);
}

} // namespace Controller
