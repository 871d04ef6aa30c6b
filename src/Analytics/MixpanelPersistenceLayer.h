// Sends messages to the analytics service, and keeps them on disk until it accepts them.
#pragma once

#include "Analytics/MixpanelDatabase.h"
#include "Analytics/WorkThread.h"
#include "VyxBase/Network/HttpClient.h"
#include "VyxBase/Util/FilePath.h"

#include <atomic>

namespace Analytics {

// A message is stored and sent at once, and deleted when the service has accepted it. The first message that
// it doesn't accept ends all sending: the rest waits until the next layer is made, for five days at most.
// Without a database messages are only sent. [any thread]
class MixpanelPersistenceLayer {
public:
    // Asked, on the work thread or in the destructor, before a message is stored or sent: the user may have
    // changed his mind in another process.
    using Consent = std::function<bool()>;

    MixpanelPersistenceLayer(std::optional<FilePath> database, std::string serviceEndpoint, Consent consent);
    // Stores what is still queued, and waits for neither the service nor the network.
    ~MixpanelPersistenceLayer();
    MixpanelPersistenceLayer(const MixpanelPersistenceLayer&) = delete;
    MixpanelPersistenceLayer& operator=(const MixpanelPersistenceLayer&) = delete;

    void SendOrStoreMessage(MixpanelMessageType type, MixpanelEncodedData data);
    void DeleteAllStoredMessages();

private:
    // Called only by jobs, on the work thread or in the destructor.
    void StartOnWorkThread();
    // Deletes what is stored when the user doesn't agree.
    bool HasConsent();
    void StoreAndSend(MixpanelMessageType type, const std::string& data);
    void SendNextMessage(std::int64_t afterID);
    void Send(std::optional<std::int64_t> id, MixpanelMessageType type, const std::string& data,
              const std::function<void()>& onAccepted);

    const std::optional<FilePath> databasePath;
    const std::string endpoint;
    const Consent hasUserAgreed;
    std::atomic<bool> stopped = false;

    WorkThread workThread;

    // Used only by jobs.
    std::optional<MixpanelDatabase> database;
    std::unique_ptr<Network::HttpClient> client; // its receivers post to the work thread
};

} // namespace Analytics
