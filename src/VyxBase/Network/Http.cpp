#include "VyxBase/Network/Http.h"

#include "Platform/Base/Text.h"
#include "VyxBase/Network/ConnectionError.h"
#include "VyxBase/Network/HttpClient.h"

#include <algorithm>
#include <mutex>

namespace Network {

namespace {

constexpr const char* sourceFile = "VyxBase/Network/Http";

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

} // namespace

// One request, and what has become of it.
struct Http::Exchange {
    enum class State { Running, Broken, Done };

    explicit Exchange(bool forPost) : isPost(forPost) {}

    void Start(const String& url, const HttpClient::Request& request) {
        constexpr std::chrono::seconds noTimeout{0}; // this class has its own
        client = HttpClient::Open(GetValidText(url), noTimeout);
        client->Send(request, [this](HttpClient::Answer answer) { End(std::move(answer)); });
    }

    void End(HttpClient::Answer answer) {
        const std::lock_guard lock(mutex);
        if (state != State::Running)
            return;
        state = answer.failure && !isPost ? State::Broken : State::Done;
        body = std::move(answer.body);
        if (state == State::Broken)
            error = String("Internal stream error %1, %2")
                        .Arg(answer.failure->code.category().name())
                        .Arg(String::FromInt(answer.failure->code.value()));
        else if (answer.failure)
            error = String(answer.failure->text);
        else if (isPost && answer.status != 200)
            error = GetStatusText(answer.status);
    }

    bool HasEnded(bool hasNoTimeout) {
        const std::lock_guard lock(mutex);
        return state == State::Done || (state == State::Broken && hasNoTimeout);
    }

    // Does nothing after the end.
    void Abandon() {
        {
            const std::lock_guard lock(mutex);
            if (state == State::Running)
                error = "HTTP Timeout";
            state = State::Done;
        }
        client.reset();
    }

    const bool isPost;
    std::mutex mutex;
    State state = State::Running;
    String error = "";
    std::string body;
    std::unique_ptr<HttpClient> client; // destroyed first, since its receiver uses the rest
};

Http::Http() = default;

Http::~Http() = default;

void Http::Prepare(int timeoutMilliseconds) {
    if (exchange) {
        const std::lock_guard lock(exchange->mutex);
        if (exchange->state == Exchange::State::Running)
            throw Exception::ConnectionError("Request already pending.", sourceFile, __LINE__);
    }
    timeout = std::chrono::milliseconds(timeoutMilliseconds);
    startTime = std::chrono::steady_clock::now();
}

void Http::Get(const String& url, const Headers& headers, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    HttpClient::Request request;
    for (const auto& [name, value] : headers)
        request.headers.emplace_back(GetValidText(name), GetValidText(value));
    exchange = std::make_unique<Exchange>(false);
    try {
        exchange->Start(url, request);
    } catch (const std::exception& exception) {
        exchange.reset();
        throw Exception::ConnectionError(exception.what(), sourceFile, __LINE__);
    }
}

void Http::Post(const String& url, const String& body, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    exchange = std::make_unique<Exchange>(true);
    try {
        exchange->Start(url, {.form = body.GetBytes()});
    } catch (const std::exception&) {
        exchange->state = Exchange::State::Done;
        exchange->error = "Could not make connection";
    }
}

bool Http::WaitForCompletion() {
    if (!exchange)
        return true;
    const bool isTimeOver = timeout.count() >= 0 && std::chrono::steady_clock::now() - startTime > timeout;
    if (!exchange->HasEnded(timeout.count() < 0) && !isTimeOver)
        return false;
    exchange->Abandon();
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
