/*
 * Checks the client that Network::MakeHttpClient returns, through the cpprest interface and
 * against loopback servers. Requests are made relative to the client's base address and give a
 * task, whose result is either a response or an exception that GetError turns into a number. The
 * tests go from plain exchanges and credentials to cancellation, time-outs, malformed answers and
 * servers that cannot be reached.
 */
#include "VyxBase/Network/Transport/HttpTransport.h"

#include "support/LoopbackServer.h"

#include <cpprest/http_client.h>
#include <gmock/gmock.h>

namespace {

using TestSupport::LoopbackServer;
using web::http::http_exception;
using web::http::http_request;
using web::http::http_response;
using web::http::client::http_client_config;

http_request MakeRequest(const std::string& uri) {
    http_request request(web::http::methods::GET);
    request.set_request_uri(web::uri(uri));
    return request;
}

// The code of the error with which the task ends, or 0.
template <typename Task>
int GetError(const Task& task) {
    try {
        // Rethrows what the task has thrown. Exceptions other than http_exception pass through and
        // fail the test.
        task.wait();
        return 0;
    } catch (const http_exception& exception) {
        return exception.error_code().value();
    }
}

constexpr int canceled = static_cast<int>(std::errc::operation_canceled);

TEST(HttpTransport, GivesStatusHeadersAndBodyWhateverTheStatus) {
    const LoopbackServer server([](const auto&, const auto& connection) {
        // The body has 100,003 characters, and its different ending shows that the tail is neither
        // lost nor cut.
        connection.Answer(404, std::string(100'000, 'x') + "end", "X-Part: a\r\nX-Part: b\r\n");
    });
    const auto client = Network::MakeHttpClient(web::uri(server.GetURL() + "/base"), {});
    const auto response = client->request(MakeRequest("/page?data=A+/=&ip=1")).get();
    EXPECT_EQ(response.status_code(), 404);
    // Two headers of one name are joined with a comma, and the lookup ignores case.
    EXPECT_EQ(response.headers().find("x-part")->second, "a, b");
    EXPECT_EQ(response.extract_utf8string(true).get(), std::string(100'000, 'x') + "end");
    // The base path is put in front, and the characters + / = of the query arrive without being
    // escaped.
    EXPECT_EQ(server.GetRequests().at(0).line, "GET /base/page?data=A+/=&ip=1 HTTP/1.1");
    // An answer to HEAD carries no body, whatever length its headers give, so the client must not
    // wait for one.
    EXPECT_EQ(client->request(web::http::methods::HEAD).get().status_code(), 404);
}

TEST(HttpTransport, TakesAnAddressInBrackets) {
    const LoopbackServer server([](const auto&, const auto& connection) { connection.Answer(200, ""); });
    const auto port = web::uri(server.GetURL()).port();
    // Reaches the IPv4 server by its mapped IPv6 address. The brackets belong to the URI, not to
    // the address itself.
    const auto client =
        Network::MakeHttpClient(web::uri("http://[::ffff:127.0.0.1]:" + std::to_string(port)), {});
    EXPECT_EQ(client->request(MakeRequest("/")).get().status_code(), 200);
}

TEST(HttpTransport, SendsCredentialsUnlessTheRequestHasItsOwn) {
    const LoopbackServer server([](const auto&, const auto& connection) { connection.Answer(200, ""); });
    http_client_config config;
    // An empty password still leaves the colon: "user:" becomes dXNlcjo= in Base64, as expected
    // below.
    config.set_credentials(web::credentials("user", ""));
    const auto client = Network::MakeHttpClient(web::uri(server.GetURL()), config);
    EXPECT_EQ(client->request(MakeRequest("/")).get().extract_utf8string(true).get(), "");
    auto request = MakeRequest("/");
    request.headers().add("Authorization", "own");
    client->request(request).wait();

    const auto requests = server.GetRequests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_THAT(requests[0].headers, testing::HasSubstr("Authorization: Basic dXNlcjo=\r\n"));
    EXPECT_THAT(requests[1].headers, testing::HasSubstr("Authorization: own\r\n"));
    EXPECT_THAT(requests[1].headers, testing::Not(testing::HasSubstr("Basic")));
}

TEST(HttpTransport, CancelsBeforeTheStartAndOnTheWay) {
    const LoopbackServer server([](const auto&, const auto& connection) { connection.WaitUntilClosed(); });
    const auto client = Network::MakeHttpClient(web::uri(server.GetURL()), {});
    pplx::cancellation_token_source source;
    const auto running = client->request(MakeRequest("/"), source.get_token());
    // Only when the server has the request is it certain that cancel() hits a running exchange.
    ASSERT_TRUE(server.WaitForRequests(1));
    source.cancel();
    EXPECT_EQ(GetError(running), canceled);
    // The token is already canceled here, so the request has to fail without reaching the server;
    // the next line gives it 100 ms to show up.
    EXPECT_EQ(GetError(client->request(MakeRequest("/"), source.get_token())), canceled);
    EXPECT_FALSE(server.WaitForRequests(2, std::chrono::milliseconds(100)));
}

TEST(HttpTransport, EndsAnExchangeThatTakesTooLong) {
    const LoopbackServer server([](const auto& request, const auto& connection) {
        if (request.line.starts_with("GET /silent"))
            return connection.WaitUntilClosed();
        // Never pauses for as long as the time-out, and never ends.
        connection.Send("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n");
        // Each chunk carries one byte, and some 38 of them fit into the time-out, which therefore
        // has to limit the whole exchange and not the pause between two reads. The loop ends when
        // Send fails on the closed connection.
        while (connection.Send("1\r\nx\r\n"))
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
    });
    http_client_config config;
    config.set_timeout(std::chrono::milliseconds(1900));
    const auto client = Network::MakeHttpClient(web::uri(server.GetURL()), config);
    for (const char* page : {"/silent", "/trickle"})
        EXPECT_EQ(GetError(client->request(MakeRequest(page))), static_cast<int>(std::errc::timed_out));
}

TEST(HttpTransport, SurvivesMalformedAnswers) {
    const std::string head = "HTTP/1.1 200 OK\r\n", chunked = "Transfer-Encoding: chunked\r\n\r\n";
    // Broken in turn are the status line, the headers, the content length, the chunk sizes and the
    // target of a redirect. Among the numbers are a length beyond 64 bits, the largest signed
    // 32-bit value (7fffffff) and a chunk size beyond 32 bits (ffffffffff).
    const std::string answers[] = {
        "nonsense\r\n\r\n",
        "HTTP/1.1 many\r\n\r\n",
        head + "no colon\r\n:\r\n\r\n",
        head + "Content-Length: -5\r\n\r\ntext",
        head + "Content-Length: 100\r\n\r\ncut off",
        head + "Content-Length: 99999999999999999999\r\n\r\ntext",
        head + chunked + "text",
        head + chunked + "zz\r\ntext\r\n",
        head + chunked + "-1\r\ntext\r\n0\r\n\r\n",
        head + chunked + "7fffffff\r\ntext\r\n",
        head + chunked + "ffffffffff\r\ntext\r\n",
        "HTTP/1.1 302 Found\r\nLocation: ht tp://[\r\n\r\n",
    };
    for (const std::string& answer : answers) {
        const LoopbackServer server([&](const auto&, const auto& connection) {
            connection.Send(answer);
            // Closing makes a body that is too short end there, instead of leaving the client to
            // wait for the rest.
            connection.Close();
        });
        const auto client = Network::MakeHttpClient(web::uri(server.GetURL()), {});
        try {
            client->request(MakeRequest("/")).wait();
        } catch (const std::exception&) {
            // The request only has to end.
        }
    }
}

TEST(HttpTransport, FindsServersByName) {
    const LoopbackServer server([](const auto&, const auto& connection) { connection.Answer(200, ""); });
    // Takes the port together with its colon, so that only the host is replaced.
    const std::string port = server.GetURL().substr(server.GetURL().rfind(':'));
    const auto client = Network::MakeHttpClient(web::uri("http://localhost" + port), {});
    EXPECT_EQ(client->request(MakeRequest("/")).get().status_code(), 200);
}

TEST(HttpTransport, ReportsAnUnreachableServer) {
    // Nobody listens at port 1.
    for (const std::string url : {"http://127.0.0.1:1", "http://no..name"}) {
        // The second name has an empty part between its dots and cannot be resolved. The two
        // failures may have different codes, so any but 0 will do.
        const auto client = Network::MakeHttpClient(web::uri(url), {});
        EXPECT_NE(GetError(client->request(MakeRequest("/"))), 0);
    }
}

} // namespace
