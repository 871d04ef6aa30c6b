#include "Analytics/MixpanelPersistenceLayer.h"

#include "VyxBase/Network/HttpTransport.h"

#include <cpprest/http_client.h>

#include <limits>

namespace Analytics {

namespace {

constexpr std::int64_t LongestStorageSeconds = 5 * 24 * 60 * 60;

const char* GetPath(MixpanelMessageType type) {
    switch (type) {
    case MixpanelMessageType::Track: return "/track/";
    case MixpanelMessageType::Engage: return "/engage/";
    }
    return "";
}

// Throws when damaged data makes no URI.
web::uri MakeURI(MixpanelMessageType type, const std::string& data) {
    std::string uri = GetPath(type) + std::string("?data=");
    for (const char character : data) {
        // A bare one is read as a blank.
        if (character == '+')
            uri += "%2B";
        else
            uri += character;
    }
    return web::uri(uri + "&ip=1");
}

bool IsAccepted(const pplx::task<web::http::http_response>& request) {
    try {
        return request.get().status_code() == web::http::status_codes::OK;
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace

MixpanelPersistenceLayer::MixpanelPersistenceLayer(std::optional<FilePath> path, std::string serviceEndpoint)
    : databasePath(std::move(path)), endpoint(std::move(serviceEndpoint)) {
    workThread.Post([this] { StartOnWorkThread(); });
}

MixpanelPersistenceLayer::~MixpanelPersistenceLayer() {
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

void MixpanelPersistenceLayer::StoreAndSend(MixpanelMessageType type, const std::string& data) {
    std::optional<std::int64_t> id;
    if (database)
        id = database->Insert({type, GetCurrentSeconds(), data});
    Send(id, type, data, [] {});
}

// The way forward only: a message that can't be deleted would be sent again and again.
void MixpanelPersistenceLayer::SendNextMessage(std::int64_t afterID) {
    if (stopped)
        return;
    if (const auto next = database->GetOneMessage(afterID))
        Send(next->id, next->message.type, next->message.data,
             [this, id = next->id] { SendNextMessage(id); });
}

void MixpanelPersistenceLayer::Send(std::optional<std::int64_t> id, MixpanelMessageType type,
                                    const std::string& data, const std::function<void()>& onAccepted) {
    if (stopped)
        return;
    if (!client)
        client = Network::MakeHttpClient(web::uri(endpoint), {});

    const auto finish = [this, id, onAccepted] {
        if (id)
            database->Delete(*id);
        onAccepted();
    };
    web::http::http_request request(web::http::methods::GET);
    try {
        request.set_request_uri(MakeURI(type, data));
    } catch (const web::uri_exception&) {
        // It will never reach the service, and must not hold up the others.
        workThread.Post(finish);
        return;
    }
    requests.AddTask([&](const pplx::cancellation_token& token) {
        return client->request(request, token)
            .then([this, finish](const pplx::task<web::http::http_response>& answer) {
                if (IsAccepted(answer))
                    workThread.Post(finish);
                else
                    workThread.Post([this] { stopped = true; });
            });
    });
}

} // namespace Analytics
