// Carries out the user's consent, and shows every action to the event trackers.
#pragma once

#include "PluginCore/Trackers/EventTrackers.h"

#include <functional>
#include <memory>
#include <vector>

namespace Analytics {
class AnalyticsManager;
}

namespace VyxPluginCore {

class TrackedContext;

// Listens to the context's store, which owns it. The settings outlive both. [main thread]
class AnalyticsListener {
public:
    struct Settings {
        Util::ConfigFile& product;
        Util::ConfigFile& shared;   // of all products of the maker
        Util::ConfigFile& decision; // remembers that the user has been asked
    };

    // Adds a listener to the store; the user's earlier answer takes effect at once.
    static void Install(TrackedContext& context, std::shared_ptr<Analytics::AnalyticsManager> manager,
                        const Settings& settings);

    void operator()(const std::any& action, State state);

private:
    AnalyticsListener(const TrackedContext& context,
                      std::shared_ptr<Analytics::AnalyticsManager> analyticsManager,
                      const Settings& usedSettings);

    void SetOptIn(bool agrees);

    std::shared_ptr<Analytics::AnalyticsManager> manager;
    Settings settings;
    std::vector<Analytics::ActionHandler> trackers;
    Analytics::SuperProperties superProperties;
};

} // namespace VyxPluginCore
