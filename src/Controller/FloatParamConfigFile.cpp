/*
 * Creates the storage first, which loads any saved value, then sets the range and takes the
 * initial value, not the loaded one, as the default.
 */
#include "Controller/FloatParamConfigFile.h"

namespace Controller {

FloatParamConfigFile::FloatParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy,
                                           float initial, value_range<float> allowed)
    : FloatParam(std::make_unique<ParamConfigFileStorage<float>>(initial, settings, key, policy)) {
    SetRange(allowed);
    SetDefault(initial);
}

} // namespace Controller
