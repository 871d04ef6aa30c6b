// A switch that lives as long as its object.
#pragma once

#include "Controller/BoolParam.h"

namespace Controller {

class BoolParamMemory : public BoolParam {
public:
    // The initial value is the default too.
    explicit BoolParamMemory(bool initial);
};

} // namespace Controller
