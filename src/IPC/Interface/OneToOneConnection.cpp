/*
 * Reports when the chosen target joins or leaves the interface's partners, by comparing the two at
 * every update and emitting only for a difference.
 */
#include "IPC/Interface/OneToOneConnection.h"

namespace RemoteKVC {

OneToOneConnection::OneToOneConnection(std::shared_ptr<IPCInterface> usedInterface)
    : ipcInterface(std::move(usedInterface)) {
    ipcInterface->GetPublishersChangedSignal().Connect(&OneToOneConnection::updateConnection, this);
}

// May be called again while it asks the others.
void OneToOneConnection::updateConnection() {
    // A nested call leaves just this flag, and the outer loop goes round once more with the latest
    // target.
    updateAgain = true;
    if (isUpdating)
        return;
    isUpdating = true;
    // Also resets the flag after an exception, which would otherwise block later updates.
    const Util::ScopeGuard end([this] { isUpdating = false; });
    while (std::exchange(updateAgain, false))
        SetPeer(target && ipcInterface->isConnectedPublisher(*target) ? target : std::nullopt);
}

void OneToOneConnection::SetPeer(const std::optional<Util::VyxUUID>& newPeer) {
    if (newPeer == peer)
        return;
    willChange();
    peer = newPeer;
    changed(peer);
}

std::shared_ptr<IPCSubscription>
OneToOneConnection::Subscribe(const IPCSubscription::Request& request) const {
    return peer ? IPCSubscription::subscribe(ipcInterface->GetSubscriber(), *peer, request) : nullptr;
}

} // namespace RemoteKVC
