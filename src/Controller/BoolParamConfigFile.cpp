/*
 * Builds a switch on storage in the settings, with the initial value also serving as the default
 * for a reset.
 */
#include "Controller/BoolParamConfigFile.h"

namespace Controller {

BoolParamConfigFile::BoolParamConfigFile(bool initial, Util::ConfigFile* settings, const String& key,
                                         SavePolicy policy)
    : BoolParam(std::make_unique<ParamConfigFileStorage<bool>>(initial, settings, key, policy)) {
    SetDefault(initial);
}

} // namespace Controller
