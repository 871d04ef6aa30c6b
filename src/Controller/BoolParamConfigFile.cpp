#include "Controller/BoolParamConfigFile.h"

namespace Controller {

BoolParamConfigFile::BoolParamConfigFile(bool defaultValue, Util::ConfigFile* settings, const String& key,
                                         SavePolicy policy)
    : BoolParam(std::make_unique<ParamConfigFileStorage<bool>>(defaultValue, settings, key, policy)) {
    SetDefault(defaultValue);
}

} // namespace Controller
