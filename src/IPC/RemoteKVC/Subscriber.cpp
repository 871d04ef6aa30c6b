/*
 * Mirrors items of remote publishers and keeps the mirrors while their publisher is away.
 * subscribeToRemote chooses a delegate by type, then makes a subscription or shares an existing
 * one, and returns a handle whose end runs Release. Events and news from the directory pass
 * through React, which leaves it to the client's reactions when they run. A publisher's departure
 * disconnects its mirrors, and its return subscribes each of them again. A shared pointer must own
 * the object before anything subscribes, as handles and connections need shared_from_this.
 */
#include "IPC/RemoteKVC/Subscriber.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "IPC/Params/RemoteParamSubscriber.h"
#include "IPC/Params/StringParamSubscriber.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/RemoteKVC/RemoteItem.h"

namespace RemoteKVC {

namespace {

// Doesn't keep the subscriber alive.
class Connection final : public SubscriberDelegate::SubscriptionConnection {
public:
    Connection(std::weak_ptr<Subscriber> owner, RemoteItem remoteItem)
        : subscriber(std::move(owner)), item(std::move(remoteItem)) {}

    std::optional<Bytes> GetRemoteValue() override {
        // Held during the whole request: the item has only a plain pointer to the message client,
        // and the subscriber, which shares in owning that client, might otherwise be released
        // while this waits.
        const auto alive = subscriber.lock();
        return alive ? item.getRaw() : std::nullopt;
    }

    bool SetRemoteValue(BytesView value) override {
        // Once the subscriber is gone, nothing is sent and the value counts as not taken.
        const auto alive = subscriber.lock();
        return alive && item.setRaw(value);
    }

private:
    const std::weak_ptr<Subscriber> subscriber;
    const RemoteItem item;
};

} // namespace

// Shared, so that a method can go on using a subscription that has been erased from the map
// meanwhile.
struct Subscriber::Subscription {
    String typeName;
    std::shared_ptr<SubscriberDelegate::SubscriptionData> data;
    Controller::KVCAny value;
    std::shared_ptr<SubscriberDelegate::SubscriptionConnection> connection; // while the publisher is there
    unsigned useCount = 1; // in use before its handle is made: the publisher may leave and return meanwhile
};

// Remote key paths contain dots, but here each is one key.
class Subscriber::SubscriptionsForSinglePublisher final : public Controller::KeyValueCoding {
public:
    Controller::KVCAny ValueForKey(std::string_view key) override { return ValueForKeyPath(key); }

    Controller::KVCAny ValueForKeyPath(std::string_view path) override {
        const auto found = subscriptions.find(path);
        return found == subscriptions.end() ? Controller::KVCAny() : found->second->value;
    }

    std::set<String> GetKeys() const override {
        std::set<String> keys;
        for (const auto& [path, subscription] : subscriptions)
            keys.insert(path);
        return keys;
    }

    // Hands out a share in the subscription, which stays valid when the last handle is released
    // during the caller's work.
    std::shared_ptr<Subscription> Find(const String& kvcPath) const {
        const auto found = subscriptions.find(kvcPath);
        return found == subscriptions.end() ? nullptr : found->second;
    }

    // The transparent comparison lets a string_view be looked up without making a String.
    std::map<String, std::shared_ptr<Subscription>, std::less<>> subscriptions;
    bool active = true; // while the publisher is there
};

Subscriber::Subscriber(std::shared_ptr<IPC::MessageClientInterface> client)
    : messageClient(std::move(client)), directory(PublisherDirectory::Get()) {
    FollowOthers();
    // The mirrors follow the same signal that is offered to others. Nothing in this constructor
    // may subscribe yet, because shared_from_this works only once a shared pointer owns the
    // object.
    publisherConnectionChanged.Connect(tracker, [this](const Util::VyxUUID& publisher, bool present) {
        SetPublisherPresent(publisher, present);
    });
    RegisterParameterDelegates();
}

// Handles may outlast the subscriber, but their weak pointer is expired by now and they do
// nothing, so open subscriptions are ended here. One without a connection has nothing to end at
// the publisher.
Subscriber::~Subscriber() {
    for (const auto& [uuidText, publisher] : publishers)
        for (const auto& [path, subscription] : publisher->subscriptions)
            if (subscription->connection)
                RemoteItem{messageClient.get(), Util::VyxUUID::FromText(uuidText), path,
                           subscription->typeName}
                    .sendUnsubscribe();
}

void Subscriber::RegisterParameterDelegates() {
    using namespace Controller;
    // The first type finds the delegate for a mirror, the second for a single value:
    // subscribeToRemote looks up FloatParam and get<float> looks up float, and both arrive at
    // "float". Enums are read as unsigned.
    registerDelegate("bool", std::make_shared<BoolParamSubscriber>(), typeid(BoolParam), typeid(bool));
    registerDelegate("float", std::make_shared<FloatParamSubscriber>(), typeid(FloatParam), typeid(float));
    registerDelegate("enum", std::make_shared<EnumParamSubscriber>(), typeid(EnumParam), typeid(unsigned));
    registerDelegate("string", std::make_shared<StringParamSubscriber>(), typeid(Param<String>),
                     typeid(String));
}

// Registering a type again replaces its entry. Subscriptions already made keep their type name and
// data.
void Subscriber::registerDelegate(String typeName, std::shared_ptr<SubscriberDelegate> delegate,
                                  std::type_index type, std::optional<std::type_index> valueType) {
    const DelegateEntry entry{std::move(typeName), std::move(delegate)};
    delegatesByType.insert_or_assign(type, entry);
    // Without a value type the delegate serves mirrors only, and getAny finds nothing for it.
    if (valueType)
        delegatesByValueType.insert_or_assign(*valueType, entry);
}

std::set<Util::VyxUUID> Subscriber::RefreshConnectedPublishers() {
    return directory->GetOthers(messageClient->GetID());
}

std::optional<String> Subscriber::GetText(const Util::VyxUUID& publisher, const String& kvcPath) {
    return directory->GetText(publisher, kvcPath);
}

void Subscriber::FollowOthers() {
    // The message is copied into the reaction, which may run after the handler has returned.
    HandleMessage<EventMsg>(
        *messageClient, MessageName::event, handlerOwner,
        [this](const EventMsg& message, IPC::ClientID) { React([this, message] { OnEvent(message); }); });
    directory->GetPresenceSignal().Connect(
        tracker, [this](const Util::VyxUUID& publisher, IPC::ClientID client, bool present) {
            // The directory serves the whole process and may report this client's own publisher,
            // too, which is not a remote one.
            if (client != messageClient->GetID())
                React([this, publisher, present] { publisherConnectionChanged(publisher, present); });
        });
    directory->GetChangedSignal().Connect(tracker,
                                          [this] { React([this] { connectedPublishersChanged(); }); });
}

void Subscriber::React(std::function<void()> reaction) {
    // The reaction may come up after the subscriber is destroyed. The token expires with the
    // tracker, so nothing touches the dead object then.
    messageClient->GetReactions().Run([alive = tracker.GetToken(), reaction = std::move(reaction)] {
        if (!alive.expired())
            reaction();
    });
}

void Subscriber::OnEvent(const EventMsg& event) {
    const auto publisher = publishers.find(event.publisherUUID.ToString());
    // Events are dropped while the publisher counts as absent, and below also for a mirror whose
    // renewal was refused.
    if (publisher == publishers.end() || !publisher->second->active)
        return;
    const auto subscription = publisher->second->Find(event.kvcPath);
    if (!subscription || !subscription->connection)
        return;
    const auto data = subscription->data; // a receiver may release the last handle
    data->OnEvent(event.eventData);
}

void Subscriber::SetPublisherPresent(const Util::VyxUUID& publisher, bool present) {
    const auto found = publishers.find(publisher.ToString());
    // The exchange stores the new state and yields the old one, so work is done only when the two
    // differ.
    if (found == publishers.end() || std::exchange(found->second->active, present) == present)
        return;
    const auto subscriptions = found->second;
    // Walks a copy of the paths and looks each one up again, because disconnecting or reconnecting
    // a mirror may release handles, and Release erases from the map.
    for (const String& path : subscriptions->GetKeys()) {
        const auto subscription = subscriptions->Find(path);
        if (!subscription || (subscription->connection != nullptr) == present)
            continue;
        if (present) {
            Reconnect(publisher, path);
        } else {
            // Only the connection goes. The subscription stays in the map with its data and use
            // count, so its handles remain good and Reconnect can take it up again.
            subscription->data->Disconnect();
            subscription->connection.reset();
        }
    }
}

void Subscriber::Reconnect(const Util::VyxUUID& publisher, const String& kvcPath) {
    const auto subscription = publishers.at(publisher.ToString())->Find(kvcPath);
    const IPC::Reactions::Request request(messageClient->GetReactions()); // changes come after the value
    auto renewed = createSubscriptionConnection(publisher, kvcPath, subscription->typeName);
    // When refused, the mirror stays disconnected, and the publisher's next return tries again.
    if (!renewed)
        return;
    // Release saw no connection then and sent nothing, so the subscription just renewed has to be
    // ended here.
    if (subscription->useCount == 0) { // released meanwhile
        RemoteItem{messageClient.get(), publisher, kvcPath, subscription->typeName}.sendUnsubscribe();
        return;
    }
    // Copied first, because the next line moves the pointer away.
    subscription->connection = renewed->connection;
    subscription->data->Reconnect(std::move(renewed->connection), renewed->metaData);
}

// The handle is null for a type without a delegate, a publisher that is absent, a path already
// mirrored under another type name, or a refusal by the publisher.
Subscriber::SubscriptionHandle Subscriber::subscribeToRemote(const Util::VyxUUID& publisher,
                                                             const String& kvcPath, std::type_index type) {
    const auto entry = delegatesByType.find(type);
    if (entry == delegatesByType.end())
        return {};
    const auto subscriptions = GetSubscriptionsFor(publisher);
    if (!subscriptions || !subscriptions->active)
        return {};
    // Sharing sends no message: a second subscriber raises the count from 1 to 2, and the mirror
    // goes when both handles have ended.
    if (const auto subscription = subscriptions->Find(kvcPath)) {
        if (subscription->typeName != entry->second.typeName)
            return {};
        ++subscription->useCount;
    } else if (!Subscribe(publisher, kvcPath, entry->second)) {
        return {};
    }
    return MakeHandle(publisher, kvcPath);
}

// Null for a publisher that isn't there and was never subscribed to.
std::shared_ptr<Subscriber::SubscriptionsForSinglePublisher>
Subscriber::GetSubscriptionsFor(const Util::VyxUUID& publisher) {
    const String key = publisher.ToString();
    // A publisher known here is found without asking. Only an unknown one leads to the directory,
    // which may take a census first.
    if (!publishers.contains(key) && !RefreshConnectedPublishers().contains(publisher))
        return {};
    // Entries are never erased, so Reconnect, Subscribe and Release can rely on at() finding the
    // publisher.
    auto& subscriptions = publishers[key];
    if (!subscriptions)
        subscriptions = std::make_shared<SubscriptionsForSinglePublisher>();
    return subscriptions;
}

bool Subscriber::Subscribe(const Util::VyxUUID& publisher, const String& kvcPath,
                           const DelegateEntry& entry) {
    const IPC::Reactions::Request request(messageClient->GetReactions()); // changes come after the value
    auto made = createSubscriptionConnection(publisher, kvcPath, entry.typeName);
    if (!made)
        return false;
    // Filled completely before it enters the map, so no event or lookup meets one that is half
    // made.
    const auto subscription = std::make_shared<Subscription>();
    subscription->typeName = entry.typeName;
    subscription->connection = made->connection;
    subscription->data = entry.delegate->CreateSubscriptionData(std::move(made->connection), made->metaData);
    // Read once: this is what key-value lookups return from now on, after a reconnection as well.
    subscription->value = subscription->data->GetValue();
    publishers.at(publisher.ToString())->subscriptions.insert_or_assign(kvcPath, subscription);
    return true;
}

Subscriber::SubscriptionHandle Subscriber::MakeHandle(const Util::VyxUUID& publisher, const String& kvcPath) {
    // Holds the subscriber weakly, so a forgotten handle doesn't keep it alive and a late one does
    // nothing.
    return std::make_unique<Util::ScopeGuard<std::function<void()>>>(
        [weakSelf = std::weak_ptr(shared_from_this()), publisher, kvcPath] {
            if (const auto self = weakSelf.lock())
                self->Release(publisher, kvcPath);
        });
}

void Subscriber::Release(const Util::VyxUUID& publisher, const String& kvcPath) {
    const auto subscriptions = publishers.at(publisher.ToString());
    const auto subscription = subscriptions->Find(kvcPath);
    // With two users the count falls from 2 to 1 and the mirror stays; the next release brings it
    // to 0 and goes on.
    if (!subscription || --subscription->useCount > 0)
        return;
    // The local pointer keeps the subscription for the lines below.
    subscriptions->subscriptions.erase(kvcPath);
    // No connection means that the publisher is away or a renewal is under way. In the latter case
    // Reconnect finds a use count of 0 and unsubscribes.
    if (subscription->connection)
        RemoteItem{messageClient.get(), publisher, kvcPath, subscription->typeName}.sendUnsubscribe();
}

// Serves first subscriptions and renewals alike. The connection gets a weak pointer, as it would
// otherwise keep the subscriber alive through its own mirrors.
std::optional<Subscriber::NewConnection>
Subscriber::createSubscriptionConnection(const Util::VyxUUID& publisher, const String& kvcPath,
                                         const String& type) {
    const std::weak_ptr self = shared_from_this();
    const RemoteItem item{messageClient.get(), publisher, kvcPath, type};
    auto metaData = item.subscribe();
    // Tests whether there was an accepted answer, not its content: empty metadata is still a
    // success.
    if (!metaData)
        return {};
    return NewConnection{std::make_shared<Connection>(self, item), std::move(*metaData)};
}

// Reads past the mirrors: it needs no subscription and doesn't check whether the publisher is
// present. An unknown type or a missing answer gives an empty value.
Controller::KVCAny Subscriber::getAny(const Util::VyxUUID& publisher, const String& kvcPath,
                                      std::type_index valueType) {
    const auto entry = delegatesByValueType.find(valueType);
    if (entry == delegatesByValueType.end())
        return {};
    // Copies the entry, so the delegate stays alive even if it is replaced while the request
    // waits.
    const auto [typeName, delegate] = entry->second;
    const auto value = RemoteItem{messageClient.get(), publisher, kvcPath, typeName}.getRaw();
    return value ? delegate->DecodeValue(*value) : Controller::KVCAny();
}

// Yields the publisher's whole set of mirrors, which then looks up the item's path itself. The
// pointer is plain and good only as long as the subscriber lives.
Controller::KVCAny Subscriber::ValueForKey(std::string_view key) {
    const auto found = publishers.find(key);
    return found == publishers.end() ? Controller::KVCAny() : Controller::MakeKVCAny(found->second.get());
}

// Includes publishers that are absent or have no mirrors left, since their entries stay.
std::set<String> Subscriber::GetKeys() const {
    std::set<String> keys;
    for (const auto& [uuidText, subscriptions] : publishers)
        keys.insert(uuidText);
    return keys;
}

} // namespace RemoteKVC
