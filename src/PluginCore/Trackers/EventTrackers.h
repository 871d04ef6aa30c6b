// The building blocks that turn actions into usage events.
#pragma once

#include "Analytics/AnalyticsDispatcher.h"
#include "PluginCore/Trackers/PersistentState.h"
#include "PluginCore/Trackers/State.h"

#include <any>
#include <functional>
#include <map>
#include <string>
#include <utility>

namespace Analytics {

// Called with every action; may keep a state of its own.
using ActionHandler =
    std::function<void(AnalyticsDispatcher&, const std::any& action, VyxPluginCore::State, PersistentState)>;
using TrackerFactory = std::function<ActionHandler()>;
using EventTrackers = std::map<std::string, TrackerFactory>; // by name, which is also their order

// Written into every event.
using SuperProperties = std::map<std::string, std::function<PropertyValue(VyxPluginCore::State)>>;

// A handler that runs the tracker for actions of exactly this type.
template <typename Action, typename Tracker>
TrackerFactory OnAction(Tracker tracker) {
    return [tracker]() -> ActionHandler {
        return [tracker](AnalyticsDispatcher& dispatcher, const std::any& action, VyxPluginCore::State state,
                         PersistentState persistent) mutable {
            if (const auto* typed = std::any_cast<Action>(&action))
                tracker(dispatcher, *typed, state, persistent);
        };
    };
}

// The maker gets the action, the state and the persistent state, and returns the event.
template <typename Maker>
auto Track(Maker maker) {
    return [maker](AnalyticsDispatcher& dispatcher, const auto& action, VyxPluginCore::State state,
                   PersistentState persistent) { dispatcher.Track(maker(action, state, persistent)); };
}

// The same, but only once for each plug-in instance.
template <typename Maker>
auto TrackFirst(Maker maker) {
    return
        [track = Track(maker), done = false](AnalyticsDispatcher& dispatcher, const auto& action,
                                             VyxPluginCore::State state, PersistentState persistent) mutable {
            if (!std::exchange(done, true))
                track(dispatcher, action, state, persistent);
        };
}

inline auto EventWithName(std::string name) {
    return [name](const auto&...) { return v2::Event{name}; };
}

// An event that is sent once in the life of the product's settings.
inline auto TrackFirstEver(std::string name) {
    return [name, done = false](AnalyticsDispatcher& dispatcher, const auto&, VyxPluginCore::State,
                                PersistentState persistent) mutable {
        const auto key = "Analytics::TrackFirstEver Sent " + name;
        if (std::exchange(done, true) || persistent.Get(key))
            return;
        persistent.Set(key, "Sent");
        dispatcher.Track({name});
    };
}

} // namespace Analytics
