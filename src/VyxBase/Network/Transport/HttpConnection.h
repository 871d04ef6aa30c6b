// Exchanges messages with web servers on the calling thread; any other can stop it.
#pragma once

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>
#include <cpprest/base_uri.h>

#include <atomic>
#include <chrono>

namespace Network {

class HttpConnection {
public:
    using Clock = std::chrono::steady_clock;
    using Request = boost::beast::http::request<boost::beast::http::string_body>;
    using Response = boost::beast::http::response<boost::beast::http::string_body>;

    // Only a silent name server can make an exchange last past the end.
    HttpConnection(Clock::time_point end, bool certificatesCount)
        : deadline(end), checksCertificates(certificatesCount) {}

    // Opens a new connection for each request. Throws boost::system::system_error.
    Response Exchange(const web::uri& server, const Request& request);

    // Ends an exchange that is waiting, and every later one; a look-up of the server's name has to finish
    // first. [any thread]
    void Stop();

private:
    using Endpoints = boost::asio::ip::tcp::resolver::results_type;

    template <typename Operation>
    void Await(Operation start);
    template <typename Stream>
    Response Transfer(Stream& stream, const Request& request);
    Response ExchangeSecurely(const std::string& host, const Endpoints& endpoints, const Request& request);

    const Clock::time_point deadline;
    const bool checksCertificates;
    std::atomic<bool> stopped = false;
    boost::asio::io_context context;
};

} // namespace Network
