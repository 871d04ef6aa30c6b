/*
 * Keeps one table of publishers, their clients and their texts, fed by announcements that arrive
 * as messages and by asking. A census fills the table at the start, renews it when GetOthers finds
 * it a minute old, and repeats after a client answers again. Texts enter through SetText, whether
 * they come as answers to AskForText or as events. Changes made inside ReportAfter are gathered
 * into one changed signal, while presence is emitted at once for a single publisher.
 */
#include "IPC/RemoteKVC/PublisherDirectory.h"

#include "IPC/Params/StringValue.h"
#include "IPC/RemoteKVC/ConnectedPublishers.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"

#include <algorithm>

namespace RemoteKVC {

namespace {

// Only compared in GetOthers: no timer belongs to it, so a table that nobody queries may grow
// older than this.
constexpr auto refreshInterval = std::chrono::minutes(1);
constexpr std::chrono::milliseconds calmingDown(500);

} // namespace

// The static pointer is weak, so the directory ends with its last holder, and the next call makes
// a new one that starts with its own census.
std::shared_ptr<PublisherDirectory> PublisherDirectory::Get() {
    static std::weak_ptr<PublisherDirectory> shared;
    auto directory = shared.lock();
    if (!directory) {
        directory = std::make_shared<PublisherDirectory>(
            std::make_shared<IPC::MessageClient_SharedDataMux>(2, std::nullopt, 44100.0f));
        shared = directory;
    }
    return directory;
}

PublisherDirectory::PublisherDirectory(std::shared_ptr<IPC::MessageClientInterface> client)
    : messageClient(std::move(client)) {
    RegisterHandlers(); // first, so that nobody slips in between
    TakeCensus();
}

// The guard lowers the depth before the check below, even if the change throws. Example:
// AskAgainLater enters at depth 1 and CompleteTexts inside it at depth 2; the inner end sees 1 and
// leaves hasChanged set, the outer end sees 0 and emits once.
template <typename Function>
void PublisherDirectory::ReportAfter(const Function& change) {
    {
        ++reportDepth;
        const Util::ScopeGuard end([this] { --reportDepth; });
        change();
    }
    // The flag is cleared before the signal goes out, so that a change made by a receiver sets it
    // anew and is reported as well.
    if (reportDepth == 0 && std::exchange(hasChanged, false))
        changed();
}

void PublisherDirectory::RegisterHandlers() {
    Follow<UUIDMsg>(MessageName::hello,
                    [this](const UUIDMsg& message, IPC::ClientID client) { Add(message.uuid, client); });
    Follow<UUIDMsg>(MessageName::goodbye,
                    [this](const UUIDMsg& message, IPC::ClientID client) { Remove(message.uuid, client); });
    // Both steps run in one reaction, so receivers of the changed signal hear of the exchange
    // once, when the old UUID is already gone.
    Follow<UUIDChangedMsg>(MessageName::uuidChanged,
                           [this](const UUIDChangedMsg& message, IPC::ClientID client) {
                               Remove(message.oldUUID, client);
                               Add(message.newUUID, client);
                           });
    // Doesn't go through Follow, which reports in any case: RemoveClient reports only if a
    // publisher was still present.
    messageClient->GetClientLeftSignal().Connect(*this, [this](IPC::ClientID client) {
        messageClient->GetReactions().Run([this, client] { RemoveClient(client); });
    });
    messageClient->GetClientAnswersAgainSignal().Connect(*this, [this](IPC::ClientID) { AskAgainLater(); });

    HandleMessage<GotValueMsg>(
        *messageClient, MessageName::got, handlerOwner, [this](const GotValueMsg& answer, IPC::ClientID) {
            // Answers to other subscribers are passed over. A failed answer leaves no text, so
            // CompleteTexts will ask for it again.
            if (answer.subscriberID == messageClient->GetID())
                SetText(answer.publisherUUID, answer.kvcPath,
                        answer.success ? std::optional(DecodeString(answer.value)) : std::nullopt);
        });
    HandleMessage<EventMsg>(
        *messageClient, MessageName::event, handlerOwner, [this](const EventMsg& event, IPC::ClientID) {
            // There are more changes of other things than of texts.
            if (textPaths.contains(event.kvcPath) && GetText(event.publisherUUID, event.kvcPath))
                SetText(event.publisherUUID, event.kvcPath, DecodeString(event.eventData));
        });
}

// Whoever comes or leaves during a census is handled at its end.
template <typename Message, typename Function>
void PublisherDirectory::Follow(const char* name, const Function& function) {
    HandleMessage<Message>(
        *messageClient, name, handlerOwner, [this, function](Message&& news, IPC::ClientID client) {
            // The message moves into the reaction, which may run after this handler has returned.
            messageClient->GetReactions().Run([this, function, message = std::move(news), client] {
                ReportAfter([&] {
                    function(message, client);
                    hasChanged = true;
                });
            });
        });
}

// A known publisher counts as new, too: it may publish other things by now, and has no subscribers.
void PublisherDirectory::Add(const Util::VyxUUID& publisher, IPC::ClientID client) {
    // The entry has to be complete before the questions go out, since SetText drops answers about
    // publishers that aren't in the table.
    auto& known = publishers[publisher];
    // Texts belong to the pair of UUID and client. The same client's old texts stay readable until
    // new answers replace them.
    if (known.client != client)
        known.texts.clear();
    known.client = client;
    known.isPresent = true;
    for (const String& path : std::set(textPaths))
        AskForText(publisher, client, path);
    presence(publisher, client, true);
}

// Two that have opened the same project at the same time may share a UUID.
void PublisherDirectory::Remove(const Util::VyxUUID& publisher, IPC::ClientID client) {
    // Example: clients 3 and 5 share a UUID and 5 came last, so the entry names 5. A goodbye from
    // 3 finds it taken and changes nothing; one from 5 marks it absent.
    if (IsTaken(publisher, client))
        return;
    // The entry and its texts stay for a return, and GetText still finds them.
    if (const auto found = publishers.find(publisher); found != publishers.end())
        found->second.isPresent = false;
    presence(publisher, client, false);
}

// A process that was killed hasn't said goodbye.
void PublisherDirectory::RemoveClient(IPC::ClientID client) {
    std::vector<Util::VyxUUID> left;
    // Unlike Remove, this drops the entries for good, absent ones included, but only those still
    // present are reported. Receivers run after the table has been cleared, not while it is being
    // walked.
    std::erase_if(publishers, [&](const auto& entry) {
        const auto& [uuid, publisher] = entry;
        if (publisher.client == client && publisher.isPresent)
            left.push_back(uuid);
        return publisher.client == client;
    });
    ReportAfter([&] {
        for (const auto& uuid : left)
            presence(uuid, client, false);
        hasChanged |= !left.empty();
    });
}

// Publishers that keep silent are busy: one that has gone has said so, or its client has left.
void PublisherDirectory::TakeCensus() {
    const IPC::Reactions::Request request(messageClient->GetReactions());
    // A client counts with the one UUID it answers with: if client 4 was listed under A and now
    // answers B, A is erased. An entry that is present stays as it is; a new or absent one starts
    // afresh without texts.
    for (const auto& [publisher, client] : GetConnectedPublisherUUIDs(*messageClient)) {
        std::erase_if(publishers, [&](const auto& entry) {
            return entry.second.client == client && entry.first != publisher;
        });
        if (auto& known = publishers[publisher]; !known.isPresent)
            known = {client, true};
    }
    lastCensus = std::chrono::steady_clock::now();
}

// Whoever answers late has missed questions. Repeated at once, these would make processes under load answer
// each other late for good, and their hosts would wait.
void PublisherDirectory::AskAgainLater() {
    // One timer serves all: further late answers join the round that is already planned.
    if (askingAgain)
        return;
    const auto tick = [this, isLater = false]() mutable {
        if (!std::exchange(isLater, true))
            return;
        // Emptying askingAgain first lets a late answer during this census plan another round. The
        // timer itself lives until the tick is over.
        const auto timer = std::move(askingAgain);
        ReportAfter([this] {
            TakeCensus();
            CompleteTexts();
            hasChanged = true;
        });
    };
    askingAgain = std::make_unique<Platform::Timer>(tick, calmingDown);
}

std::set<Util::VyxUUID> PublisherDirectory::GetOthers(IPC::ClientID client) {
    if (std::chrono::steady_clock::now() - lastCensus >= refreshInterval)
        TakeCensus();
    std::set<Util::VyxUUID> others;
    for (const auto& [uuid, publisher] : publishers)
        if (publisher.isPresent && publisher.client != client)
            others.insert(others.end(), uuid);
    return others;
}

bool PublisherDirectory::IsTaken(const Util::VyxUUID& publisher, IPC::ClientID client) const {
    const auto found = publishers.find(publisher);
    return found != publishers.end() && found->second.isPresent && found->second.client != client;
}

// The path is recorded before asking, because CompleteTexts walks textPaths. A first call may
// therefore wait for other processes.
std::optional<String> PublisherDirectory::GetText(const Util::VyxUUID& publisher, const String& kvcPath) {
    if (textPaths.insert(kvcPath).second)
        CompleteTexts();
    const auto found = publishers.find(publisher);
    return found == publishers.end() ? std::nullopt : found->second.texts[kvcPath];
}

void PublisherDirectory::FollowTexts(std::initializer_list<const char*> kvcPaths) {
    const auto count = textPaths.size();
    textPaths.insert(kvcPaths.begin(), kvcPaths.end());
    if (textPaths.size() > count)
        CompleteTexts();
}

// One wait for all: it takes as long as the slowest of all processes.
void PublisherDirectory::CompleteTexts() {
    ReportAfter([this] {
        // Joined with &= rather than &&, so that every question is sent even after one has found
        // no immediate answer.
        bool isAnswered = true;
        for (auto& [uuid, publisher] : std::map(publishers)) // answers may change it
            for (const String& path : std::set(textPaths))
                if (publisher.isPresent && !publisher.texts[path])
                    isAnswered &= AskForText(uuid, publisher.client, path);
        if (!isAnswered)
            messageClient->WaitForAll();
    });
}

// The result speaks of the get alone. The text itself arrives through the handler of got, which
// calls SetText.
bool PublisherDirectory::AskForText(const Util::VyxUUID& publisher, IPC::ClientID client,
                                    const String& kvcPath) {
    const auto question = EncodeMessage(SubscribeMsg{publisher, kvcPath, "string"});
    messageClient->SendTo(client, MessageName::subscribe, question); // first: no change may be missed
    return messageClient->SendTo(client, MessageName::get, question);
}

void PublisherDirectory::SetText(const Util::VyxUUID& publisher, const String& kvcPath,
                                 std::optional<String> text) {
    // An unchanged text ends here, so repeated answers don't emit the changed signal.
    const auto found = publishers.find(publisher);
    if (found == publishers.end() || found->second.texts[kvcPath] == text)
        return;
    ReportAfter([&] {
        found->second.texts[kvcPath] = std::move(text);
        hasChanged = true;
    });
}

} // namespace RemoteKVC
