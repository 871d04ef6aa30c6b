#include "VyxBase/Network/HttpClient.h"

#include "Platform/Base/BlockedSignals.h"

#include <cpprest/http_client.h>
#include <pplx/threadpool.h>

#include <cstdio>
#include <mutex>
#include <stdexcept>

namespace Network {

namespace {

using web::http::client::http_client;
using web::http::client::http_client_config;

// The library would start forty threads for a few requests a day.
void LimitThreads() {
    static std::once_flag once;
    std::call_once(once, [] {
        const Platform::BlockedSignals blocked;
        try {
            crossplat::threadpool::initialize_with_threads(2);
        } catch (const std::exception&) {
            // Another user of the library in this process came first.
        }
    });
}

http_client_config MakeConfig(std::chrono::milliseconds timeout) {
    http_client_config config;
    config.set_timeout(timeout);
    return config;
}

web::uri GetServer(const std::string& address) {
    try {
        const web::uri uri(address);
        if ((uri.scheme() == "http" || uri.scheme() == "https") && !uri.host().empty())
            return uri.authority();
    } catch (const web::uri_exception&) {
    }
    throw std::invalid_argument("Not the address of a web server: " + address);
}

void Call(const HttpClient::Completion& completion, const HttpResult& result) {
    try {
        completion(result);
    } catch (const std::exception& exception) {
        // Let out, it would end the host.
        std::fprintf(stderr, "Exception after an HTTP request: %s\n", exception.what());
    }
}

HttpResult GetFailure(std::exception_ptr failure) {
    HttpResult result;
    try {
        std::rethrow_exception(failure);
    } catch (const web::http::http_exception& exception) {
        result.errorDomain = exception.error_code().category().name();
        result.errorCode = exception.error_code().value();
        result.error = exception.what();
    } catch (const std::exception& exception) {
        result.error = exception.what();
    }
    if (result.error.empty())
        result.error = "The request failed";
    return result;
}

} // namespace

struct HttpClient::Impl {
    Impl(const std::string& address, std::chrono::milliseconds timeout)
        : client(GetServer(address), MakeConfig(timeout)) {}

    http_client client;
    std::mutex mutex;
    pplx::cancellation_token_source cancellation; // guarded by the mutex
};

HttpClient::HttpClient(const std::string& address, std::chrono::milliseconds timeout)
    : impl((LimitThreads(), std::make_unique<Impl>(address, timeout))) {}

HttpClient::~HttpClient() { CancelAll(); }

bool HttpClient::Send(const HttpRequest& request, Completion completion) {
    web::http::http_request message(request.method);
    try {
        message.set_request_uri(request.resource);
    } catch (const web::uri_exception&) {
        return false;
    }
    for (const auto& [name, value] : request.headers)
        message.headers().add(name, value);
    if (!request.body.empty())
        message.set_body(std::vector<unsigned char>(request.body.begin(), request.body.end()));

    pplx::cancellation_token token = pplx::cancellation_token::none();
    {
        const std::lock_guard lock(impl->mutex);
        token = impl->cancellation.get_token();
    }
    const auto status = std::make_shared<int>(0);
    impl->client.request(message, token)
        .then([status](web::http::http_response response) {
            *status = response.status_code();
            return response.extract_vector();
        })
        .then([status, completion = std::move(completion)](pplx::task<std::vector<unsigned char>> answer) {
            HttpResult result;
            try {
                const auto body = answer.get();
                result.status = *status;
                result.body.assign(body.begin(), body.end());
            } catch (...) {
                result = GetFailure(std::current_exception());
            }
            Call(completion, result);
        });
    return true;
}

void HttpClient::CancelAll() {
    pplx::cancellation_token_source cancelled;
    {
        const std::lock_guard lock(impl->mutex);
        std::swap(cancelled, impl->cancellation);
    }
    cancelled.cancel();
}

} // namespace Network
