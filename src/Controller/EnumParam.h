// A choice among numbered values.
#pragma once

#include "Controller/DefaultParam.h"
#include "Controller/Param.h"
#include "Controller/RangeParam.h"

namespace Controller {

class EnumParam : public DefaultParam<unsigned, RangeParam<unsigned, Param<unsigned>>> {
public:
    using DefaultParam::DefaultParam;

    // The digits of the index, where no names are known.
    virtual String GetValueName(unsigned index) const;
};

} // namespace Controller
