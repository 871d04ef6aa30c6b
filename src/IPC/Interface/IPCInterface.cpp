#include "IPC/Interface/IPCInterface.h"

#include "Controller/Param.h"
#include "IPC/Meters/MeterTypes.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "IPC/RemoteKVC/Subscriber.h"

namespace RemoteKVC {

struct IPCInterface::WatchedName {
    Subscriber::SubscriptionHandle subscription;
    Controller::Param<String>* name; // lives as long as that
    std::unique_ptr<Tracker> tracker;
};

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

IPCInterface::~IPCInterface() { observerCount = 0; }

void IPCInterface::recreatePublisher() {
    const auto uuid = publisher ? publisher->GetUUID() : Util::VyxUUID();
    publisher.reset(); // it would answer for the UUID
    publisher = Publisher::Create(keyValueCoding.get(), messageClient, registerMeterPublishTypes);
    if (!uuid.IsNull())
        publisher->ChangeUUID(uuid);
}

std::vector<IPCInterface::ConnectedPublisher> IPCInterface::getConnectedPublishers() {
    std::vector<ConnectedPublisher> partners;
    for (const auto& uuid : subscriber->RefreshConnectedPublishers())
        if (auto name = GetPartnerName(uuid))
            partners.push_back({uuid, std::move(*name)});
    return partners;
}

std::vector<IPCInterface::ConnectedPublisher> IPCInterface::GetObservedPublishers() const {
    std::vector<ConnectedPublisher> partners;
    for (const auto& [uuid, watched] : watchedNames)
        partners.push_back({uuid, watched.name->GetValue()});
    return partners;
}

bool IPCInterface::isConnectedPublisher(const Util::VyxUUID& uuid) {
    return subscriber->RefreshConnectedPublishers().contains(uuid) && GetPartnerName(uuid);
}

std::optional<String> IPCInterface::GetPartnerName(const Util::VyxUUID& uuid) {
    if (!acceptPublisher(*this, uuid))
        return {};
    for (const String& path : namePaths)
        if (auto name = subscriber->get<String>(uuid, path))
            return name;
    return {};
}

void IPCInterface::startObservingPublishers() {
    if (++observerCount == 1)
        updateConnectedPublishers();
}

void IPCInterface::stopObservingPublishers() {
    if (observerCount > 0 && --observerCount == 0)
        watchedNames.clear();
}

// Asking the others may bring news of them, and so may whatever a receiver does.
void IPCInterface::updateConnectedPublishers() {
    updateAgain = true;
    if (isUpdating)
        return;
    isUpdating = true;
    const auto alive = GetToken();
    const Util::ScopeGuard end([this, alive] {
        if (!alive.expired())
            isUpdating = false;
    });
    while (!alive.expired() && observerCount > 0 && std::exchange(updateAgain, false)) {
        WatchNames();
        if (!updateAgain)
            publishersChanged();
    }
}

// Only those who have come or left cost requests: each takes as long as the slowest of all instances.
void IPCInterface::WatchNames() {
    const auto present = subscriber->RefreshConnectedPublishers();
    std::vector<WatchedName> gone; // ends after the map has changed
    for (auto watched = watchedNames.begin(); watched != watchedNames.end();)
        if (const auto next = std::next(watched); present.contains(watched->first)) {
            watched = next;
        } else {
            gone.push_back(std::move(watched->second));
            watchedNames.erase(watched);
            watched = next;
        }
    for (const auto& uuid : present)
        if (!watchedNames.contains(uuid) && acceptPublisher(*this, uuid))
            WatchName(uuid);
}

void IPCInterface::WatchName(const Util::VyxUUID& uuid) {
    for (const String& path : namePaths) {
        auto subscription = subscriber->subscribeToRemote(uuid, path, typeid(Controller::Param<String>));
        if (!subscription)
            continue;
        const String key = String("%1.%2").Arg(uuid.ToString()).Arg(path);
        auto* const name = subscriber->GetStringParam(key.GetView());
        if (!name)
            return;
        auto tracker = std::make_unique<Tracker>();
        name->GetValueSignal().Connect(*tracker, [this](const String&) { publishersChanged(); });
        watchedNames.insert_or_assign(uuid, WatchedName{std::move(subscription), name, std::move(tracker)});
        return;
    }
}

} // namespace RemoteKVC
