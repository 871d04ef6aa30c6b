// A switch that is remembered in the settings.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/ParamConfigFileStorage.h"

namespace Controller {

class BoolParamConfigFile : public BoolParam {
public:
    BoolParamConfigFile(bool initial, Util::ConfigFile* settings, const String& key, SavePolicy policy);
};

} // namespace Controller
