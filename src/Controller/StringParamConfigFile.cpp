/*
 * Backs a text parameter with storage in the settings; the initial text goes there and also
 * becomes the default.
 */
#include "Controller/StringParamConfigFile.h"

namespace Controller {

StringParamConfigFile::StringParamConfigFile(Util::ConfigFile* settings, const String& key, SavePolicy policy,
                                             const String& initial)
    : StringParam(std::make_unique<ParamConfigFileStorage<String>>(initial, settings, key, policy)) {
    SetDefault(initial);
}

} // namespace Controller
