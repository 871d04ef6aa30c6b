/*
 * Tests the layer that keeps messages in an SQLite database, sends them to a local server and
 * deletes those that are accepted. Each test has its own folder, database and server; the
 * fixture's status and agrees set the server's answer and the user's consent, and can change while
 * a layer is running. Results are read at both ends: the request lines that arrived and the
 * messages still stored. Sending goes on in the background, so a test waits for a number of
 * requests or a stored state before it goes on.
 */
#include "Analytics/MixpanelPersistenceLayer.h"

#include "Analytics/OpenDatabase.h"
#include "support/LoopbackServer.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <future>
#include <thread>

namespace Analytics {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using TestSupport::LoopbackServer;

constexpr auto Track = MixpanelMessageType::Track;
constexpr auto Engage = MixpanelMessageType::Engage;

class MixpanelPersistenceLayerTest : public testing::Test {
protected:
    void Answer(const LoopbackServer::Connection& connection) {
        if (status == 0)
            connection.WaitUntilClosed();
        else
            connection.Answer(status, "1");
    }

    // The function reads the fixture's flag at each call, so a change reaches a layer that already
    // exists.
    std::unique_ptr<MixpanelPersistenceLayer> MakeLayer() {
        return std::make_unique<MixpanelPersistenceLayer>(path, server.GetURL(),
                                                          [this] { return agrees.load(); });
    }

    // Writes straight to the database, as if an earlier run had left the messages there. The age
    // moves their time into the past.
    void Store(std::initializer_list<const char*> texts, std::int64_t ageInSeconds = 0) const {
        auto database = OpenDatabase(path);
        for (const char* text : texts)
            database.Insert({Track, std::time(nullptr) - ageInSeconds, text});
    }

    std::vector<std::string> GetStored() const {
        std::vector<std::string> result;
        const auto database = OpenDatabase(path);
        // Each call gives the next message after the given number, so passing on the last id walks
        // through all of them in order.
        for (auto next = database.GetOneMessage(0); next; next = database.GetOneMessage(next->id))
            result.push_back(next->message.data);
        return result;
    }

    // Waits until everything that is on its way has had its effect.
    void ExpectStored(const testing::Matcher<std::vector<std::string>>& expected) const {
        // Looks up to 500 times, 10 ms apart, so for about 5 seconds. The final check reads once
        // more and reports the difference if the state never came.
        for (int i = 0; i < 500 && !testing::Matches(expected)(GetStored()); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_THAT(GetStored(), expected);
    }

    void Execute(const char* sql) const {
        sqlite3* database = nullptr;
        sqlite3_open(path.GetText().GetCString(), &database);
        EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    }

    // Tracks messages until one is stored without being sent.
    bool IsSilentSoon(MixpanelPersistenceLayer& layer) const {
        // A request that arrives within 100 ms means that the layer is still sending. Several
        // rounds may pass, because the refusal has to reach the layer before it stops.
        for (int i = 0; i < 100; ++i) {
            const auto count = server.GetRequests().size();
            layer.SendOrStoreMessage(Track, {"new" + std::to_string(i)});
            if (!server.WaitForRequests(count + 1, std::chrono::milliseconds(100)))
                return true;
        }
        return false;
    }

    std::vector<std::string> GetRequests() const {
        std::vector<std::string> result;
        for (const auto& request : server.GetRequests())
            result.push_back(request.line);
        return result;
    }

    std::atomic<int> status = 200; // 0 for no answer at all
    std::atomic<bool> agrees = true;
    const TemporaryFolder folder;
    const FilePath path{String(folder / "analytics.db")};
    // The last member is destroyed first, while the status that its callback reads still exists.
    LoopbackServer server{[this](const auto&, const auto& connection) { Answer(connection); }};
};

// The plus sign must be escaped, since it can stand for a blank in a query; '/' and '=' stay.
// Waiting for the first request before tracking the second message fixes their order.
TEST_F(MixpanelPersistenceLayerTest, SendsAndForgetsWhatIsAccepted) {
    const auto layer = MakeLayer();
    layer->SendOrStoreMessage(Track, {"a+/="});
    ASSERT_TRUE(server.WaitForRequests(1));
    layer->SendOrStoreMessage(Engage, {"b"});
    ASSERT_TRUE(server.WaitForRequests(2));
    ExpectStored(IsEmpty());
    EXPECT_THAT(GetRequests(),
                ElementsAre("GET /track/?data=a%2B/=&ip=1 HTTP/1.1", "GET /engage/?data=b&ip=1 HTTP/1.1"));
}

TEST_F(MixpanelPersistenceLayerTest, StopsAtTheFirstRefusalUntilTheNextStart) {
    Store({"first", "second"});
    status = 500;
    auto layer = MakeLayer();
    ASSERT_TRUE(server.WaitForRequests(1));
    EXPECT_TRUE(IsSilentSoon(*layer));
    EXPECT_THAT(GetRequests(), Not(Contains(HasSubstr("second"))));
    layer.reset(); // stores what it still has
    const auto stored = GetStored();
    // At least two, since the number of messages that IsSilentSoon has added varies. The refused
    // message must still be there and keep its place at the front.
    ASSERT_GE(stored.size(), 2u);
    EXPECT_EQ(stored[0], "first");
    EXPECT_EQ(stored[1], "second");

    // A late request of the first layer may still reach the first server.
    const LoopbackServer next([](const auto&, const auto& connection) { connection.Answer(200, "1"); });
    const MixpanelPersistenceLayer nextLayer(path, next.GetURL(), [] { return true; });
    ExpectStored(IsEmpty());
    const auto sent = next.GetRequests();
    // Everything left behind is sent once, in the order in which it was stored.
    ASSERT_EQ(sent.size(), stored.size());
    for (std::size_t i = 0; i < stored.size(); ++i)
        EXPECT_EQ(sent[i].line, "GET /track/?data=" + stored[i] + "&ip=1 HTTP/1.1");
}

// The user does so in another process.
TEST_F(MixpanelPersistenceLayerTest, EndsAllReportsWhenTheUserChangesHisMind) {
    status = 500;
    const auto layer = MakeLayer();
    layer->SendOrStoreMessage(Track, {"a"});
    ASSERT_TRUE(server.WaitForRequests(1));
    EXPECT_THAT(GetStored(), ElementsAre("a"));
    agrees = false;
    // The new message makes the layer notice the change of mind: "a", stored while the user still
    // agreed, has to go as well.
    layer->SendOrStoreMessage(Track, {"b"});
    ExpectStored(IsEmpty());

    // The server would accept messages now, so the request count of 1 at the end proves that "c"
    // and "d" were deleted unsent.
    status = 200;
    Store({"c", "d"});
    const auto next = MakeLayer();
    ExpectStored(IsEmpty());
    EXPECT_EQ(server.GetRequests().size(), 1u);
}

TEST_F(MixpanelPersistenceLayerTest, DropsWhatIsTooOldOrDamaged) {
    // 5 * 86400 seconds. The messages lie 100 seconds to either side of the limit, so the time
    // that the test takes doesn't matter.
    constexpr std::int64_t fiveDays = 432000;
    Store({"tooOld"}, fiveDays + 100);
    Store({"old"}, fiveDays - 100);
    // A blank or a line feed would break the request line. Such messages are dropped without being
    // sent and must not hold up "last".
    Store({"a blank", "line\nfeed", "last"});
    const auto layer = MakeLayer();
    ExpectStored(IsEmpty());
    EXPECT_THAT(GetRequests(),
                ElementsAre("GET /track/?data=old&ip=1 HTTP/1.1", "GET /track/?data=last&ip=1 HTTP/1.1"));

    Store({"cut"});
    Execute("UPDATE messages_v1 SET data = x'610062'"); // not text, and with a zero byte
    const auto next = MakeLayer();
    ExpectStored(IsEmpty());
}

TEST_F(MixpanelPersistenceLayerTest, SendsAMessageThatCannotBeDeletedOnceOnly) {
    Store({"first", "second"});
    // The trigger makes each deletion fail, so accepted messages stay in the database. The layer
    // has to go on to the next one all the same; a third request would be a repetition.
    Execute("CREATE TRIGGER t BEFORE DELETE ON messages_v1 BEGIN SELECT RAISE(ABORT, ''); END");
    const auto layer = MakeLayer();
    ASSERT_TRUE(server.WaitForRequests(2));
    EXPECT_FALSE(server.WaitForRequests(3, std::chrono::milliseconds(200)));
    EXPECT_THAT(GetStored(), ElementsAre("first", "second"));
}

// The database gives the number of a deleted message to the next one.
TEST_F(MixpanelPersistenceLayerTest, ALateAnswerDeletesNoOtherMessage) {
    std::promise<void> answer;
    // Holds back the answer to "first" until the test releases it, and never answers the others.
    // The limit of 10 seconds lets the server end even if the test fails before that. get_future
    // works only once per promise, so "first" may be requested only once.
    const LoopbackServer slow([&answer](const auto& request, const auto& connection) {
        if (request.line.find("first") == std::string::npos)
            return connection.WaitUntilClosed();
        answer.get_future().wait_for(std::chrono::seconds(10));
        connection.Answer(200, "1");
    });
    Store({"first"});
    MixpanelPersistenceLayer layer(path, slow.GetURL(), [] { return true; });
    ASSERT_TRUE(slow.WaitForRequests(1));
    // Deletes "first" while its request is still open, so that "second" takes over its number.
    layer.DeleteAllStoredMessages();
    for (const char* text : {"second", "third"})
        layer.SendOrStoreMessage(Track, {text});
    ASSERT_TRUE(slow.WaitForRequests(3));
    answer.set_value();
    ASSERT_TRUE(slow.WaitForRequests(4)); // the answer has been handled: the next message follows
    // The late acceptance was meant for "first". Deleting by number alone would have removed
    // "second".
    EXPECT_THAT(GetStored(), ElementsAre("second", "third"));
}

TEST_F(MixpanelPersistenceLayerTest, EndsWithoutWaitingForTheService) {
    status = 0;
    auto layer = MakeLayer();
    layer->SendOrStoreMessage(Track, {"a"});
    ASSERT_TRUE(server.WaitForRequests(1));
    layer->SendOrStoreMessage(Track, {"b"});
    const auto start = std::chrono::steady_clock::now();
    // The request for "a" is still open: the layer has to break it off rather than wait, and leave
    // both messages stored.
    layer.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // the time-out is 30
    EXPECT_THAT(GetStored(), ElementsAre("a", "b"));

    layer = MakeLayer();
    // The new layer may already be sending "a" again. Its end must not put back what has just been
    // deleted.
    layer->DeleteAllStoredMessages();
    layer.reset();
    EXPECT_THAT(GetStored(), IsEmpty());
}

TEST_F(MixpanelPersistenceLayerTest, SendsWithoutADatabase) {
    // No path at all, and a path in a folder that doesn't exist. Both rounds share one server,
    // hence the count taken at the start of each.
    for (const std::optional<FilePath>& unusable : {std::optional<FilePath>(), {String("/none/such.db")}}) {
        const auto count = server.GetRequests().size();
        MixpanelPersistenceLayer layer(unusable, server.GetURL(), [] { return true; });
        layer.SendOrStoreMessage(Track, {"a"});
        EXPECT_TRUE(server.WaitForRequests(count + 1));
    }
}

} // namespace
} // namespace Analytics
