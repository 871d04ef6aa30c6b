// What the instances of this process know of all publishers, so that only one of them has to ask.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "Platform/Base/Timer.h"
#include "VyxBase/Util/DestructorObserver.h"
#include "VyxBase/Util/Types.h"
#include "VyxBase/Util/VyxUUID.h"

#include <chrono>
#include <initializer_list>
#include <map>
#include <memory>
#include <optional>
#include <set>

namespace RemoteKVC {

// Follows what publishers announce. [main thread]
class PublisherDirectory : public Trackable, public noncopyable {
public:
    // The process's own, for as long as anybody holds it.
    static std::shared_ptr<PublisherDirectory> Get();

    explicit PublisherDirectory(std::shared_ptr<IPC::MessageClientInterface> client);

    // The publishers present, except the client's own. Asks again when the last answer is a minute old.
    std::set<Util::VyxUUID> GetOthers(IPC::ClientID client);
    // Whether another client has it, as far as is known.
    bool IsTaken(const Util::VyxUUID& publisher, IPC::ClientID client) const;

    // A text parameter of a publisher, as far as is known. All publishers are asked when a path is new here;
    // from then on newcomers are asked as they come, without waiting for them, and changes are followed.
    std::optional<String> GetText(const Util::VyxUUID& publisher, const String& kvcPath);
    // Follows several new paths at once.
    void FollowTexts(std::initializer_list<const char*> kvcPaths);
    // Asks again for what wasn't there, and waits for all answers.
    void CompleteTexts();

    // A client's publisher has come, or left.
    Connectable<const Util::VyxUUID&, IPC::ClientID, bool>& GetPresenceSignal() { return presence; }

    // Emitted after any publisher has come, left or changed its UUID, or a text has changed or become known
    // late.
    Connectable<>& GetChangedSignal() { return changed; }

private:
    struct Publisher {
        IPC::ClientID client = 0;
        bool isPresent = false;                          // otherwise it may return soon
        std::map<String, std::optional<String>> texts{}; // by key path
    };

    // Runs what may change something. The outermost of such calls reports it when it ends: news may come
    // while one waits for others.
    template <typename Function>
    void ReportAfter(const Function& change);

    void RegisterHandlers();
    template <typename Message, typename Function>
    void Follow(const char* name, const Function& function);
    void Add(const Util::VyxUUID& publisher, IPC::ClientID client);
    void Remove(const Util::VyxUUID& publisher, IPC::ClientID client);
    void RemoveClient(IPC::ClientID client);

    void TakeCensus();
    void AskAgainLater();
    // Whether the answer is there already.
    bool AskForText(const Util::VyxUUID& publisher, IPC::ClientID client, const String& kvcPath);
    void SetText(const Util::VyxUUID& publisher, const String& kvcPath, std::optional<String> text);

    Signal<const Util::VyxUUID&, IPC::ClientID, bool> presence;
    Signal<> changed;
    const std::shared_ptr<IPC::MessageClientInterface> messageClient;
    DestructorObserver handlerOwner;
    std::map<Util::VyxUUID, Publisher> publishers;
    std::chrono::steady_clock::time_point lastCensus;
    std::set<String> textPaths;
    unsigned reportDepth = 0;
    bool hasChanged = false;
    std::unique_ptr<Platform::Timer> askingAgain;
};

} // namespace RemoteKVC
