// The client of one analytics service.
#pragma once

#include "Analytics/AnalyticsDispatcher.h"

namespace Analytics {

class AnalyticsBackend : public AnalyticsDispatcher {
public:
    // What waits to be sent, of every plug-in instance of the process.
    virtual void DeleteStoredMessages() = 0;
};

} // namespace Analytics
