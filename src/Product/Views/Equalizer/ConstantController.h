// Stands in for a parameter that a processing element doesn't have.
#pragma once

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

namespace OrvelReverb {

// Always has its default value.
template <typename Param>
class ConstantController final : public Param {
public:
    using Param::Param;

protected:
    using Value = typename Param::ValueType;

    void SetInStorage(Value) override {}

    Value GetFromStorage() const override { return this->GetDefault(); }
};

using ConstantBoolController = ConstantController<Controller::BoolParamMemory>;
using ConstantFloatController = ConstantController<Controller::FloatParamMemory>;
using ConstantEnumController = ConstantController<Controller::EnumParamMemory>;

} // namespace OrvelReverb
