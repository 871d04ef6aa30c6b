// Puts the requests of asynchronous HTTP clients on the network, with a cancellation that takes effect at
// once.
#pragma once

#include <memory>

namespace web {

class uri;

namespace http::client {

class http_client;
class http_client_config;

} // namespace http::client

} // namespace web

namespace Network {

// Cancelling a request's token fails its response task at that moment, whatever the network does. The
// configured time-out limits a whole exchange, in full seconds; less than one sets no limit, and a silent
// name server may overrun it. The task yields an answer with its whole body. Follows redirects except from
// https to http, keeps no cookies and nothing on disk. Throws for an invalid URI.
std::unique_ptr<web::http::client::http_client>
MakeHttpClient(const web::uri& baseURI, const web::http::client::http_client_config& config);

} // namespace Network
