// A text; it has a default but no range.
#pragma once

#include "Controller/DefaultParam.h"
#include "Controller/Param.h"

namespace Controller {

class StringParam : public DefaultParam<String, Param<String>> {
public:
    using DefaultParam::DefaultParam;
};

} // namespace Controller
