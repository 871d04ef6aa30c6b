#include "Analytics/AnalyticsManager.h"

#include <utility>

namespace Analytics {

void AnalyticsManager::SetEnabled(bool enable) {
    if (enable && !backend)
        backend = makeBackend();
    else if (!enable && backend)
        std::exchange(backend, nullptr)->DeleteStoredMessages();
}

void AnalyticsManager::Track(v2::Event event) {
    if (backend)
        backend->Track(std::move(event));
}

void AnalyticsManager::SetUserProperties(std::string_view name, const PropertyValue& value) {
    if (backend)
        backend->SetUserProperties(name, value);
}

} // namespace Analytics
