// Follows the other instances and mirrors the items that they publish.
#pragma once

#include "IPC/RemoteKVC/Delegates.h"
#include "IPC/RemoteKVC/PublisherDirectory.h"
#include "VyxBase/Util/DestructorObserver.h"
#include "VyxBase/Util/Types.h"
#include "VyxBase/Util/VyxUUID.h"

#include <chrono>
#include <map>
#include <set>
#include <typeindex>
#include <unordered_map>

namespace RemoteKVC {

struct EventMsg;

// The mirror of a publisher's item is found by key-value coding under the publisher's UUID, a dot and the
// item's key path, for as long as somebody subscribes to it. Owned by a shared pointer. [main thread]
class Subscriber : public Controller::KeyValueCoding, public std::enable_shared_from_this<Subscriber> {
public:
    // Ends the subscription when it is destroyed; null if the subscription was refused.
    using SubscriptionHandle = std::unique_ptr<Util::ScopeGuard<std::function<void()>>>;

    explicit Subscriber(std::shared_ptr<IPC::MessageClientInterface> client);
    ~Subscriber() override;

    // The types are the class of the mirrors, and that of single values where there are any.
    void registerDelegate(String typeName, std::shared_ptr<SubscriberDelegate> delegate, std::type_index type,
                          std::optional<std::type_index> valueType = {});

    // The type is the class of the mirror.
    SubscriptionHandle subscribeToRemote(const Util::VyxUUID& publisher, const String& kvcPath,
                                         std::type_index type);

    // Reads a value once, from any publisher that answers.
    template <typename T>
    std::optional<T> get(const Util::VyxUUID& publisher, const String& kvcPath) {
        const auto value = getAny(publisher, kvcPath, typeid(T));
        const T* const held = std::any_cast<T>(&value);
        return held ? std::optional(*held) : std::nullopt;
    }

    Controller::KVCAny getAny(const Util::VyxUUID& publisher, const String& kvcPath,
                              std::type_index valueType);

    // The publishers present. Asks again when the last answer is a minute old.
    std::set<Util::VyxUUID> RefreshConnectedPublishers();

    // A text that publishers don't change all the time. They are asked for it only once.
    std::optional<String> GetText(const Util::VyxUUID& publisher, const String& kvcPath);

    // Waits until what is known of such texts is complete.
    void CompleteTexts() { directory->CompleteTexts(); }

    // Emitted after any publisher has come, left, or changed its UUID or such a text.
    Connectable<>& GetConnectedPublishersChangedSignal() { return connectedPublishersChanged; }

    // A publisher has come, or left.
    Connectable<const Util::VyxUUID&, bool>& GetPublisherConnectionChangedSignal() {
        return publisherConnectionChanged;
    }

    Controller::KVCAny ValueForKey(std::string_view key) override;
    std::set<String> GetKeys() const override;

private:
    struct Subscription;
    class SubscriptionsForSinglePublisher;

    struct DelegateEntry {
        String typeName;
        std::shared_ptr<SubscriberDelegate> delegate;
    };

    struct NewConnection {
        std::shared_ptr<SubscriberDelegate::SubscriptionConnection> connection;
        Bytes metaData;
    };

    void RegisterParameterDelegates();

    void FollowOthers();
    void React(std::function<void()> reaction);
    void OnEvent(const EventMsg& event);

    void SetPublisherPresent(const Util::VyxUUID& publisher, bool present);
    void Reconnect(const Util::VyxUUID& publisher, const String& kvcPath);

    std::shared_ptr<SubscriptionsForSinglePublisher> GetSubscriptionsFor(const Util::VyxUUID& publisher);
    bool Subscribe(const Util::VyxUUID& publisher, const String& kvcPath, const DelegateEntry& entry);
    SubscriptionHandle MakeHandle(const Util::VyxUUID& publisher, const String& kvcPath);
    void Release(const Util::VyxUUID& publisher, const String& kvcPath);
    // Nothing when the publisher refuses, or doesn't answer.
    std::optional<NewConnection> createSubscriptionConnection(const Util::VyxUUID& publisher,
                                                              const String& kvcPath, const String& type);

    Signal<> connectedPublishersChanged;
    Signal<const Util::VyxUUID&, bool> publisherConnectionChanged;
    std::map<String, std::shared_ptr<SubscriptionsForSinglePublisher>, std::less<>>
        publishers; // by UUID text
    std::unordered_map<std::type_index, DelegateEntry> delegatesByValueType;
    std::unordered_map<std::type_index, DelegateEntry> delegatesByType;
    const std::shared_ptr<IPC::MessageClientInterface> messageClient;
    const std::shared_ptr<PublisherDirectory> directory;
    DestructorObserver handlerOwner;
    Tracker tracker;
};

} // namespace RemoteKVC
