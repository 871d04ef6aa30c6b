#include "VyxBase/Network/Http.h"

#include "Platform/Base/Text.h"
#include "VyxBase/Network/ConnectionError.h"
#include "VyxBase/Network/HttpClient.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <stdexcept>
#include <string_view>

namespace Network {

namespace {

constexpr const char* sourceFile = "VyxBase/Network/Http";
constexpr std::chrono::hours noTimeout(24 * 365);

struct StatusText {
    int status;
    const char* text;
};

constexpr StatusText statusTexts[] = {
    {201, "created"},           {202, "accepted"},           {204, "no content"},
    {400, "bad request"},       {401, "unauthorized"},       {403, "forbidden"},
    {404, "not found"},         {405, "method not allowed"}, {408, "request timed out"},
    {413, "request too large"}, {429, "too many requests"},  {500, "internal server error"},
    {501, "not implemented"},   {502, "bad gateway"},        {503, "service unavailable"},
    {504, "gateway timed out"},
};

String GetStatusText(int status) {
    const auto* found = std::find_if(std::begin(statusTexts), std::end(statusTexts),
                                     [status](const StatusText& entry) { return entry.status == status; });
    return found == std::end(statusTexts) ? String("status %1").Arg(String::FromInt(status))
                                          : String(found->text);
}

std::string GetValidText(const String& text) {
    return Platform::IsValidUTF8(text.GetView()) ? text.GetBytes() : std::string();
}

// What comes after the server's name, without the fragment, which servers don't see.
std::string GetResource(std::string_view url) {
    url = url.substr(0, url.find('#'));
    const auto server = url.find("://");
    const auto resource = server == url.npos ? url.npos : url.find_first_of("/?", server + 3);
    return resource == url.npos ? "/" : std::string(url.substr(resource));
}

} // namespace

struct Http::Exchange {
    enum class State { Running, Broken, Done };

    void End(const HttpResult& result, bool isPost) {
        const std::lock_guard lock(mutex);
        if (state != State::Running)
            return; // abandoned meanwhile
        body = result.body;
        state = State::Done;
        if (result.status == 0 && isPost) {
            error = String(result.error);
        } else if (result.status == 0) {
            state = State::Broken;
            error = String("Internal stream error %1, %2")
                        .Arg(String(result.errorDomain))
                        .Arg(String::FromInt(result.errorCode));
        } else if (result.status != 200 && isPost) {
            error = GetStatusText(result.status);
        }
    }

    bool HasEnded(bool hasNoTimeout) {
        const std::lock_guard lock(mutex);
        return state == State::Done || (state == State::Broken && hasNoTimeout);
    }

    // Does nothing after the end.
    void Abandon() {
        const std::lock_guard lock(mutex);
        if (state == State::Running)
            error = "HTTP Timeout";
        state = State::Done;
    }

    std::mutex mutex;
    State state = State::Running;
    String error = "";
    std::string body;
};

Http::Http() = default;

Http::~Http() = default;

void Http::Prepare(int timeoutMilliseconds) {
    if (exchange) {
        const std::lock_guard lock(exchange->mutex);
        if (exchange->state == Exchange::State::Running)
            throw Exception::ConnectionError("Request already pending.", sourceFile, __LINE__);
    }
    exchange = std::make_shared<Exchange>();
    timeout = std::chrono::milliseconds(timeoutMilliseconds);
    startTime = std::chrono::steady_clock::now();
}

void Http::Get(const String& url, const Headers& headers, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    HttpRequest request;
    for (const auto& [name, value] : headers)
        request.headers[GetValidText(name)] = GetValidText(value);
    Start(url, std::move(request), false);
}

void Http::Post(const String& url, const String& body, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    HttpRequest request{.method = "POST", .resource = {}, .headers = {}, .body = body.GetBytes()};
    request.headers["Content-Type"] = "application/x-www-form-urlencoded";
    Start(url, std::move(request), true);
}

void Http::Start(const String& url, HttpRequest request, bool isPost) {
    const std::string address = GetValidText(url);
    request.resource = GetResource(address);
    bool started = false;
    try {
        client = std::make_unique<HttpClient>(address, noTimeout);
        started = client->Send(
            request, [shared = exchange, isPost](const HttpResult& result) { shared->End(result, isPost); });
    } catch (const std::invalid_argument&) {
    }
    if (started)
        return;
    const std::lock_guard lock(exchange->mutex);
    exchange->state = Exchange::State::Done;
    exchange->error = "Could not make connection";
    if (!isPost)
        throw Exception::ConnectionError(exchange->error, sourceFile, __LINE__);
}

bool Http::WaitForCompletion() {
    if (!exchange)
        return true;
    const bool isTimeOver = timeout.count() >= 0 && std::chrono::steady_clock::now() - startTime > timeout;
    if (!exchange->HasEnded(timeout.count() < 0) && !isTimeOver)
        return false;
    exchange->Abandon();
    client.reset();
    return true;
}

String Http::GetErrorString() const {
    if (!exchange)
        return {};
    const std::lock_guard lock(exchange->mutex);
    return exchange->error;
}

String Http::GetResponseString() const {
    if (!exchange)
        return {};
    const std::lock_guard lock(exchange->mutex);
    return String(exchange->body.c_str());
}

} // namespace Network
