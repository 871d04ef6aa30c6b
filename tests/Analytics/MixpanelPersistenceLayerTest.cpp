#include "Analytics/MixpanelPersistenceLayer.h"

#include "support/LoopbackServer.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <thread>

namespace Analytics {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using TestSupport::LoopbackServer;

constexpr auto Track = MixpanelMessageType::Track;
constexpr auto Engage = MixpanelMessageType::Engage;

class MixpanelPersistenceLayerTest : public testing::Test {
protected:
    void Answer(const LoopbackServer::Request& request, const LoopbackServer::Connection& connection) {
        if (status == 0)
            connection.WaitUntilClosed();
        else
            connection.Answer(request.line.find("refused") == std::string::npos ? status.load() : 500, "1");
    }

    std::unique_ptr<MixpanelPersistenceLayer> MakeLayer() {
        return std::make_unique<MixpanelPersistenceLayer>(path, server.GetURL());
    }

    MixpanelDatabase Open() const { return *MixpanelDatabase::Open(path); }

    void Store(std::initializer_list<const char*> texts, std::int64_t ageInSeconds = 0) const {
        auto database = Open();
        for (const char* text : texts)
            database.Insert({Track, std::time(nullptr) - ageInSeconds, text});
    }

    std::vector<std::string> GetStored() const {
        std::vector<std::string> result;
        const auto database = Open();
        for (auto next = database.GetOneMessage(0); next; next = database.GetOneMessage(next->id))
            result.push_back(next->message.data);
        return result;
    }

    // Once everything that is on its way has had its effect.
    void ExpectStored(const testing::Matcher<std::vector<std::string>>& expected) const {
        for (int i = 0; i < 500 && !testing::Matches(expected)(GetStored()); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_THAT(GetStored(), expected);
    }

    std::vector<std::string> GetRequests() const {
        std::vector<std::string> result;
        for (const auto& request : server.GetRequests())
            result.push_back(request.line);
        return result;
    }

    std::atomic<int> status = 200; // 0 for no answer at all
    const TemporaryFolder folder;
    const FilePath path{String(folder / "analytics.db")};
    LoopbackServer server{
        [this](const auto& request, const auto& connection) { Answer(request, connection); }};
};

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

} // namespace
} // namespace Analytics
