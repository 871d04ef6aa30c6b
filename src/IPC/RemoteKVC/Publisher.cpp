/*
 * Answers other instances' requests to subscribe to, read and write the items of a key-value map.
 * A request passes the UUID check in Handle, then Find turns its key path and type into an item
 * and a delegate, the delegate does the work, and an answer goes back to the sender. Subscriptions
 * are kept once per key path and shared by their subscribers, and changes go out as events. Hello
 * is announced after the set-up, and goodbye once the handlers are gone.
 */
#include "IPC/RemoteKVC/Publisher.h"

#include "IPC/Params/RemoteParamPublish.h"
#include "IPC/Params/StringParamPublish.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/RemoteKVC/PublisherDirectory.h"

namespace RemoteKVC {

std::shared_ptr<Publisher> Publisher::Create(Controller::KeyValueCoding* kvc,
                                             std::shared_ptr<IPC::MessageClientInterface> client,
                                             const Setup& setup, const Util::VyxUUID& requestedUUID) {
    // The constructor is private, which rules out make_shared. A shared owner is required, since
    // Subscribe uses weak_from_this.
    const std::shared_ptr<Publisher> publisher(new Publisher(kvc, std::move(client), requestedUUID));
    // Comes before the announcement, so that whoever reacts to it finds the added delegates in
    // place.
    setup(*publisher);
    AnnounceMessage(*publisher->messageClient, MessageName::hello, UUIDMsg{publisher->uuid});
    return publisher;
}

Publisher::Publisher(Controller::KeyValueCoding* kvc, std::shared_ptr<IPC::MessageClientInterface> client,
                     const Util::VyxUUID& requestedUUID)
    : keyValueCoding(kvc),
      messageClient(std::move(client)),
      directory(PublisherDirectory::Get()),
      uuid(Util::VyxUUID::MakeRandom()),
      handlerOwner(std::make_unique<DestructorObserver>()) {
    // Otherwise the random UUID from the initializer list stays.
    if (!requestedUUID.IsNull() && !IsTaken(requestedUUID))
        uuid = requestedUUID;
    RegisterHandlers();
    // Added before the set-up runs, and the first delegate of a type stays, so the set-up can add
    // types but not replace these four.
    AddPublishDelegate("bool", std::make_shared<BoolParamPublish>());
    AddPublishDelegate("float", std::make_shared<FloatParamPublish>());
    AddPublishDelegate("enum", std::make_shared<EnumParamPublish>());
    AddPublishDelegate("string", std::make_shared<StringParamPublish>());
}

Publisher::~Publisher() {
    // No request may reach the publisher while it is being destroyed, so the handlers go before
    // the announcement.
    handlerOwner.reset();
    AnnounceMessage(*messageClient, MessageName::goodbye, UUIDMsg{uuid});
}

void Publisher::AddPublishDelegate(String typeName, std::shared_ptr<PublishDelegate> delegate) {
    delegates.emplace(std::move(typeName), std::move(delegate));
}

bool Publisher::IsTaken(const Util::VyxUUID& wantedUUID) const {
    // Takes in waiting messages first, so that the directory is asked after their arrival.
    messageClient->Receive();
    return directory->IsTaken(wantedUUID, messageClient->GetID());
}

bool Publisher::ChangeUUID(const Util::VyxUUID& newUUID) {
    // Not a change, so the subscriptions stay.
    if (newUUID == uuid)
        return true;
    if (IsTaken(newUUID))
        return false;
    // From here on Handle ignores requests that name the old UUID. The old one is kept for the
    // announcement.
    const auto oldUUID = std::exchange(uuid, newUUID);
    publishedItems.clear();
    AnnounceMessage(*messageClient, MessageName::uuidChanged, UUIDChangedMsg{oldUUID, newUUID});
    return true;
}

void Publisher::RegisterHandlers() {
    // Registered without Handle, as this request is empty and names no publisher.
    messageClient->RegisterMessageHandler(
        MessageName::requestUUIDs, handlerOwner.get(), [this](BytesView, IPC::ClientID sender) {
            SendAnswer(*messageClient, sender, MessageName::uuid, UUIDMsg{uuid});
        });
    Handle(MessageName::subscribe, &Publisher::OnSubscribe);
    Handle(MessageName::set, &Publisher::OnSet);
    Handle(MessageName::get, &Publisher::OnGet);
    Handle(MessageName::unsubscribe, &Publisher::OnUnsubscribe);
    messageClient->GetClientLeftSignal().Connect(tracker,
                                                 [this](IPC::ClientID client) { OnClientLeft(client); });
}

template <typename Request>
void Publisher::Handle(const char* message, void (Publisher::*handler)(const Request&, IPC::ClientID)) {
    HandleMessage<Request>(*messageClient, message, *handlerOwner,
                           [this, handler](const Request& request, IPC::ClientID sender) {
                               // A request for another publisher is passed over without an answer.
                               // The UUID is read at each message, so a changed one counts at
                               // once.
                               if (request.publisherUUID == uuid)
                                   (this->*handler)(request, sender);
                           });
}

// Searches again for each request, since the object may have been replaced.
std::optional<Publisher::FoundItem> Publisher::Find(const String& kvcPath, const String& type) {
    // An unknown type ends the search before the key path is followed.
    const auto delegate = delegates.find(type);
    if (delegate == delegates.end())
        return {};
    auto value = keyValueCoding->ValueForKeyPath(kvcPath.GetView());
    if (!value.has_value())
        return {};
    return FoundItem{delegate->second, std::move(value)};
}

void Publisher::OnSubscribe(const SubscribeMsg& request, IPC::ClientID sender) {
    auto metaData = Subscribe(request, sender);
    // Read before the metadata is moved into the answer.
    const bool success = metaData.has_value();
    SendAnswer(
        *messageClient, sender, MessageName::subscribeResult,
        SubscribeResultMsg{uuid, sender, request.kvcPath, success, std::move(metaData).value_or(Bytes())});
}

std::optional<Bytes> Publisher::Subscribe(const SubscribeMsg& request, IPC::ClientID sender) {
    const auto found = Find(request.kvcPath, request.type);
    if (!found)
        return {};
    // Later subscribers share the first one's subscription. If client 7 has subscribed to a path
    // as "float", client 9 asking for the same joins it, making {7, 9}, and gets the same
    // metadata. Client 7 asking again is refused, and so is a request for "bool". The type is
    // compared first, so a mismatch doesn't add the sender.
    if (const auto item = publishedItems.find(request.kvcPath); item != publishedItems.end()) {
        if (item->second.type != request.type || !item->second.subscribers.insert(sender).second)
            return {};
        return item->second.subscription.metaData;
    }
    // The publisher owns the subscription and thereby this callback, so a strong pointer would
    // keep the publisher alive for good. The UUID is read when the event is sent.
    const auto sendEvent = [weakSelf = weak_from_this(), path = request.kvcPath](BytesView change) {
        if (const auto self = weakSelf.lock())
            SendMessage(*self->messageClient, MessageName::event,
                        EventMsg{self->uuid, path, Bytes(change.begin(), change.end())});
    };
    auto subscription = found->delegate->SubscribeWithCallback(found->value, sendEvent);
    if (!subscription)
        return {};
    // Entered only after the delegate has accepted, and with its first subscriber, so no entry is
    // ever without one.
    const auto& item = publishedItems[request.kvcPath] = {request.type, {sender}, std::move(*subscription)};
    return item.subscription.metaData;
}

// Works even if the key path no longer leads to anything, or the subscription would stay for good.
void Publisher::OnUnsubscribe(const SubscribeMsg& request, IPC::ClientID sender) {
    if (const auto item = publishedItems.find(request.kvcPath); item != publishedItems.end())
        RemoveSubscriber(item, sender);
}

void Publisher::OnClientLeft(IPC::ClientID client) {
    // The iterator moves on before the call, which may erase the entry it was at. Erasing from a
    // map leaves the other iterators valid.
    for (auto item = publishedItems.begin(); item != publishedItems.end();)
        RemoveSubscriber(item++, client);
}

// Does nothing to an entry that the client hasn't subscribed to. When the last subscriber goes,
// the entry goes with it, and its handle ends the callbacks.
void Publisher::RemoveSubscriber(PublishedItems::iterator item, IPC::ClientID subscriber) {
    item->second.subscribers.erase(subscriber);
    if (item->second.subscribers.empty())
        publishedItems.erase(item);
}

// Needs no subscription. A missing item and a delegate that finds another kind of item both give
// success as false with empty bytes.
void Publisher::OnGet(const SubscribeMsg& request, IPC::ClientID sender) {
    const auto found = Find(request.kvcPath, request.type);
    auto value = found ? found->delegate->GetValue(found->value) : std::nullopt;
    const bool success = value.has_value();
    SendAnswer(*messageClient, sender, MessageName::got,
               GotValueMsg{uuid, sender, request.kvcPath, success, std::move(value).value_or(Bytes())});
}

void Publisher::OnSet(const SetValueMsg& request, IPC::ClientID sender) {
    const auto found = Find(request.kvcPath, request.type);
    // Done before the answer is sent, so that a change reported during the call goes out ahead of
    // it. The text mirror relies on this order to keep the reported value instead of the one it
    // asked for.
    const bool success = found && found->delegate->SetValue(found->value, request.value);
    SendAnswer(*messageClient, sender, MessageName::setResult,
               SetValueResultMsg{uuid, request.kvcPath, sender, success});
}

} // namespace RemoteKVC
