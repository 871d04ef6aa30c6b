/*
 * Turns the public calls into jobs for the work thread, which alone store, send and delete. At the
 * start expired messages are deleted, then the stored ones are sent one by one, each success
 * posting the job that fetches the next. New messages are stored and sent beside that chain. Only
 * jobs touch the database and the client, so these need no lock; the atomic stopped flag ends
 * sending, but not storing.
 */
#include "Analytics/MixpanelPersistenceLayer.h"

#include <limits>

namespace Analytics {

namespace {

constexpr std::int64_t LongestStorageSeconds = 5 * 24 * 60 * 60;
constexpr std::chrono::seconds RequestTimeout{30};

const char* GetPath(MixpanelMessageType type) {
    switch (type) {
    case MixpanelMessageType::Track: return "/track/";
    case MixpanelMessageType::Engage: return "/engage/";
    }
    return "";
}

// For a Track message with the data "ab+c" this gives "/track/?data=ab%2Bc&ip=1".
std::string MakeResource(MixpanelMessageType type, const std::string& data) {
    std::string uri = GetPath(type) + std::string("?data=");
    for (const char character : data) {
        // A bare '+' is read as a space.
        if (character == '+')
            uri += "%2B";
        else
            uri += character;
    }
    return uri + "&ip=1";
}

} // namespace

MixpanelPersistenceLayer::MixpanelPersistenceLayer(std::optional<FilePath> path, std::string serviceEndpoint,
                                                   Consent consent)
    : databasePath(std::move(path)), endpoint(std::move(serviceEndpoint)), hasUserAgreed(std::move(consent)) {
    // Posted from the body, when database and client, which are declared after workThread, already
    // exist. It is the first job, so later ones find the database opened if that was possible.
    workThread.Post([this] { StartOnWorkThread(); });
}

MixpanelPersistenceLayer::~MixpanelPersistenceLayer() {
    // Set before Close, so that the jobs that Close still runs store their messages without
    // sending them. Close can't be left to the destructor of workThread, as database and client
    // are destroyed before it.
    stopped = true;
    workThread.Close();
}

void MixpanelPersistenceLayer::SendOrStoreMessage(MixpanelMessageType type, MixpanelEncodedData data) {
    workThread.Post([this, type, text = std::move(data.data)] { StoreAndSend(type, text); });
}

void MixpanelPersistenceLayer::DeleteAllStoredMessages() {
    workThread.Post([this] {
        if (database)
            database->DeleteAll();
    });
}

void MixpanelPersistenceLayer::StartOnWorkThread() {
    if (databasePath)
        database = MixpanelDatabase::Open(*databasePath);
    if (!database)
        return;
    database->DeleteOlderThan(GetCurrentSeconds() - LongestStorageSeconds);
    SendNextMessage(std::numeric_limits<std::int64_t>::min());
}

bool MixpanelPersistenceLayer::HasConsent() {
    const bool agrees = hasUserAgreed();
    if (!agrees && database)
        database->DeleteAll();
    return agrees;
}

void MixpanelPersistenceLayer::StoreAndSend(MixpanelMessageType type, const std::string& data) {
    if (!HasConsent())
        return;
    std::optional<std::int64_t> id;
    if (database)
        id = database->Insert({type, GetCurrentSeconds(), data});
    // Without an id nothing was stored, so there is nothing to delete later, but the message is
    // sent all the same.
    Send(id, type, data, [] {});
}

// Only goes forward, or a message that can't be deleted would be sent again and again.
void MixpanelPersistenceLayer::SendNextMessage(std::int64_t afterID) {
    if (stopped || !HasConsent())
        return;
    // The database needs no check here: the chain starts only after it was opened.
    if (const auto next = database->GetOneMessage(afterID))
        Send(next->id, next->message.type, next->message.data,
             [this, id = next->id] { SendNextMessage(id); });
}

void MixpanelPersistenceLayer::Send(std::optional<std::int64_t> id, MixpanelMessageType type,
                                    const std::string& data, const std::function<void()>& onAccepted) {
    if (stopped)
        return;
    if (!client)
        client = Network::HttpClient::Open(endpoint, RequestTimeout);

    // Holds copies, because it runs in a later job, when the references given to Send may be gone.
    const auto finish = [this, id, data, onAccepted] {
        if (id)
            database->Delete(*id, data);
        onAccepted();
    };
    const auto receive = [this, finish](const Network::HttpClient::Answer& answer) {
        if (answer.status == 200)
            workThread.Post(finish);
        else
            workThread.Post([this] { stopped = true; });
    };
    // Damaged data will never reach the service, and must not hold up the others.
    if (!client->Send({MakeResource(type, data)}, receive))
        workThread.Post(finish);
}

} // namespace Analytics
