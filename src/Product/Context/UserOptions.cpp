/*
 * Offers two switches by name: the one for tooltips is tied to the settings and saved at each
 * change, while the one for analytics merely starts from the caller's value.
 */
#include "Product/Context/UserOptions.h"

#include "Controller/ParamConfigFileStorage.h"

namespace OrvelReverb {

UserOptions::UserOptions(Util::ConfigFile& settings, bool isAnalyticsEnabled)
    : tooltips(true, &settings, "Show Tooltips", Controller::SavePolicy::OnChange),
      analytics(isAnalyticsEnabled) {
    values.Add("tooltipsEnabled", &tooltips);
    values.Add("analyticsEnabled", &analytics);
}

} // namespace OrvelReverb
