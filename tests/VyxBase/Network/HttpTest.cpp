/*
 * Drives Network::Http against loopback servers and checks what is sent, what comes back and which
 * errors are reported. A request is started with Get or Post, polled through Wait, and then judged
 * by its response and error strings. Several tests use one Http object again, which is allowed
 * once the previous request has ended.
 */
#include "VyxBase/Network/Http.h"

#include "VyxBase/Network/ConnectionError.h"
#include "support/LoopbackServer.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <future>

namespace {

using Network::Http;
using testing::HasSubstr;
using testing::StartsWith;
using TestSupport::LoopbackServer;

// Has no limit of its own, so a request that never ends would hang the test.
void Wait(Http& http) {
    while (!http.WaitForCompletion())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// Returns the request as the body, so that a test can read from the response what the server
// received.
void Echo(const LoopbackServer::Request& request, const LoopbackServer::Connection& connection) {
    const bool isMissing = request.line.find("/missing") != std::string::npos;
    connection.Answer(isMissing ? 404 : 200, request.line + "\n" + request.headers + "\n" + request.body);
}

void KeepSilent(const LoopbackServer::Request&, const LoopbackServer::Connection& connection) {
    connection.WaitUntilClosed();
}

TEST(Http, GetsTheAnswerWhateverItsStatus) {
    const LoopbackServer server(Echo);
    Http http;
    for (const char* resource : {"/a/b?data=x/y=&ip=1", "/missing"}) {
        http.Get(String(server.GetURL() + resource), {{"x-api-key", "secret"}}, 60'000);
        Wait(http);
        EXPECT_EQ(http.GetErrorString(), "");
        EXPECT_THAT(http.GetResponseString().GetBytes(),
                    AllOf(StartsWith("GET " + std::string(resource) + " HTTP/1.1\n"),
                          HasSubstr("x-api-key: secret\r\n")));
    }
}

TEST(Http, FollowsRedirectsAndCutsAtAZeroByte) {
    const LoopbackServer server([](const auto& request, const auto& connection) {
        if (request.line.starts_with("GET /new "))
            connection.Answer(200, std::string("text\0more", 9));
        else
            connection.Answer(302, "moved", "Location: /new\r\n");
    });
    Http http;
    http.Get(String(server.GetURL()));
    Wait(http);
    EXPECT_EQ(http.GetResponseString(), "text");
}

TEST(Http, GivesItsKeyToNoOtherServer) {
    // Filled in later, because the server's own port is known only once it runs; the handler reads
    // it with each redirect.
    std::string place;
    const LoopbackServer server([&place](const auto& request, const auto& connection) {
        if (request.line.starts_with("GET /new "))
            connection.Answer(200, request.headers);
        else
            connection.Answer(302, "", "Location: " + place + "/new\r\n");
    });
    const std::string url = server.GetURL();
    // The empty host makes a relative redirect to the same server. The other leads to the same
    // port under the name localhost, which has to count as another server: the key is dropped, but
    // Accept is still sent.
    for (const std::string& host : {std::string(), "http://localhost" + url.substr(url.rfind(':'))}) {
        place = host;
        Http http;
        http.Get(String(url), {{"x-api-key", "secret"}, {"Accept", "text"}});
        Wait(http);
        EXPECT_THAT(http.GetResponseString().GetBytes(), HasSubstr("Accept: text"));
        EXPECT_EQ(http.GetResponseString().Find("secret", 0, false).has_value(), host.empty());
    }
}

TEST(Http, PostsAForm) {
    const LoopbackServer server(Echo);
    Http http;

    struct Case {
        const char* resource;
        const char* error;
    };

    // Unlike Get, Post reports status 404 as an error, yet the body can still be read.
    for (const auto& [resource, error] : {Case{"/", ""}, Case{"/missing", "not found"}}) {
        http.Post(String(server.GetURL() + resource), "a=b&c=d");
        Wait(http);
        EXPECT_EQ(http.GetErrorString(), error);
        EXPECT_THAT(http.GetResponseString().GetBytes(),
                    AllOf(StartsWith("POST "),
                          HasSubstr("Content-Type: application/x-www-form-urlencoded\r\n"),
                          testing::EndsWith("\na=b&c=d")));
    }
}

TEST(Http, GivesUpAfterItsTimeout) {
    const LoopbackServer silent(KeepSilent), server(Echo);
    Http http;
    http.Get(String(silent.GetURL()), {}, 20);
    // A second request during the first is refused and leaves the first alone, which still runs
    // into its 20 ms time-out.
    EXPECT_THROW(http.Get(String(server.GetURL())), Network::Exception::ConnectionError);
    Wait(http);
    EXPECT_EQ(http.GetErrorString(), "HTTP Timeout");
    EXPECT_EQ(http.GetResponseString(), "");
    http.Get(String(server.GetURL()));
    Wait(http);
    EXPECT_EQ(http.GetErrorString(), "");
    // The object is declared after the servers and so is destroyed before them, with the request
    // still open.
    http.Get(String(silent.GetURL())); // abandoned here
}

TEST(Http, ReportsWhatCannotBeReached) {
    const std::string address = "http://127.0.0.1:1"; // nobody listens there
    Http http;
    for (const int timeout : {-1, 1000}) {
        http.Get(String(address), {}, timeout);
        Wait(http);
        EXPECT_THAT(http.GetErrorString().GetBytes(), StartsWith("Internal stream error "));
    }
    // Get throws for an unusable address, whereas Post completes at once and leaves only an error
    // string.
    for (const char* wrong :
         {"", "nonsense", "file:///etc/passwd", "http://", "http://h/a b", "http://\xFF/"}) {
        EXPECT_THROW(http.Get(wrong), Network::Exception::ConnectionError) << wrong;
        http.Post(wrong, "");
        EXPECT_TRUE(http.WaitForCompletion());
        EXPECT_EQ(http.GetErrorString(), "Could not make connection");
    }
}

} // namespace
