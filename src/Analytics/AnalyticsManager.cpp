/*
 * Passes usage reports on to a backend whose mere existence is the on/off state. SetEnabled makes
 * it with the factory or takes it away, and the reporting methods test the pointer on each call.
 * CreateAnalyticsManager supplies the factory and sets the first state.
 */
#include "Analytics/AnalyticsManager.h"

#include "Analytics/MixpanelAnalyticsDispatcher.h"
#include "Analytics/ServiceSettings.h"
#include "VyxBase/Util/FilePath.h"

#include <utility>

namespace Analytics {

void AnalyticsManager::SetEnabled(bool enable) {
    // Setting the same state again neither replaces the backend nor emits the signal.
    if (enable == IsEnabled())
        return;
    if (enable)
        backend = makeBackend();
    else
        std::exchange(backend, nullptr)->DeleteStoredMessages();
    // Comes last, so listeners already see the new state.
    enabledChanged();
}

void AnalyticsManager::Track(v2::Event event) {
    if (backend)
        backend->Track(std::move(event));
}

void AnalyticsManager::SetUserProperties(std::string_view name, const PropertyValue& value) {
    if (backend)
        backend->SetUserProperties(name, value);
}

std::shared_ptr<AnalyticsManager> CreateAnalyticsManager(const Util::ConfigFile& settings,
                                                         bool analyticsAllowed,
                                                         const FilePath& databasePath) {
    // Copies the path, as the factory may be called long after this function has returned.
    auto manager = std::make_shared<AnalyticsManager>([databasePath] {
        return std::make_shared<MixpanelAnalyticsDispatcher>(databasePath, GetOrCreateDistinctID(),
                                                             GetProjectToken());
    });
    manager->SetEnabled(HasUserAgreed(settings) && analyticsAllowed);
    return manager;
}

} // namespace Analytics
