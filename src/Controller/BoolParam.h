// A switch.
#pragma once

#include "Controller/DefaultParam.h"
#include "Controller/Param.h"
#include "Controller/RangeParam.h"

namespace Controller {

class BoolParam : public DefaultParam<bool, RangeParam<bool, Param<bool>>> {
public:
    // Null suits a subclass that overrides the access to storage, as EnumToBool does.
    explicit BoolParam(std::unique_ptr<ParamStorage<bool>> valueStorage);
};

} // namespace Controller
