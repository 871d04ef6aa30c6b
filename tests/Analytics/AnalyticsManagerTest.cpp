/*
 * Tests the analytics manager from its settings to the requests that arrive at a local server. The
 * fixture stores the server's address in the developer settings and clears earlier settings and
 * messages, and only then does a test make its manager. Tests read what was sent by decoding the
 * request line, and what is unsent by looking into the database. That database is shared by all
 * tests of the process, so each one has to start by emptying it.
 */
#include "Analytics/AnalyticsManager.h"

#include "Analytics/OpenDatabase.h"
#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/FilePath.h"
#include "support/LoopbackServer.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace Analytics {
namespace {

using testing::HasSubstr;
using TestSupport::LoopbackServer;

// The JSON text that a request carries.
std::string GetMessage(const LoopbackServer::Request& request) {
    // The data ends at the first '&' of the line, which works because it is the first parameter.
    // Only the plus sign is turned back, as the requests carry '/' and '=' unchanged.
    const auto start = request.line.find("data=") + 5;
    String text(request.line.substr(start, request.line.find('&') - start));
    const auto bytes = Util::Base64Decode(text.ReplaceAll("%2B", "+"));
    return {bytes.begin(), bytes.end()};
}

class AnalyticsManagerTest : public testing::Test {
protected:
    // The members are initialised before this body runs, so the server's address is already known
    // here.
    AnalyticsManagerTest() {
        developerSettings->SetString("AnalyticsEndpoint", String(server.GetURL()));
        developerSettings->Remove("AnalyticsTest");
        settings->Remove("EnableAnalytics");
        settings->Remove("UserID");
        // A manager that ends before the answer leaves its message to the next one.
        OpenDatabase(GetDatabasePath()).DeleteAll();
    }

    // The process keeps to the path of its first database.
    static FilePath GetDatabasePath() {
        static const TemporaryFolder folder;
        return String(folder / "analytics.db");
    }

    auto MakeManager(bool isAllowed = true) const {
        return CreateAnalyticsManager(*settings, isAllowed, GetDatabasePath());
    }

    // Asks for the first message with a number above 0, which is any message at all.
    static bool HasMessages() { return OpenDatabase(GetDatabasePath()).GetOneMessage(0).has_value(); }

    std::unique_ptr<Util::ConfigFile> settings = Util::ConfigFile::Create("com.quellmark");
    std::unique_ptr<Util::ConfigFile> developerSettings = Util::ConfigFile::Create("com.quellmarkdev.config");
    // Declared before the server, whose callback reads it, so that it outlives the server.
    std::atomic<int> status = 200;
    LoopbackServer server{[this](const auto&, const auto& connection) { connection.Answer(status, ""); }};
};

TEST_F(AnalyticsManagerTest, IsSilentUnlessTheUserAndTheProductAgree) {
    EXPECT_FALSE(MakeManager()->IsEnabled());
    settings->SetBool("EnableAnalytics", true);
    EXPECT_FALSE(MakeManager(false)->IsEnabled());
    const auto manager = MakeManager();
    EXPECT_TRUE(manager->IsEnabled());

    // What is tracked while the manager is off must be dropped, not held back: otherwise "Unseen"
    // would arrive as the first request once it is on again.
    manager->SetEnabled(false);
    manager->Track({"Unseen"});
    manager->SetUserProperties("Unseen", true);
    manager->SetEnabled(true);
    manager->Track({"Seen"});
    ASSERT_TRUE(server.WaitForRequests(1));
    EXPECT_THAT(GetMessage(server.GetRequests()[0]), HasSubstr("\"Seen\""));
}

TEST_F(AnalyticsManagerTest, SignsWhatItSends) {
    settings->SetBool("EnableAnalytics", true);
    auto manager = MakeManager();
    // The fixture has removed the UserID, so this one was made and stored by the new manager. 36
    // characters are the length of an identity in text form.
    const std::string id = settings->GetString("UserID", "").GetBytes();
    EXPECT_EQ(id.size(), 36u);
    // The caller's distinct_id and token must give way to the manager's own, while Size passes
    // through; 3.0 is written as 3.
    manager->Track({"Event", {{"distinct_id", "someone else"}, {"token", 1.0}, {"Size", 3.0}}});
    ASSERT_TRUE(server.WaitForRequests(1));
    const std::string message = GetMessage(server.GetRequests()[0]);
    EXPECT_THAT(message, HasSubstr("\"distinct_id\" : \"" + id + "\""));
    EXPECT_THAT(message, HasSubstr("\"Size\" : 3,"));
    EXPECT_THAT(message, testing::ContainsRegex("\"\\$insert_id\" : \"[0-9A-Za-z]{16}\""));
    // Ten digits are full seconds since 1970; milliseconds would have thirteen.
    EXPECT_THAT(message, testing::ContainsRegex("\"time\" : [0-9]{10},"));
    EXPECT_THAT(message, testing::ContainsRegex("\"token\" : \"0{32}\""));

    // The setting is changed before a new manager is made, whose message must then carry another
    // token. The user's id has to stay the same across both managers.
    developerSettings->SetInt("AnalyticsTest", 1);
    manager = MakeManager();
    manager->SetUserProperties("User", true);
    ASSERT_TRUE(server.WaitForRequests(2));
    const std::string profile = GetMessage(server.GetRequests()[1]);
    EXPECT_THAT(profile, HasSubstr("\"$distinct_id\" : \"" + id + "\""));
    EXPECT_THAT(profile, testing::ContainsRegex("\"\\$token\" : \"1{32}\""));
}

TEST_F(AnalyticsManagerTest, SwitchingOffDeletesWhatAllInstancesHaveStored) {
    settings->SetBool("EnableAnalytics", true);
    // A refused message stays stored, which gives the managers something to delete.
    status = 500;
    const auto first = MakeManager();
    // The other path has no effect, since the fixture has already opened the process's database.
    // HasMessages therefore finds the second manager's event under the first path.
    const auto second = CreateAnalyticsManager(*settings, true, String("/elsewhere/analytics.db"));
    second->Track({"Event"});
    ASSERT_TRUE(server.WaitForRequests(1));
    EXPECT_TRUE(HasMessages());
    first->SetEnabled(false);
    second->SetEnabled(false);
    EXPECT_FALSE(HasMessages());
}

TEST_F(AnalyticsManagerTest, KeepsWhatIsUnsentForTheNextStart) {
    settings->SetBool("EnableAnalytics", true);
    status = 500;
    // The manager is a temporary and ends with this statement, so the event has to be in the
    // database by then, whether or not the refusal has arrived.
    MakeManager()->Track({"Event"});
    EXPECT_TRUE(HasMessages());
    // This manager has tracked nothing itself: switching it off must also delete what an earlier
    // one left.
    MakeManager()->SetEnabled(false);
    EXPECT_FALSE(HasMessages());
}

} // namespace
} // namespace Analytics
