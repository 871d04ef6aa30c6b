#include "IPC/RemoteKVC/PublisherDirectory.h"

#include "IPC/Params/StringValue.h"
#include "IPC/RemoteKVC/ConnectedPublishers.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"

#include <algorithm>

namespace RemoteKVC {

namespace {

constexpr auto refreshInterval = std::chrono::minutes(1);
constexpr std::chrono::milliseconds calmingDown(500);

} // namespace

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
    RegisterHandlers(); // first: nobody may slip in between
    TakeCensus();
}

void PublisherDirectory::RegisterHandlers() {
    Follow<UUIDMsg>(MessageName::hello, [this](const UUIDMsg& message, IPC::ClientID client) {
        Add(message.uuid, client);
        changed();
    });
    Follow<UUIDMsg>(MessageName::goodbye, [this](const UUIDMsg& message, IPC::ClientID client) {
        Remove(message.uuid, client);
        changed();
    });
    Follow<UUIDChangedMsg>(MessageName::uuidChanged,
                           [this](const UUIDChangedMsg& message, IPC::ClientID client) {
                               Remove(message.oldUUID, client);
                               Add(message.newUUID, client);
                               changed();
                           });
    messageClient->GetClientLeftSignal().Connect(*this, [this](IPC::ClientID client) {
        messageClient->GetReactions().Run([this, client] { RemoveClient(client); });
    });
    messageClient->GetClientAnswersAgainSignal().Connect(*this, [this](IPC::ClientID) { AskAgainLater(); });

    HandleMessage<GotValueMsg>(*messageClient, MessageName::got, handlerOwner,
                               [this](const GotValueMsg& answer, IPC::ClientID) {
                                   const auto publisher = publishers.find(answer.publisherUUID);
                                   if (answer.success && answer.subscriberID == messageClient->GetID() &&
                                       publisher != publishers.end())
                                       publisher->second.texts[answer.kvcPath] = DecodeString(answer.value);
                               });
    HandleMessage<EventMsg>(*messageClient, MessageName::event, handlerOwner,
                            [this](const EventMsg& event, IPC::ClientID) {
                                const auto publisher = publishers.find(event.publisherUUID);
                                if (publisher == publishers.end())
                                    return;
                                const auto text = publisher->second.texts.find(event.kvcPath);
                                if (text == publisher->second.texts.end() || !text->second)
                                    return;
                                text->second = DecodeString(event.eventData);
                                textChanged(event.kvcPath);
                            });
}

// Who comes or leaves during a census has its turn at the end.
template <typename Message, typename Function>
void PublisherDirectory::Follow(const char* name, const Function& function) {
    HandleMessage<Message>(*messageClient, name, handlerOwner,
                           [this, function](Message&& news, IPC::ClientID client) {
                               messageClient->GetReactions().Run([function, message = std::move(news),
                                                                  client] { function(message, client); });
                           });
}

// Also one that was there: it may publish other things by now, and has no subscribers.
void PublisherDirectory::Add(const Util::VyxUUID& publisher, IPC::ClientID client) {
    publishers.insert_or_assign(publisher, Publisher{client, {}});
    presence(publisher, client, true);
}

// Two that have opened the same project at the same time may share a UUID.
void PublisherDirectory::Remove(const Util::VyxUUID& publisher, IPC::ClientID client) {
    if (IsTaken(publisher, client))
        return;
    publishers.erase(publisher);
    presence(publisher, client, false);
}

// A process that was killed hasn't said goodbye.
void PublisherDirectory::RemoveClient(IPC::ClientID client) {
    const auto found = std::ranges::find_if(
        publishers, [client](const auto& entry) { return entry.second.client == client; });
    if (found == publishers.end())
        return;
    Remove(Util::VyxUUID(found->first), client);
    changed();
}

// Whoever keeps silent is busy: one that has gone has said so, or its client has left.
void PublisherDirectory::TakeCensus() {
    const IPC::Reactions::Request request(messageClient->GetReactions());
    for (const auto& [publisher, client] : GetConnectedPublisherUUIDs(*messageClient)) {
        std::erase_if(publishers, [&](const auto& entry) {
            return entry.second.client == client && entry.first != publisher;
        });
        publishers.try_emplace(publisher, Publisher{client, {}});
    }
    lastCensus = std::chrono::steady_clock::now();
}

// Who answers late has missed questions. Repeated at once, they would make processes under load answer each
// other late for good, and their hosts would wait.
void PublisherDirectory::AskAgainLater() {
    if (askingAgain)
        return;
    const auto tick = [this, isLater = false]() mutable {
        if (!std::exchange(isLater, true))
            return;
        const auto timer = std::move(askingAgain);
        TakeCensus();
        ForgetMissingTexts();
        changed();
    };
    askingAgain = std::make_unique<Platform::Timer>(tick, calmingDown);
}

std::set<Util::VyxUUID> PublisherDirectory::GetOthers(IPC::ClientID client) {
    if (std::chrono::steady_clock::now() - lastCensus >= refreshInterval)
        TakeCensus();
    std::set<Util::VyxUUID> others;
    for (const auto& [uuid, publisher] : publishers)
        if (publisher.client != client)
            others.insert(others.end(), uuid);
    return others;
}

bool PublisherDirectory::IsTaken(const Util::VyxUUID& publisher, IPC::ClientID client) const {
    const auto found = publishers.find(publisher);
    return found != publishers.end() && found->second.client != client;
}

std::optional<String> PublisherDirectory::GetText(const Util::VyxUUID& publisher, const String& kvcPath) {
    const auto find = [&] {
        const auto found = publishers.find(publisher);
        return found == publishers.end() ? nullptr : &found->second.texts;
    };
    if (const auto* const texts = find(); texts && (isAnswerPending || !texts->contains(kvcPath))) {
        textPaths.insert(kvcPath);
        AskForTexts();
    }
    auto* const texts = find();
    return texts ? (*texts)[kvcPath] : std::nullopt;
}

// Each wait takes as long as the slowest of all processes.
void PublisherDirectory::AskForTexts() {
    std::vector<std::pair<IPC::ClientID, SubscribeMsg>> questions; // answers may change the map
    for (auto& [uuid, publisher] : publishers)
        for (const String& path : textPaths)
            if (publisher.texts.try_emplace(path).second)
                questions.push_back({publisher.client, {uuid, path, "string"}});
    for (const auto& [client, question] : questions) {
        const auto bytes = EncodeMessage(question);
        messageClient->SendTo(client, MessageName::subscribe, bytes); // first: no change may be missed
        isAnswerPending |= !messageClient->SendTo(client, MessageName::get, bytes);
    }
    if (isAnswerPending)
        messageClient->WaitForAll();
    isAnswerPending = false;
}

void PublisherDirectory::ForgetMissingTexts() {
    for (auto& [uuid, publisher] : publishers)
        std::erase_if(publisher.texts, [](const auto& text) { return !text.second; });
}

} // namespace RemoteKVC
