/*
 * Decides whether an update check is due, and where the update button leads. The constructor sends
 * at most one request; its completion is passed on through UpdatesAnswered, and GetUpdates gives
 * the answer. ShowUpdates combines that answer with a look on disk for the product manager.
 */
#include "Product/Views/Options/OptionsViewController.h"

#include "Controller/BoolParam.h"
#include "Controller/KeyValueCoding.h"
#include "Product/Views/Options/WebAddresses.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/LaunchApplication.h"

namespace OrvelReverb {

namespace {

constexpr const char* lastCheckKey = "LastUpdateCheckTime";
// One more than the 86400 seconds of a day. The comparison is strict, so a check is due again
// after exactly 86401 seconds.
constexpr std::int64_t secondsBetweenChecks = 86401;
constexpr unsigned checkTimeout = 2000;

constexpr const char* productManagerID = "com.quellmark.Lumivar";
constexpr const char* productManagerPath =
    "/Applications/Quellmark Lumivar.app/Contents/MacOS/Lumivar"; // unless its settings say otherwise

bool IsFile(const String& path) {
    return !path.IsEmpty() && Util::File::Exists(FilePath(path).ToPortableNoTrailingSlash());
}

// A path from the product manager's own settings counts only if a file is there, so an outdated
// entry falls back to the usual place. That place isn't checked here; IsProductManagerInstalled
// does it.
String GetProductManagerPath() {
    const String path = Util::ConfigFile(productManagerID).GetString("AppPath", "");
    return IsFile(path) ? path : productManagerPath;
}

} // namespace

OptionsViewController::OptionsViewController(Util::ConfigFile& productSettings,
                                             Controller::KeyValueCoding* optionValues, Configuration values,
                                             std::shared_ptr<Platform::RunLoopGuard> guard)
    : configuration(std::move(values)), options(optionValues), updateCheck({}, std::move(guard)) {
    // Connected before the request, so that no answer can be missed.
    updateCheck.onCompleted.Connect(UpdatesAnswered);
    if (configuration.now - productSettings.GetUInt(lastCheckKey, 0) < secondsBetweenChecks)
        return;
    // The time is stored before the address is looked at, so a dummy address uses up the day's
    // check too.
    productSettings.SetUInt(lastCheckKey, static_cast<std::uint32_t>(configuration.now));
    if (!WebAddresses::IsDummy(configuration.updateCheckURL))
        updateCheck.RequestAvailableUpdates(configuration.updateCheckURL, configuration.apiKey, checkTimeout);
}

Controller::BoolParam* OptionsViewController::GetTooltipsEnabledParam() const {
    return options ? options->GetBoolParam("tooltipsEnabled") : nullptr;
}

Controller::BoolParam* OptionsViewController::GetAnalyticsEnabledParam() const {
    return options ? options->GetBoolParam("analyticsEnabled") : nullptr;
}

bool OptionsViewController::IsProductManagerInstalled() { return IsFile(GetProductManagerPath()); }

void OptionsViewController::LaunchProductManager() {
    if (IsProductManagerInstalled())
        Util::LaunchApplication(GetProductManagerPath(), false, "--vyx_startpage=update");
}

// An upgrade goes before the product manager. If its address isn't a web page, nothing opens.
void OptionsViewController::ShowUpdates() const {
    if (!IsProductManagerInstalled())
        Util::OpenURL(WebAddresses::GetProductManagerPage());
    else if (!GetUpdates().isUpgradeAvailable)
        LaunchProductManager();
    else if (WebAddresses::IsWebPage(GetUpdates().upgradeURL))
        Util::OpenURL(GetUpdates().upgradeURL);
}

} // namespace OrvelReverb
