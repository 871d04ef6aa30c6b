#include "VyxBase/Network/Transport/HttpTransport.h"

#include "Platform/Base/BlockedSignals.h"
#include "VyxBase/Network/Transport/HttpConnection.h"

#include <cpprest/containerstream.h>
#include <cpprest/http_client.h>
#include <pplx/threadpool.h>

#include <mutex>
#include <system_error>
#include <thread>

namespace Network {

namespace {

namespace http = boost::beast::http;

using web::http::http_exception;
using web::http::http_request;
using web::http::http_response;
using web::http::client::http_client;
using web::http::client::http_client_config;

void SetAddress(HttpConnection::Request& request, const web::uri& address) {
    request.set(http::field::host, address.is_port_default()
                                       ? address.host()
                                       : address.host() + ":" + std::to_string(address.port()));
    const std::string resource = address.resource().to_string();
    request.target(resource.empty() ? "/" : resource);
}

bool IsRedirect(int status) {
    return status == 301 || status == 302 || status == 303 || status == 307 || status == 308;
}

// A redirected form isn't sent again, unless the status says so.
void PrepareRedirect(HttpConnection::Request& request, int status) {
    if (status == 307 || status == 308 || request.method() == http::verb::head)
        return;
    request.method(http::verb::get);
    request.body().clear();
    for (const auto field : {http::field::content_length, http::field::content_type})
        request.erase(field);
}

// One request, on a thread of its own. Cancelling it answers the caller at once, even while the thread waits.
class Exchange : public std::enable_shared_from_this<Exchange> {
public:
    explicit Exchange(const http_client_config& clientConfig)
        : config(clientConfig), connection(GetDeadline(clientConfig), clientConfig.validate_certificates()) {}

    pplx::task<http_response> Start(const http_request& request, const web::uri& address) {
        // The task is made first, since an error without one crashes the process.
        auto result = pplx::create_task(answer);
        if (const auto caller = request._cancellation_token(); caller.is_cancelable())
            caller.register_callback([weak = weak_from_this()] {
                if (const auto exchange = weak.lock())
                    exchange->Cancel();
            });
        if (!answered) {
            const Platform::BlockedSignals blocked;
            // Detached, since a silent name server would hold up the host's exit.
            std::thread([self = shared_from_this(), request, address] {
                self->Run(request, address);
            }).detach();
        }
        return result;
    }

private:
    static HttpConnection::Clock::time_point GetDeadline(const http_client_config& config) {
        const auto timeout = config.timeout();
        return timeout.count() > 0 ? HttpConnection::Clock::now() + timeout
                                   : HttpConnection::Clock::time_point::max();
    }

    void Run(const http_request& request, const web::uri& address) {
        try {
            Deliver(Perform(Translate(request), address));
        } catch (const boost::system::system_error& error) {
            if (answered)
                return; // cancelled, perhaps because the process exits: the errors' names may be gone
            const std::error_code code = error.code();
            Fail(http_exception(code, code.category().name() + std::string(": ") + code.message()));
        } catch (...) {
            Fail(std::current_exception());
        }
    }

    HttpConnection::Request Translate(const http_request& request) const {
        HttpConnection::Request result;
        result.method_string(request.method());
        if (const auto& user = config.credentials(); user.is_set())
            result.set(http::field::authorization, "Basic " + EncodeCredentials(user));
        for (const auto& [name, value] : request.headers())
            result.set(name, value);
        result.set(http::field::connection, "close");
        if (const auto body = request.body()) {
            concurrency::streams::container_buffer<std::vector<std::uint8_t>> buffer;
            body.read_to_end(buffer).wait();
            result.body().assign(buffer.collection().begin(), buffer.collection().end());
        }
        result.prepare_payload();
        return result;
    }

    static std::string EncodeCredentials(const web::credentials& user) {
        // The library's own deleter frees nothing.
        const std::unique_ptr<std::string> password(user._internal_decrypt().release());
        const std::string text = user.username() + ":" + *password;
        return utility::conversions::to_base64({text.begin(), text.end()});
    }

    HttpConnection::Response Perform(HttpConnection::Request request, web::uri address) {
        for (std::size_t redirects = 0;; ++redirects) {
            SetAddress(request, address);
            auto response = connection.Exchange(address, request);
            const int status = static_cast<int>(response.result_int());
            const std::string location(response[http::field::location]);
            if (!IsRedirect(status) || location.empty() || redirects == config.max_redirects())
                return response;
            const web::uri next(address.resolve_uri(location));
            if (address.scheme() == "https" && next.scheme() != "https")
                return response;
            if (next.host() != address.host())
                for (const char* secret : {"Authorization", "x-api-key"})
                    request.erase(secret);
            PrepareRedirect(request, status);
            address = next;
        }
    }

    void Deliver(const HttpConnection::Response& received) {
        http_response response(static_cast<web::http::status_code>(received.result_int()));
        for (const auto& field : received)
            response.headers().add(std::string(field.name_string()), std::string(field.value()));
        const auto content = response._get_impl();
        content->_prepare_to_receive_data();
        if (answered.exchange(true))
            return;
        answer.set(response);
        const auto& body = received.body();
        content->outstream()
            .streambuf()
            .putn_nocopy(reinterpret_cast<const std::uint8_t*>(body.data()), body.size())
            .wait();
        content->_complete(body.size());
    }

    void Cancel() {
        Fail(http_exception(static_cast<int>(std::errc::operation_canceled), std::generic_category()));
        connection.Stop();
    }

    template <typename Exception>
    void Fail(const Exception& exception) {
        if (!answered.exchange(true))
            answer.set_exception(exception);
    }

    const http_client_config config;
    HttpConnection connection;
    // The event itself drops an error that a value overtakes, which crashes the process.
    std::atomic<bool> answered = false;
    pplx::task_completion_event<http_response> answer;
};

// Takes the place of the library's own last stage, which crashes the process at some malformed answers and
// can't be stopped while it looks up the server.
class HttpTransport final : public web::http::http_pipeline_stage {
public:
    HttpTransport(web::uri uri, http_client_config clientConfig)
        : baseURI(std::move(uri)), config(std::move(clientConfig)) {}

    pplx::task<http_response> propagate(http_request request) override {
        try {
            const auto address = web::uri_builder(baseURI).append(request.relative_uri()).to_uri();
            return std::make_shared<Exchange>(config)->Start(request, address);
        } catch (...) {
            return pplx::task_from_exception<http_response>(std::current_exception());
        }
    }

private:
    const web::uri baseURI;
    const http_client_config config;
};

// Starts two threads, where the library would start forty.
void StartThreads() {
    constexpr std::size_t threadCount = 2;
    const Platform::BlockedSignals blocked;
    try {
        crossplat::threadpool::initialize_with_threads(threadCount);
    } catch (const std::runtime_error&) {
        // Another module of the process has already started them.
    }
}

} // namespace

std::unique_ptr<http_client> MakeHttpClient(const web::uri& baseURI, const http_client_config& config) {
    static std::once_flag started;
    std::call_once(started, StartThreads);
    auto client = std::make_unique<http_client>(baseURI, config);
    client->add_handler(std::make_shared<HttpTransport>(client->base_uri(), config));
    return client;
}

} // namespace Network
