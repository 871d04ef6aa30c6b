// A continuous value that is remembered in the settings.
#pragma once

#include "Controller/FloatParam.h"
#include "Controller/ParamConfigFileStorage.h"

namespace Controller {

class FloatParamConfigFile : public FloatParam {
public:
    // A stored value outside the range stays until the next Set.
    FloatParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy, float initial,
                         value_range<float> allowed);
};

} // namespace Controller
