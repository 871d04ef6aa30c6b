// A product context whose usage can be followed.
#pragma once

#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Trackers/EventTrackers.h"
#include "PluginCore/Trackers/Store.h"

namespace VyxPluginCore {

class TrackedContext : public Context::ContextBase {
public:
    TrackedContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken, std::shared_ptr<Store> actionStore)
        : Context::ContextBase(std::move(uiToken)), store(std::move(actionStore)) {}

    Store& GetStore() const { return *store; }

    // Both are asked for once, when the instance is made.
    virtual Analytics::EventTrackers GetEventTrackers() const;
    virtual Analytics::SuperProperties GetSuperProperties() const;

private:
    const std::shared_ptr<Store> store;
};

} // namespace VyxPluginCore
