#include "VyxBase/Network/Transport/HttpConnection.h"

#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/write.hpp>
#include <boost/beast/ssl.hpp>

#include <optional>

namespace Network {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = boost::beast::http;

using boost::system::error_code;
using boost::system::system_error;

std::string GetPort(const web::uri& server) {
    if (server.port() > 0)
        return std::to_string(server.port());
    return server.scheme() == "https" ? "443" : "80";
}

// The host as resolvers and certificates have it: without the brackets of an IPv6 address.
std::string GetPlainHost(const web::uri& server) {
    const std::string& host = server.host();
    return host.starts_with('[') && host.ends_with(']') ? host.substr(1, host.size() - 2) : host;
}

} // namespace

HttpConnection::Response HttpConnection::Exchange(const web::uri& server, const Request& request) {
    const std::string host = GetPlainHost(server);
    const auto endpoints = asio::ip::tcp::resolver(context).resolve(host, GetPort(server));
    if (server.scheme() == "https")
        return ExchangeSecurely(host, endpoints, request);
    beast::tcp_stream stream(context);
    Await([&](auto onEnd) { stream.async_connect(endpoints, onEnd); });
    return Transfer(stream, request);
}

void HttpConnection::Stop() {
    stopped = true;
    context.stop();
}

// Runs the context for this operation alone. If it ends too late, its handler is never called.
template <typename Operation>
void HttpConnection::Await(Operation start) {
    std::optional<error_code> result;
    context.restart();
    if (!stopped) {
        start([&result](const error_code& error, const auto&...) { result = error; });
        context.run_until(deadline);
    }
    if (!result)
        throw system_error(stopped ? asio::error::operation_aborted : asio::error::timed_out);
    if (*result)
        throw system_error(*result);
}

template <typename Stream>
HttpConnection::Response HttpConnection::Transfer(Stream& stream, const Request& request) {
    Await([&](auto onEnd) { http::async_write(stream, request, onEnd); });
    beast::flat_buffer buffer;
    for (;;) {
        http::response_parser<http::string_body> parser;
        parser.skip(request.method() == http::verb::head); // its answer has a length, but no body
        Await([&](auto onEnd) { http::async_read(stream, buffer, parser, onEnd); });
        // Responses below 200 only announce the real one.
        if (parser.get().result_int() >= 200)
            return parser.release();
    }
}

HttpConnection::Response HttpConnection::ExchangeSecurely(const std::string& host, const Endpoints& endpoints,
                                                          const Request& request) {
    asio::ssl::context security(asio::ssl::context::tls_client);
    security.set_default_verify_paths();
    beast::ssl_stream<beast::tcp_stream> stream(context, security);
    if (checksCertificates) {
        stream.set_verify_mode(asio::ssl::verify_peer);
        stream.set_verify_callback(asio::ssl::host_name_verification(host));
    }
    SSL_ctrl(stream.native_handle(), SSL_CTRL_SET_TLSEXT_HOSTNAME, TLSEXT_NAMETYPE_host_name,
             const_cast<char*>(host.c_str()));
    Await([&](auto onEnd) { stream.next_layer().async_connect(endpoints, onEnd); });
    Await([&](auto onEnd) { stream.async_handshake(asio::ssl::stream_base::client, onEnd); });
    return Transfer(stream, request);
}

} // namespace Network
