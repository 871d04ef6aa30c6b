#include "Controller/StringParamConfigFile.h"

namespace Controller {

StringParamConfigFile::StringParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy,
                                             const String& defaultValue)
    : StringParam(std::make_unique<ParamConfigFileStorage<String>>(defaultValue, settings, key, policy)) {
    SetDefault(defaultValue);
}

} // namespace Controller
