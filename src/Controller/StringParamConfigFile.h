// A text that is remembered in the settings.
#pragma once

#include "Controller/ParamConfigFileStorage.h"
#include "Controller/StringParam.h"

namespace Controller {

class StringParamConfigFile : public StringParam {
public:
    StringParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy,
                          const String& initial);
};

} // namespace Controller
