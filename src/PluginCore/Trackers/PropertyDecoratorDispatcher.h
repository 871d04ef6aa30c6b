// Adds to each event what every event carries.
#pragma once

#include "PluginCore/Trackers/EventTrackers.h"

namespace Analytics::Private {

// Made for one action.
class PropertyDecoratorDispatcher final : public AnalyticsDispatcher {
public:
    // Target and properties are held by reference, so both must outlive this object.
    PropertyDecoratorDispatcher(VyxPluginCore::State currentState, AnalyticsDispatcher& targetDispatcher,
                                const SuperProperties& properties)
        : state(currentState), target(targetDispatcher), superProperties(properties) {}

    // Each value is computed at the moment of the event, from the state given at construction. A
    // super property replaces a property of the same name that the event already has.
    void Track(v2::Event event) override {
        for (const auto& [name, getValue] : superProperties)
            event.properties[name] = getValue(state);
        target.Track(std::move(event));
    }

    void SetUserProperties(std::string_view name, const PropertyValue& value) override {
        target.SetUserProperties(name, value);
    }

private:
    const VyxPluginCore::State state;
    AnalyticsDispatcher& target;
    const SuperProperties& superProperties;
};

} // namespace Analytics::Private
