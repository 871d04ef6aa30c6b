/*
 * Sends update requests to loopback servers with fixed answers and checks what the parsed result
 * and the completion signal make of them. Each check has its own server but shares one run loop,
 * which the test steps by hand until the check is no longer pending. A second test gives an
 * address that cannot be used and expects the check to be over at once.
 */
#include "VyxBase/Network/AsyncUpdateCheck.h"

#include "support/LoopbackServer.h"

#include <gmock/gmock.h>

namespace {

struct Case {
    const char* answer;
    int completions;
    bool update, upgrade;
    const char* url;
};

// Answers that are no JSON object, or no JSON at all, still complete, with empty results. The last
// one lacks the update entry: it must not complete, and its upgrade flag stays unread.
constexpr Case cases[] = {
    {R"({"Data": {"updateAvailable": true, "upgradeAvailable": false, "upgradeURL": "http://x"}})", 1, true,
     false, "http://x"},
    {R"({"Data": {"updateAvailable": "true", "upgradeAvailable": true}})", 1, false, true, ""},
    {R"(["updateavailable"])", 1, false, false, ""},
    {"{updateAvailable", 1, false, false, ""},
    {R"({"Data": {"upgradeAvailable": true}})", 0, false, false, ""},
};

struct Check : Trackable {
    Check(const Case& answered, Platform::RunLoop& loop)
        : expected(answered),
          server([this](const auto& request, const auto& connection) {
              EXPECT_THAT(request.headers, testing::HasSubstr("x-api-key: key\r\n"));
              connection.Answer(200, expected.answer);
          }),
          check({}, nullptr, loop) {
        check.onCompleted.Connect(*this, [this] { ++completions; });
        check.RequestAvailableUpdates(String(server.GetURL()), "key", 60'000);
    }

    // Refers into the static table, and comes before the server because the server's handler reads
    // it.
    const Case& expected;
    const TestSupport::LoopbackServer server;
    Util::AsyncUpdateCheck check;
    int completions = 0;
};

TEST(AsyncUpdateCheck, ReadsWhatTheServiceAnswers) {
    Platform::RunLoop loop;
    loop.Step();
    std::vector<std::unique_ptr<Check>> checks;
    for (const Case& expected : cases)
        checks.push_back(std::make_unique<Check>(expected, loop));
    for (const auto& each : checks) {
        // The wait is for the end of IsPending() and not for a completion, since the last case
        // never gets one.
        while (each->check.IsPending()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            loop.Step();
        }
        EXPECT_EQ(each->completions, each->expected.completions) << each->expected.answer;
        EXPECT_EQ(each->check.IsCompleted(), each->completions > 0);
        EXPECT_EQ(each->check.GetAnswer().isUpdateAvailable, each->expected.update);
        EXPECT_EQ(each->check.GetAnswer().isUpgradeAvailable, each->expected.upgrade);
        EXPECT_EQ(each->check.GetAnswer().upgradeURL, each->expected.url);
    }
}

TEST(AsyncUpdateCheck, EndsSilentlyWithoutAnAddress) {
    Util::AsyncUpdateCheck check({}, nullptr);
    check.RequestAvailableUpdates("nonsense", "key", 2000);
    EXPECT_FALSE(check.IsPending());
}

} // namespace
