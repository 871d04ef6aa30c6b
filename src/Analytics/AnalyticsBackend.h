// The client of one analytics service.
#pragma once

#include "Analytics/AnalyticsDispatcher.h"

namespace Analytics {

class AnalyticsBackend : public AnalyticsDispatcher {
public:
    // Deletes the unsent messages of all plug-in instances of the process.
    virtual void DeleteStoredMessages() = 0;
};

} // namespace Analytics
