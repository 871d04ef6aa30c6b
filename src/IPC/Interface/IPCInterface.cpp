/*
 * Joins a publisher of the own items and a subscriber to those of others over one message client,
 * and narrows the instances that the subscriber knows down to partners. A partner must pass the
 * accept function and have a text under one of the name paths. Changes that the subscriber signals
 * lead to updateConnectedPublishers, which passes them on only while somebody observes.
 */
#include "IPC/Interface/IPCInterface.h"

#include "Controller/Param.h"
#include "IPC/Meters/MeterTypes.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "IPC/RemoteKVC/Subscriber.h"

namespace RemoteKVC {

IPCInterface::IPCInterface(std::shared_ptr<Controller::KeyValueCoding> kvc,
                           std::shared_ptr<IPC::MessageClientInterface> client,
                           std::vector<String> partnerNamePaths, AcceptPublisher accept)
    : keyValueCoding(std::move(kvc)),
      messageClient(std::move(client)),
      acceptPublisher(std::move(accept)),
      namePaths(std::move(partnerNamePaths)),
      subscriber(std::make_shared<Subscriber>(messageClient)) {
    recreatePublisher();
    registerMeterSubscriberTypes(*subscriber);
    subscriber->GetConnectedPublishersChangedSignal().Connect(*this, [this] { updateConnectedPublishers(); });
}

// With the count at zero, a change signalled during destruction goes no further than the first
// test in updateConnectedPublishers.
IPCInterface::~IPCInterface() { observerCount = 0; }

void IPCInterface::recreatePublisher() {
    // Read before the publisher is let go. The constructor's call finds none yet and passes a
    // default UUID.
    const auto uuid = publisher ? publisher->GetUUID() : Util::VyxUUID();
    publisher.reset(); // first, or it would answer for the UUID
    publisher = Publisher::Create(keyValueCoding.get(), messageClient, registerMeterPublishTypes, uuid);
}

std::vector<IPCInterface::ConnectedPublisher> IPCInterface::getConnectedPublishers() {
    std::vector<ConnectedPublisher> partners;
    for (const auto& uuid : subscriber->RefreshConnectedPublishers())
        if (auto name = GetPartnerName(uuid))
            partners.push_back({uuid, std::move(*name)});
    return partners;
}

bool IPCInterface::isConnectedPublisher(const Util::VyxUUID& uuid) {
    return subscriber->RefreshConnectedPublishers().contains(uuid) && GetPartnerName(uuid);
}

std::optional<String> IPCInterface::GetPartnerName(const Util::VyxUUID& uuid) {
    if (!acceptPublisher(*this, uuid))
        return {};
    // The order of the paths is their rank: the second is asked only when the first gives nothing.
    for (const String& path : namePaths)
        if (auto name = subscriber->GetText(uuid, path))
            return name;
    return {};
}

void IPCInterface::startObservingPublishers() {
    // Done before the count rises, so that updateConnectedPublishers still ignores the changes
    // that turn up here.
    if (observerCount == 0) { // what this finds is reported once, below
        messageClient->Receive();
        subscriber->CompleteTexts();
        getConnectedPublishers();
    }
    // A second observer causes no signal and has to ask for the list itself.
    if (++observerCount == 1)
        publishersChanged();
}

void IPCInterface::stopObservingPublishers() {
    // A surplus call is ignored, as the unsigned count would otherwise wrap round and observing
    // would never end.
    if (observerCount > 0)
        --observerCount;
}

void IPCInterface::updateConnectedPublishers() {
    if (observerCount == 0)
        return;
    getConnectedPublishers(); // only names that somebody has asked for are followed
    publishersChanged();
}

} // namespace RemoteKVC
