// A float parameter with a unit of its own.
#pragma once

#include "Controller/FloatParam.h"

namespace RemoteKVC::RemoteParams_details {

class InternalFloatParam final : public Controller::FloatParam {
public:
    InternalFloatParam(std::unique_ptr<Controller::ParamStorage<float>> valueStorage, String unitText)
        : FloatParam(std::move(valueStorage)), unit(std::move(unitText)) {}

    String GetLabel() const override { return unit; }

private:
    const String unit;
};

} // namespace RemoteKVC::RemoteParams_details
