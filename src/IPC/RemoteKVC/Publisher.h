// Serves an instance's parameters and meter streams to the other instances.
#pragma once

#include "IPC/RemoteKVC/Delegates.h"
#include "VyxBase/Util/DestructorObserver.h"
#include "VyxBase/Util/Types.h"
#include "VyxBase/Util/VyxUUID.h"

#include <map>
#include <set>

namespace RemoteKVC {

class PublisherDirectory;
struct SetValueMsg;
struct SubscribeMsg;

// Known to the others by its UUID. [main thread]
class Publisher : public std::enable_shared_from_this<Publisher>, public noncopyable {
public:
    using Setup = std::function<void(Publisher&)>;

    // Takes the requested UUID unless it is null or another publisher has it. Announced after the set-up,
    // which adds delegates. The map must outlive the publisher.
    static std::shared_ptr<Publisher> Create(Controller::KeyValueCoding* kvc,
                                             std::shared_ptr<IPC::MessageClientInterface> client,
                                             const Setup& setup, const Util::VyxUUID& requestedUUID = {});
    ~Publisher();

    // The first delegate of a type stays.
    void AddPublishDelegate(String typeName, std::shared_ptr<PublishDelegate> delegate);

    const Util::VyxUUID& GetUUID() const { return uuid; }

    // Ends all subscriptions. False, and nothing changes, when another publisher has the UUID.
    bool ChangeUUID(const Util::VyxUUID& newUUID);

private:
    struct PublishedItem {
        String type;
        std::set<IPC::ClientID> subscribers; // never empty
        PublishDelegate::Subscription subscription;
    };

    using PublishedItems = std::map<String, PublishedItem>; // by key path

    struct FoundItem {
        std::shared_ptr<PublishDelegate> delegate;
        Controller::KVCAny value;
    };

    Publisher(Controller::KeyValueCoding* kvc, std::shared_ptr<IPC::MessageClientInterface> client,
              const Util::VyxUUID& requestedUUID);

    bool IsTaken(const Util::VyxUUID& wantedUUID) const;
    void RegisterHandlers();
    template <typename Request>
    void Handle(const char* message, void (Publisher::*handler)(const Request&, IPC::ClientID));
    // Nothing when there is no such item, or no delegate for the type.
    std::optional<FoundItem> Find(const String& kvcPath, const String& type);

    void OnSubscribe(const SubscribeMsg& request, IPC::ClientID sender);
    void OnUnsubscribe(const SubscribeMsg& request, IPC::ClientID sender);
    void OnGet(const SubscribeMsg& request, IPC::ClientID sender);
    void OnSet(const SetValueMsg& request, IPC::ClientID sender);

    // The item's metadata, or nothing when it is refused.
    std::optional<Bytes> Subscribe(const SubscribeMsg& request, IPC::ClientID sender);
    void OnClientLeft(IPC::ClientID client);
    void RemoveSubscriber(PublishedItems::iterator item, IPC::ClientID subscriber);

    Controller::KeyValueCoding* const keyValueCoding;
    const std::shared_ptr<IPC::MessageClientInterface> messageClient;
    const std::shared_ptr<PublisherDirectory> directory;
    std::map<String, std::shared_ptr<PublishDelegate>> delegates;
    PublishedItems publishedItems;
    Util::VyxUUID uuid;
    std::unique_ptr<DestructorObserver> handlerOwner;
    Tracker tracker;
};

} // namespace RemoteKVC
