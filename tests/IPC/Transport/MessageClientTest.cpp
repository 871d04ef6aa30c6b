/*
 * Three clients, each taken from its own Instance() call, pass messages to one another by name,
 * and the tests record what arrives. A Send runs the matching handlers of the other clients before
 * it returns, so an expectation can follow directly on the call. Handlers belong to a
 * DestructorObserver and end with it. They write to local vectors by reference, so a vector has to
 * live through the last Send that can reach its handler.
 */
#include "IPC/Hex.h"
#include "IPC/Instance.h"

#include <cstring>
#include <stdexcept>

namespace {

using IPC::Bytes;
using IPC::BytesView;
using IPC::ClientID;
using IPC::MessageClientInterface;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class MessageClient : public ChannelTest {
protected:
    using Heard = std::vector<std::pair<ClientID, Bytes>>;

    static void Listen(MessageClientInterface& client, const char* name, DestructorObserver* owner,
                       Heard& heard) {
        // The handler copies the payload into Bytes of its own, so the record doesn't depend on
        // the view after the call has ended.
        client.RegisterMessageHandler(name, owner, [&heard](BytesView payload, ClientID sender) {
            heard.emplace_back(sender, Bytes(payload.begin(), payload.end()));
        });
    }

    const std::shared_ptr<MessageClientInterface> first = Instance().client;
    const std::shared_ptr<MessageClientInterface> second = Instance().client;
    const std::shared_ptr<MessageClientInterface> third = Instance().client;
    DestructorObserver owner;
};

TEST_F(MessageClient, ReachesEverybodyElse) {
    Heard byFirst;
    Heard bySecond;
    Heard byThird;
    Listen(*first, "test", &owner, byFirst);
    Listen(*second, "test", &owner, bySecond);
    Listen(*third, "test", &owner, byThird);
    EXPECT_TRUE(second->Send("test", String("ab")));
    // Nobody listens to this name and Send still returns true: the result doesn't tell whether the
    // message was handled.
    EXPECT_TRUE(second->Send("other", String("ab")));
    EXPECT_THAT(byFirst, ElementsAre(Pair(second->GetID(), Bytes{'a', 'b'})));
    EXPECT_THAT(bySecond, IsEmpty());
    EXPECT_EQ(byThird, byFirst);
}

TEST_F(MessageClient, KeepsTheFirstHandlerOfANameAsLongAsItsOwner) {
    Heard heard;
    Heard dropped;
    auto firstOwner = std::make_unique<DestructorObserver>();
    auto secondOwner = std::make_unique<DestructorObserver>();
    // Only the middle one of these three registrations counts. The one without an owner must not
    // occupy the name, and the one of secondOwner comes too late. The end of secondOwner must then
    // leave the working handler alone. So "1" is heard, and "2", sent after firstOwner has gone,
    // is not.
    Listen(*first, "test", nullptr, dropped);
    Listen(*first, "test", firstOwner.get(), heard);
    Listen(*first, "test", secondOwner.get(), dropped);
    secondOwner.reset();
    second->Send("test", String("1"));
    firstOwner.reset();
    second->Send("test", String("2"));
    EXPECT_THAT(heard, ElementsAre(Pair(second->GetID(), Bytes{'1'})));
    EXPECT_THAT(dropped, IsEmpty());
}

TEST_F(MessageClient, BringsAnswersBeforeSendReturns) {
    second->RegisterMessageHandler("question", &owner, [this](BytesView, ClientID) {
        Heard heard;
        // Declared after the vector and so destroyed before it: the handler is gone by the time
        // its vector goes.
        DestructorObserver inner;
        Listen(*second, "reason", &inner, heard);
        second->Send("why", String());
        // The size is 1 only if third has answered "why" with "reason" inside the Send above. A
        // Send that merely queued the message would give "0".
        second->Send("answer", String(std::to_string(heard.size())));
    });
    third->RegisterMessageHandler("why", &owner,
                                  [this](BytesView, ClientID) { third->Send("reason", String()); });
    Heard answers;
    Listen(*first, "answer", &owner, answers);
    first->Send("question", String());
    EXPECT_THAT(answers, ElementsAre(Pair(second->GetID(), Bytes{'1'})));
}

TEST_F(MessageClient, KeepsOnesFaultFromTheOthers) {
    second->RegisterMessageHandler("test", &owner,
                                   [](BytesView, ClientID) { throw std::runtime_error("deliberate"); });
    Heard heard;
    Listen(*third, "test", &owner, heard);
    EXPECT_NO_THROW(EXPECT_TRUE(first->Send("test", String("x"))));
    EXPECT_EQ(heard.size(), 1u);
}

TEST_F(MessageClient, TellsWhoComesAndLeaves) {
    std::vector<ClientID> joined, left;
    const Tracker tracker;
    static_cast<IPC::MessageClient_SharedDataMux&>(*first).GetClientJoinedSignal().Connect(
        tracker, [&joined](ClientID client) { joined.push_back(client); });
    first->GetClientLeftSignal().Connect(tracker, [&left](ClientID client) { left.push_back(client); });
    // This client joins after both signals are connected, so the three clients of the fixture
    // don't appear in the lists.
    auto leaving = Instance().client;
    const ClientID id = leaving->GetID();
    leaving.reset();
    EXPECT_THAT(joined, ElementsAre(id));
    EXPECT_THAT(left, ElementsAre(id));
    EXPECT_GT(Instance().client->GetID(), id); // never the same again
}

TEST_F(MessageClient, CarriesAudioBesideMessages) {
    using Packet = IPC::MessageClient_SharedDataMux::AudioPacket;
    std::vector<float> samples(2 * 8192, 0.5f);
    Packet packet{};
    packet.time = 99;
    packet.hasTime = 1;
    packet.frames = 8192;
    packet.samples = samples.data();
    const auto send = [&](std::size_t size) {
        return first->Send("Audio Data", BytesView(reinterpret_cast<const std::uint8_t*>(&packet), size));
    };
    Heard heard;
    Listen(*second, "Audio Data", &owner, heard);
    EXPECT_FALSE(send(31));
    EXPECT_TRUE(send(32));
    packet.frames = 8193;
    // With one frame more than 8192 Send still accepts the packet, but it doesn't reach the
    // handler: heard keeps the single entry of the call before.
    EXPECT_TRUE(send(32));
    ASSERT_EQ(heard.size(), 1u);
    ASSERT_EQ(heard[0].second.size(), 40u);
    Packet arrived;
    std::memcpy(&arrived, heard[0].second.data(), sizeof arrived);
    EXPECT_EQ(arrived.time, 99u);
    EXPECT_EQ(arrived.frames, 8192u);
    EXPECT_EQ(arrived.samples, samples.data()); // nothing is copied within a process
}

} // namespace
