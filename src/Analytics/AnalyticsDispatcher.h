// Takes usage events and what is known of the user.
#pragma once

#include "Analytics/Event.h"

#include <string_view>

namespace Analytics {

class AnalyticsDispatcher {
public:
    virtual ~AnalyticsDispatcher() = default;
    virtual void Track(v2::Event event) = 0;
    virtual void SetUserProperties(std::string_view name, const PropertyValue& value) = 0;
};

} // namespace Analytics
