#include "VyxBase/Network/Http.h"

#include "Platform/Base/Text.h"
#include "VyxBase/Network/ConnectionError.h"
#include "VyxBase/Network/HttpTransport.h"

#include <cpprest/http_client.h>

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

// One request, which its client may forget while it is on its way.
struct Http::Exchange : std::enable_shared_from_this<Exchange> {
    enum class State { Running, Broken, Done };

    explicit Exchange(bool forPost) : isPost(forPost) {}

    ~Exchange() { cancellation.cancel(); }

    void Start(const String& url, web::http::http_request request) {
        const web::uri address(GetValidText(url));
        if (address.host().empty())
            throw web::uri_exception("The address names no server");
        request.set_request_uri(address.resource());
        web::http::client::http_client_config config;
        config.set_timeout(std::chrono::seconds(0)); // this class has its own
        const auto client = MakeHttpClient(address.authority(), config);
        const std::weak_ptr<Exchange> weak = weak_from_this();
        const auto status = std::make_shared<web::http::status_code>();
        client->request(request, cancellation.get_token())
            .then([status](const web::http::http_response& response) {
                *status = response.status_code();
                return response.extract_utf8string(true);
            })
            .then([weak, status](const pplx::task<std::string>& answer) {
                const auto exchange = weak.lock();
                try {
                    const std::string text = answer.get();
                    if (exchange)
                        exchange->End(*status, text);
                } catch (const std::exception& exception) {
                    if (exchange)
                        exchange->Fail(exception);
                }
            });
    }

    void End(int status, std::string text) {
        const std::lock_guard lock(mutex);
        if (state != State::Running)
            return;
        state = State::Done;
        body = std::move(text);
        if (isPost && status != web::http::status_codes::OK)
            error = GetStatusText(status);
    }

    void Fail(const std::exception& reason) {
        const std::lock_guard lock(mutex);
        if (state != State::Running)
            return;
        state = isPost ? State::Done : State::Broken;
        error = String(reason.what());
        if (isPost)
            return;
        const auto* exception = dynamic_cast<const web::http::http_exception*>(&reason);
        const auto code = exception ? exception->error_code() : std::error_code();
        error = String("Internal stream error %1, %2")
                    .Arg(code.category().name())
                    .Arg(String::FromInt(code.value()));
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
        cancellation.cancel();
    }

    const bool isPost;
    pplx::cancellation_token_source cancellation;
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
    timeout = std::chrono::milliseconds(timeoutMilliseconds);
    startTime = std::chrono::steady_clock::now();
}

void Http::Get(const String& url, const Headers& headers, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    web::http::http_request request(web::http::methods::GET);
    for (const auto& [name, value] : headers)
        request.headers().add(GetValidText(name), GetValidText(value));
    exchange = std::make_shared<Exchange>(false);
    try {
        exchange->Start(url, std::move(request));
    } catch (const std::exception& exception) {
        exchange.reset();
        throw Exception::ConnectionError(exception.what(), sourceFile, __LINE__);
    }
}

void Http::Post(const String& url, const String& body, int timeoutMilliseconds) {
    Prepare(timeoutMilliseconds);
    web::http::http_request request(web::http::methods::POST);
    request.set_body(std::vector<unsigned char>(body.GetView().begin(), body.GetView().end()));
    request.headers().set_content_type("application/x-www-form-urlencoded");
    exchange = std::make_shared<Exchange>(true);
    try {
        exchange->Start(url, std::move(request));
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
