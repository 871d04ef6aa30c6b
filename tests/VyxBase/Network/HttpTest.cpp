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

void Wait(Http& http) {
    while (!http.WaitForCompletion())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

std::optional<std::string> Echo(const std::string& request) {
    return LoopbackServer::MakeAnswer(request.find(" /missing") != request.npos ? 404 : 200, request);
}

TEST(Http, GetsTheAnswerWhateverItsStatus) {
    const LoopbackServer server(Echo);
    Http http;
    for (const char* resource : {"/a/b?data=x/y=&ip=1", "/missing"}) {
        http.Get(String(server.GetAddress() + resource), {{"x-api-key", "secret"}}, 60'000);
        Wait(http);
        EXPECT_EQ(http.GetErrorString(), "");
        EXPECT_THAT(http.GetResponseString().GetBytes(),
                    AllOf(StartsWith("GET " + std::string(resource) + " HTTP/1.1\r\n"),
                          HasSubstr("x-api-key:secret\r\n")));
    }
}

TEST(Http, FollowsRedirectsAndCutsAtAZeroByte) {
    const LoopbackServer server([](const std::string& request) {
        return request.find("/new") != request.npos
                   ? LoopbackServer::MakeAnswer(200, std::string("text\0more", 9))
                   : LoopbackServer::MakeAnswer(302, "moved", "Location: /new\r\n");
    });
    Http http;
    http.Get(String(server.GetAddress()));
    Wait(http);
    EXPECT_EQ(http.GetResponseString(), "text");
}

TEST(Http, PostsAForm) {
    const LoopbackServer server(Echo);
    Http http;

    struct Case {
        const char* resource;
        const char* error;
    };

    for (const auto& [resource, error] : {Case{"/", ""}, Case{"/missing", "not found"}}) {
        http.Post(String(server.GetAddress() + resource), "a=b&c=d");
        Wait(http);
        EXPECT_EQ(http.GetErrorString(), error);
        EXPECT_THAT(http.GetResponseString().GetBytes(),
                    AllOf(StartsWith("POST "),
                          HasSubstr("Content-Type:application/x-www-form-urlencoded\r\n"),
                          testing::EndsWith("\r\n\r\na=b&c=d")));
    }
}

TEST(Http, GivesUpAfterItsTimeout) {
    const LoopbackServer silent([](const std::string&) { return std::nullopt; });
    const LoopbackServer server(Echo);
    Http http;
    http.Get(String(silent.GetAddress()), {}, 20);
    EXPECT_THROW(http.Get(String(server.GetAddress())), Network::Exception::ConnectionError);
    Wait(http);
    EXPECT_EQ(http.GetErrorString(), "HTTP Timeout");
    EXPECT_EQ(http.GetResponseString(), "");
    http.Get(String(server.GetAddress()));
    Wait(http);
    EXPECT_EQ(http.GetErrorString(), "");
    http.Get(String(silent.GetAddress())); // abandoned here
}

TEST(Http, ReportsWhatCannotBeReached) {
    const std::string address = LoopbackServer(Echo).GetAddress(); // gone again
    Http http;
    for (const int timeout : {-1, 50}) {
        http.Get(String(address), {}, timeout);
        Wait(http);
        EXPECT_THAT(http.GetErrorString().GetBytes(), StartsWith("Internal stream error "));
    }
    for (const char* wrong :
         {"", "nonsense", "file:///etc/passwd", "http://", "http://h/a b", "http://\xFF/"}) {
        EXPECT_THROW(http.Get(wrong), Network::Exception::ConnectionError) << wrong;
        http.Post(wrong, "");
        EXPECT_TRUE(http.WaitForCompletion());
        EXPECT_EQ(http.GetErrorString(), "Could not make connection");
    }
}

TEST(Http, SpeaksOnlyToServersWithATrustedCertificate) {
    const TemporaryFolder folder;
    const SelfSignedCertificate right("localhost"), wrong("other.example");
    const LoopbackServer rightServer(Echo, &right), wrongServer(Echo, &wrong);

    struct Case {
        const LoopbackServer& server;
        const SelfSignedCertificate* trusted;
        bool answers;
    };

    for (const auto& [server, trusted, answers] :
         {Case{rightServer, nullptr, false}, Case{rightServer, &right, true},
          Case{wrongServer, &wrong, false}}) {
        const std::string file = folder / "trusted.pem";
        if (trusted) {
            trusted->Save(file);
            setenv("SSL_CERT_FILE", file.c_str(), 1);
        }
        Http http;
        http.Get(String(server.GetAddress("localhost")));
        Wait(http);
        EXPECT_EQ(http.GetErrorString().IsEmpty(), answers) << http.GetErrorString().GetBytes();
        EXPECT_EQ(http.GetResponseString().IsEmpty(), !answers);
        unsetenv("SSL_CERT_FILE");
    }
}

} // namespace
