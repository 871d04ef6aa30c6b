// A continuous value.
#pragma once

#include "Controller/DefaultParam.h"
#include "Controller/Param.h"
#include "Controller/RangeParam.h"

namespace Controller {

class FloatParam : public DefaultParam<float, RangeParam<float, Param<float>>> {
public:
    using DefaultParam::DefaultParam;

    // The unit that follows the number.
    virtual String GetLabel() const;
    // Whether the minimum stands for minus infinity.
    virtual bool IsMinusInfinityAtMinimum() const;
};

} // namespace Controller
