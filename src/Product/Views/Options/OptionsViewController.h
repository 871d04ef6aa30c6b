// What the options offer: two switches, and news of updates.
#pragma once

#include "VyxBase/Network/AsyncUpdateCheck.h"
#include "VyxBase/Util/FilePath.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>

namespace Controller {
class BoolParam;
class KeyValueCoding;
} // namespace Controller

namespace Util {
class ConfigFile;
}

namespace OrvelReverb {

// Asks for updates when it is created, but only once a day, even if that fails. [main thread]
class OptionsViewController : noncopyable {
public:
    struct Configuration {
        String versionText{};
        String updateCheckURL{};
        String apiKey{};
        std::int64_t now = 0; // seconds since 1970
    };

    // Without options there are no switches. The guard is that of the editor.
    OptionsViewController(Util::ConfigFile& productSettings, Controller::KeyValueCoding* optionValues,
                          Configuration values, std::shared_ptr<Platform::RunLoopGuard> guard);

    Controller::BoolParam* GetTooltipsEnabledParam() const;
    Controller::BoolParam* GetAnalyticsEnabledParam() const;

    const String& GetVersionText() const { return configuration.versionText; }

    const Util::AsyncUpdateCheck::Answer& GetUpdates() const { return updateCheck.GetAnswer(); }

    // The product manager is the maker's application that installs updates.
    static bool IsProductManagerInstalled();
    static void LaunchProductManager();
    // Opens the product manager, or the web page for it or for an upgrade.
    void ShowUpdates() const;

    Signal<> UpdatesAnswered;
    Signal<> RefreshNeeded; // emitted by the window, each time that it has opened

private:
    const Configuration configuration;
    Controller::KeyValueCoding* const options;
    Util::AsyncUpdateCheck updateCheck;
};

} // namespace OrvelReverb
