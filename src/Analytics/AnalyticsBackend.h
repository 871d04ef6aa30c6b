// The client of one analytics service.
#pragma once

#include "Analytics/AnalyticsDispatcher.h"

namespace Analytics {

class AnalyticsBackend : public AnalyticsDispatcher {
public:
    // Deletes all unsent messages, also those of other instances and processes.
    virtual void DeleteStoredMessages() = 0;
};

} // namespace Analytics
