/*
 * Sends each request as a chain of tasks: Send translates it for cpprestsdk, ReadBody collects the
 * body, and TakeAnswer turns the outcome into the Answer that the receiver gets. The chain is kept
 * in requests, so destroying the client cancels it and waits for its end. An error status such as
 * 404 is an ordinary answer here; only an exception fills failure.
 */
#include "VyxBase/Network/Transport/RestHttpClient.h"

#include "VyxBase/Network/Transport/HttpTransport.h"

namespace Network {

namespace {

namespace http = web::http;

std::unique_ptr<http::client::http_client> MakeClient(const web::uri& address, std::chrono::seconds timeout) {
    // Thrown out of the constructor, so Open never yields a client without a server.
    if (address.host().empty())
        throw web::uri_exception("The address names no server");
    http::client::http_client_config config;
    config.set_timeout(timeout);
    return MakeHttpClient(address, config);
}

http::http_request Translate(const HttpClient::Request& request) {
    http::http_request result(request.form ? http::methods::POST : http::methods::GET);
    result.set_request_uri(web::uri(request.resource));
    for (const auto& [name, value] : request.headers)
        result.headers().add(name, value);
    if (request.form) {
        result.set_body(std::vector<unsigned char>(request.form->begin(), request.form->end()));
        // Comes after set_body, which gives a byte vector a content type of its own.
        result.headers().set_content_type("application/x-www-form-urlencoded");
    }
    return result;
}

pplx::task<HttpClient::Answer> ReadBody(const http::http_response& response) {
    return response.extract_utf8string(true).then([status = response.status_code()](std::string body) {
        return HttpClient::Answer{status, std::move(body)};
    });
}

HttpClient::Answer TakeAnswer(const pplx::task<HttpClient::Answer>& ended) {
    try {
        return ended.get();
    } catch (const http::http_exception& exception) {
        return {.failure = {{exception.what(), exception.error_code()}}};
    } catch (const std::exception& exception) {
        return {.failure = {{exception.what(), {}}}};
    }
}

} // namespace

std::unique_ptr<HttpClient> HttpClient::Open(const std::string& address, std::chrono::seconds timeout) {
    return std::make_unique<RestHttpClient>(address, timeout);
}

RestHttpClient::RestHttpClient(const std::string& address, std::chrono::seconds timeout)
    : client(MakeClient(address, timeout)) {}

bool RestHttpClient::Send(const Request& request, Receiver receiver) {
    if (!web::uri::validate(request.resource))
        return false;
    requests.AddTask([&](const pplx::cancellation_token& token) {
        // The last step takes the task rather than its result, so it runs even if an earlier step
        // has failed or was cancelled.
        return client->request(Translate(request), token)
            .then(&ReadBody)
            .then([receiver](const pplx::task<Answer>& ended) { receiver(TakeAnswer(ended)); });
    });
    return true;
}

} // namespace Network
