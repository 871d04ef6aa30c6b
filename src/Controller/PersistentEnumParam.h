// A choice whose live parameter comes and goes.
#pragma once

#include "Controller/EnumParamMemory.h"
#include "Controller/PersistentParam.h"

namespace Controller {

class PersistentEnumParam final : public PersistentParam<EnumParam, EnumParamMemory> {
public:
    PersistentEnumParam(unsigned defaultIndex, std::vector<String> names);
    explicit PersistentEnumParam(EnumParam* live);

    value_range<unsigned> GetRange() const override;
    String GetValueName(unsigned index) const override;
};

} // namespace Controller
