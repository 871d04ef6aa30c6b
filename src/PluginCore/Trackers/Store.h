// Tells its listeners what happens to a plug-in instance.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "PluginCore/Trackers/State.h"

#include <any>
#include <functional>
#include <memory>
#include <vector>

namespace VyxPluginCore {

// An action is any value; listeners know it by its exact type. [main thread]
class Store {
public:
    using Listener = std::function<void(const std::any& action, State state)>;

    explicit Store(std::shared_ptr<Controller::KeyValueCodingMap> valueMap) : values(std::move(valueMap)) {}

    void AddListener(Listener listener) { listeners.push_back(std::move(listener)); }

    // Calls the listeners before it returns, in the order in which they were added.
    void Post(const std::any& action) const {
        for (const auto& listener : listeners)
            listener(action, GetState());
    }

    State GetState() const { return {values.get()}; }

private:
    const std::shared_ptr<Controller::KeyValueCodingMap> values;
    std::vector<Listener> listeners;
};

} // namespace VyxPluginCore
