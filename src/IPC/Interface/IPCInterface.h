// An instance's endpoint among the others: what it publishes, what it mirrors, and who its partners are.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/Types.h"
#include "VyxBase/Util/VyxUUID.h"

#include <memory>
#include <optional>

namespace Controller {
class KeyValueCoding;
}

namespace RemoteKVC {

class Publisher;
class Subscriber;

// Works without a channel too: then there are no partners. [main thread]
class IPCInterface : public Trackable, public noncopyable {
public:
    // Whether another instance counts as a partner.
    using AcceptPublisher = std::function<bool(IPCInterface&, const Util::VyxUUID&)>;

    struct ConnectedPublisher {
        Util::VyxUUID uuid;
        String name;

        friend bool operator==(const ConnectedPublisher&, const ConnectedPublisher&) = default;
    };

    // Publishes the map's items. Partners give their names under the first of the paths that they have.
    IPCInterface(std::shared_ptr<Controller::KeyValueCoding> kvc,
                 std::shared_ptr<IPC::MessageClientInterface> client, std::vector<String> partnerNamePaths,
                 AcceptPublisher accept);
    ~IPCInterface();

    // Starts publishing again, under the same UUID where no other instance has taken it.
    void recreatePublisher();

    // The partners that have a name, in the order of their UUIDs. Busy ones are included.
    std::vector<ConnectedPublisher> getConnectedPublishers();
    // Whether one instance is among them.
    bool isConnectedPublisher(const Util::VyxUUID& uuid);

    // Between these, changes are reported. Calls are counted.
    void startObservingPublishers();
    void stopObservingPublishers();

    // Emitted when observing begins and, while observed, after any change of the partners or their names.
    Connectable<>& GetPublishersChangedSignal() { return publishersChanged; }

    Publisher& GetPublisher() { return *publisher; }

    // Key-value coding of the partners' items too.
    Subscriber& GetSubscriber() { return *subscriber; }

private:
    void updateConnectedPublishers();
    std::optional<String> GetPartnerName(const Util::VyxUUID& uuid);

    Signal<> publishersChanged;
    const std::shared_ptr<Controller::KeyValueCoding> keyValueCoding;
    const std::shared_ptr<IPC::MessageClientInterface> messageClient;
    const AcceptPublisher acceptPublisher;
    const std::vector<String> namePaths;
    std::shared_ptr<Publisher> publisher;
    std::shared_ptr<Subscriber> subscriber;
    unsigned observerCount = 0;
};

} // namespace RemoteKVC
