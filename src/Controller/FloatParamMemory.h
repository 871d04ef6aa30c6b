// A continuous value that lives as long as its object.
#pragma once

#include "Controller/FloatParam.h"

namespace Controller {

class FloatParamMemory : public FloatParam {
public:
    // The initial value is the default too and isn't clamped.
    FloatParamMemory(String unit, float initial, value_range<float> allowed);

    String GetLabel() const override;

private:
    const String label;
};

} // namespace Controller
