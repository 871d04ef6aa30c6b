// An HTTP client based on cpprestsdk's.
#pragma once

#include "VyxBase/Network/HttpClient.h"
#include "VyxBase/Network/Transport/PPLxTaskContext.h"

#include <cpprest/http_client.h>

namespace Network {

class RestHttpClient final : public HttpClient {
public:
    RestHttpClient(const std::string& address, std::chrono::seconds timeout);

    // False for an invalid resource, and the receiver is then never called.
    bool Send(const Request& request, Receiver receiver) override;

private:
    const std::unique_ptr<web::http::client::http_client> client;
    // Declared after the client and so destroyed before it: the destructor waits for requests that
    // still use the client.
    Network::PPLxTaskContext requests;
};

} // namespace Network
