// A switch whose live parameter comes and goes.
#pragma once

#include "Controller/BoolParamMemory.h"
#include "Controller/PersistentParam.h"

namespace Controller {

class PersistentBoolParam final : public PersistentParam<BoolParam, BoolParamMemory> {
public:
    explicit PersistentBoolParam(bool defaultValue);
    explicit PersistentBoolParam(BoolParam* live);
};

} // namespace Controller
