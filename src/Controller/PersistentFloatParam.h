// A continuous value whose live parameter comes and goes.
#pragma once

#include "Controller/FloatParamMemory.h"
#include "Controller/PersistentParam.h"

namespace Controller {

class PersistentFloatParam final : public PersistentParam<FloatParam, FloatParamMemory> {
public:
    PersistentFloatParam(String unit, float defaultValue, value_range<float> allowed);
    explicit PersistentFloatParam(FloatParam* live);

    value_range<float> GetRange() const override;
    String GetLabel() const override;
    bool IsMinusInfinityAtMinimum() const override;
};

} // namespace Controller
