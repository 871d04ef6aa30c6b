/*
 * Passes each action of an instance on to its event trackers and keeps the user's consent in step
 * with the analytics managers. Install registers the manager in a list shared by the process, sets
 * it by the stored consent and adds a listener to the context's store. From then on each action
 * first settles the consent, where it concerns it, and then reaches the trackers.
 */
#include "PluginCore/Trackers/AnalyticsListener.h"

#include "Analytics/AnalyticsManager.h"
#include "Analytics/ServiceSettings.h"
#include "PluginCore/Trackers/Actions.h"
#include "PluginCore/Trackers/PropertyDecoratorDispatcher.h"
#include "PluginCore/Trackers/TrackedContext.h"
#include "VyxBase/Util/ConfigFile.h"

#include <chrono>

namespace VyxPluginCore {

namespace {

using Managers = std::vector<std::weak_ptr<Analytics::AnalyticsManager>>;

// The managers of all instances in the process, under the main lock like everything here.
Managers& GetLiveManagers() {
    // Weak pointers, so the list keeps no manager alive. Those that are gone are swept out at each
    // call.
    static Managers managers;
    std::erase_if(managers, [](const auto& manager) { return manager.expired(); });
    return managers;
}

int GetDaysSinceEpoch() {
    // Whole days, rounded down: 36 hours after the epoch gives 1.
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return static_cast<int>(std::chrono::duration_cast<std::chrono::days>(now).count());
}

} // namespace

void AnalyticsListener::Install(TrackedContext& context, std::shared_ptr<Analytics::AnalyticsManager> manager,
                                const Settings& settings) {
    // Must come before the manager is moved into the listener, which leaves this pointer empty.
    GetLiveManagers().push_back(manager);
    manager->SetEnabled(Analytics::HasUserAgreed(settings.shared));
    context.GetStore().AddListener(AnalyticsListener(context, std::move(manager), settings));
}

AnalyticsListener::AnalyticsListener(const TrackedContext& context,
                                     std::shared_ptr<Analytics::AnalyticsManager> analyticsManager,
                                     const Settings& usedSettings)
    : manager(std::move(analyticsManager)),
      settings(usedSettings),
      superProperties(context.GetSuperProperties()) {
    for (const auto& [name, makeHandler] : context.GetEventTrackers())
        trackers.push_back(makeHandler());
}

void AnalyticsListener::operator()(const std::any& action, State state) {
    if (action.type() == typeid(Analytics::EnableAnalytics))
        SetOptIn(true);
    else if (action.type() == typeid(Analytics::DisableAnalytics))
        SetOptIn(false);
    else if (action.type() == typeid(Analytics::NotifyOptInDialogSeen))
        settings.decision.SetBool("AnalyticsDecisionMade", true);
    // The user has withdrawn the consent in another process.
    else if (manager->IsEnabled() && !Analytics::HasUserAgreed(settings.shared))
        manager->SetEnabled(false);

    // Built after the consent is settled, so trackers handling EnableAnalytics already find the
    // manager enabled.
    Analytics::Private::PropertyDecoratorDispatcher dispatcher(state, *manager, superProperties);
    for (const auto& track : trackers)
        track(dispatcher, action, state, Analytics::PersistentState(settings.product));
}

void AnalyticsListener::SetOptIn(bool agrees) {
    // A yes switches on this instance's manager only.
    if (agrees) {
        manager->SetEnabled(true);
    } else {
        // The user's no is meant for every instance, not just for the one that asked.
        for (const auto& live : GetLiveManagers())
            if (const auto other = live.lock())
                other->SetEnabled(false);
    }
    // Stored for other processes too: their listeners look at the shared settings with later
    // actions and switch off once the consent is gone.
    Analytics::SetUserAgreed(settings.shared, agrees);
    settings.shared.SetInt("LastChangedOptInDaysSinceEpoch", GetDaysSinceEpoch());
}

} // namespace VyxPluginCore
