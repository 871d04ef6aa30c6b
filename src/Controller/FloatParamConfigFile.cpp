#include "Controller/FloatParamConfigFile.h"

namespace Controller {

FloatParamConfigFile::FloatParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy,
                                           float defaultValue, value_range<float> allowed)
    : FloatParam(std::make_unique<ParamConfigFileStorage<float>>(defaultValue, settings, key, policy)) {
    SetRange(allowed);
    SetDefault(defaultValue);
}

} // namespace Controller
