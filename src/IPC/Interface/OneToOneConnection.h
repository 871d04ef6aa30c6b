// Follows one chosen instance among the partners, whether it is there or not.
#pragma once

#include "Controller/ValueReporter.h"
#include "IPC/Interface/IPCInterface.h"
#include "IPC/Interface/IPCSubscription.h"

namespace RemoteKVC {

// Its value is the chosen instance for as long as that is a partner. [main thread]
class OneToOneConnection final : public Controller::ValueReporter<std::optional<Util::VyxUUID>> {
public:
    explicit OneToOneConnection(std::shared_ptr<IPCInterface> usedInterface);

    // Whom to follow; nobody without a value. Takes effect with the next update.
    void SetTarget(const std::optional<Util::VyxUUID>& newTarget) { target = newTarget; }

    const std::optional<Util::VyxUUID>& GetTarget() const { return target; }

    // Checks whether the target is there.
    void updateConnection();

    // Emitted while the former value still holds: the last moment to let go of subscriptions.
    Connectable<>& GetWillChangeSignal() { return willChange; }

    Connectable<const std::optional<Util::VyxUUID>&>& GetValueSignal() override { return changed; }

    std::optional<Util::VyxUUID> GetValue() const override { return peer; }

    // Empty when there is nobody, or no such item.
    std::shared_ptr<IPCSubscription> Subscribe(const IPCSubscription::Request& request) const;

private:
    void SetPeer(const std::optional<Util::VyxUUID>& newPeer);

    const std::shared_ptr<IPCInterface> ipcInterface;
    Signal<> willChange;
    Signal<const std::optional<Util::VyxUUID>&> changed;
    std::optional<Util::VyxUUID> target;
    std::optional<Util::VyxUUID> peer;
    bool isUpdating = false;
    bool updateAgain = false;
};

} // namespace RemoteKVC
