#include "VyxBase/Network/HttpTransport.h"

#include "Platform/Base/BlockedSignals.h"

#include <boost/asio/steady_timer.hpp>
#include <cpprest/http_client.h>
#include <netdb.h>
#include <pplx/threadpool.h>

#include <atomic>
#include <mutex>
#include <system_error>
#include <thread>

namespace Network {

namespace {

using web::http::http_exception;
using web::http::http_request;
using web::http::http_response;
using web::http::client::http_client;
using web::http::client::http_client_config;

bool HasAddress(const std::string& server, int flags) {
    addrinfo hints{};
    hints.ai_flags = flags;
    addrinfo* addresses = nullptr;
    const bool isKnown = getaddrinfo(server.c_str(), nullptr, &hints, &addresses) == 0;
    if (isKnown)
        freeaddrinfo(addresses);
    return isKnown;
}

// The library would ask for the address, too, but while a name server is silent it can't be stopped: not even
// the host's process could end.
template <typename Function>
void FindServer(const std::string& server, Function onResult) {
    if (HasAddress(server, AI_NUMERICHOST)) {
        onResult(true);
        return;
    }
    const Platform::BlockedSignals blocked;
    std::thread([server, onResult] { onResult(HasAddress(server, 0)); }).detach();
}

// One request on its way. It answers its caller even while the library still waits, for example for a name
// server.
class Exchange : public std::enable_shared_from_this<Exchange> {
public:
    using Network = std::shared_ptr<web::http::http_pipeline_stage>;

    pplx::task<http_response> Start(http_request request, const std::string& server, const Network& network,
                                    std::chrono::seconds timeout) {
        // Made first: an answer without a task to take it ends the process when it is an error.
        auto result = pplx::create_task(answer);
        caller = request._cancellation_token();
        if (caller.is_cancelable())
            cancellation = caller.register_callback([weak = weak_from_this()] {
                if (const auto exchange = weak.lock())
                    exchange->Abort(std::errc::operation_canceled);
            });
        if (timeout.count() > 0)
            StartTimer(timeout);
        if (!answered) {
            request._set_cancellation_token(connection.get_token());
            FindServer(server, [self = shared_from_this(), request, network](bool isKnown) {
                if (isKnown)
                    self->Send(request, *network);
                else
                    self->Fail(http_exception(static_cast<int>(std::errc::host_unreachable),
                                              "The server has no address"));
            });
        }
        return result;
    }

private:
    // Runs on a thread that an exception would end together with the host.
    void Send(const http_request& request, web::http::http_pipeline_stage& network) {
        if (answered)
            return;
        try {
            network.propagate(request).then(
                [self = shared_from_this()](const pplx::task<http_response>& task) { self->OnAnswer(task); });
        } catch (...) {
            Fail(std::current_exception());
        }
    }

    void StartTimer(std::chrono::seconds timeout) {
        timer.expires_after(timeout);
        timer.async_wait([weak = weak_from_this()](const boost::system::error_code& error) {
            const auto exchange = weak.lock();
            if (exchange && !error)
                exchange->Abort(std::errc::timed_out);
        });
    }

    void Abort(std::errc reason) {
        Fail(http_exception(static_cast<int>(reason), std::generic_category()));
        connection.cancel();
    }

    template <typename Exception>
    void Fail(const Exception& exception) {
        if (!answered.exchange(true))
            answer.set_exception(exception);
    }

    // The headers are in; the body may still be coming.
    void OnAnswer(const pplx::task<http_response>& task) {
        try {
            const auto response = task.get();
            response.content_ready().then([self = shared_from_this()](const pplx::task<http_response>& body) {
                try {
                    body.wait();
                } catch (...) {
                    // Whoever reads the body sees it, too.
                }
                self->Finish();
            });
            if (!answered.exchange(true))
                answer.set(response);
        } catch (...) {
            Fail(std::current_exception());
            Finish();
        }
    }

    void Finish() {
        timer.cancel();
        if (caller.is_cancelable())
            caller.deregister_callback(cancellation);
    }

    // The event itself drops an error that a value overtakes, which ends the process.
    std::atomic<bool> answered = false;
    pplx::task_completion_event<http_response> answer;
    pplx::cancellation_token caller = pplx::cancellation_token::none();
    pplx::cancellation_token_registration cancellation;
    pplx::cancellation_token_source connection;
    boost::asio::steady_timer timer{crossplat::threadpool::shared_instance().service()};
};

class HttpTransport final : public web::http::http_pipeline_stage {
public:
    HttpTransport(std::string serverName, const http_client_config& config)
        : server(std::move(serverName)), timeout(config.timeout()), credentials(config.credentials()) {}

    pplx::task<http_response> propagate(http_request request) override {
        auto& headers = request.headers();
        if (credentials.is_set() && !headers.has(web::http::header_names::authorization))
            headers.add(web::http::header_names::authorization, "Basic " + EncodeCredentials());
        return std::make_shared<Exchange>()->Start(request, server, next_stage(), timeout);
    }

private:
    std::string EncodeCredentials() const {
        // The library's own deleter frees nothing.
        const std::unique_ptr<std::string> password(credentials._internal_decrypt().release());
        const std::string text = credentials.username() + ":" + *password;
        return utility::conversions::to_base64({text.begin(), text.end()});
    }

    const std::string server;
    const std::chrono::seconds timeout;
    const web::credentials credentials;
};

// The library would start forty.
void StartThreads() {
    constexpr std::size_t threadCount = 2;
    const Platform::BlockedSignals blocked;
    try {
        crossplat::threadpool::initialize_with_threads(threadCount);
    } catch (const std::runtime_error&) {
        // Another module of the process was first.
    }
}

} // namespace

std::unique_ptr<http_client> MakeHttpClient(const web::uri& baseURI, const http_client_config& config) {
    static std::once_flag started;
    std::call_once(started, StartThreads);

    auto libraryConfig = config;
    // The library adds credentials to a header of the request's own, and has a time-out for each step only.
    libraryConfig.set_credentials({});
    libraryConfig.set_timeout(std::chrono::hours(24));
    auto client = std::make_unique<http_client>(baseURI, libraryConfig);
    client->add_handler(std::make_shared<HttpTransport>(baseURI.host(), config));
    return client;
}

} // namespace Network
