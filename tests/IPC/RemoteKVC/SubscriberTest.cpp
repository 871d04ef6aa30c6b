/*
 * Runs a subscriber against a real publisher in another instance and checks the mirrors, local
 * parameters that follow remote ones. Users of the same path share one mirror through handles, and
 * the last handle to go unsubscribes and removes it. Mirrors outlast the absence of their
 * publisher and are connected again when its UUID returns. Listeners count subscribe and
 * unsubscribe messages, and bystanders disturb an exchange while it is under way.
 */
#include "IPC/RemoteKVC/Subscriber.h"

#include "Controller/BoolParam.h"
#include "Controller/FloatParamMemory.h"
#include "IPC/Instance.h"
#include "IPC/RemoteKVC/Publisher.h"

namespace {

using namespace RemoteKVC;
using Controller::FloatParam;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::SizeIs;

class SubscriberTest : public ChannelTest {
protected:
    SubscriberTest() {
        remote.items->Add("gain", &gain);
        remote.items->Add("width", &width);
        Publish();
        subscriber = std::make_shared<Subscriber>(local.client);
    }

    // Publishes under the fixed UUID, which is granted just when nobody has it. A former publisher
    // therefore has to be reset before this is called again.
    void Publish() {
        publisher = Publisher::Create(remote.items.get(), remote.client, [](Publisher&) {}, uuid);
        ASSERT_EQ(publisher->GetUUID(), uuid);
    }

    Subscriber::SubscriptionHandle Subscribe(const char* path = "width") {
        return subscriber->subscribeToRemote(uuid, path, typeid(FloatParam));
    }

    // Finds a mirror by its full path, the UUID and the item's path joined by a dot, and gives
    // null when no handle keeps one.
    FloatParam* GetMirror(const char* path = "width") {
        return subscriber->GetFloatParam((uuid.ToString() + "." + path).GetView());
    }

    const Util::VyxUUID uuid = Util::VyxUUID::MakeRandom();
    Controller::FloatParamMemory gain{"dB", 1, {-10, 10}};
    Controller::FloatParamMemory width{"%", 50, {0, 100}};
    Instance remote;
    Instance local;
    std::shared_ptr<Publisher> publisher;
    std::shared_ptr<Subscriber> subscriber;
    MessageListener<SubscribeMsg> subscribes{MessageName::subscribe};
    MessageListener<SubscribeMsg> unsubscribes{MessageName::unsubscribe};
};

TEST_F(SubscriberTest, SharesOneMirrorAmongAllUsers) {
    auto first = Subscribe();
    auto second = Subscribe();
    ASSERT_TRUE(first && second);
    EXPECT_THAT(subscribes.Take(), SizeIs(1));
    auto* const mirror = GetMirror();
    ASSERT_TRUE(mirror);
    EXPECT_EQ(mirror->GetValue(), 50);
    width.Set(60);
    EXPECT_EQ(mirror->GetValue(), 60);
    // One user remains, so nothing is sent and the mirror stays. The publisher hears of it when
    // the second handle goes.
    first.reset();
    EXPECT_THAT(unsubscribes.Take(), IsEmpty());
    EXPECT_TRUE(GetMirror());
    second.reset();
    EXPECT_THAT(unsubscribes.Take(), SizeIs(1));
    EXPECT_FALSE(GetMirror());
}

TEST_F(SubscriberTest, MissesNoChangeWhileItSubscribes) {
    const Instance bystander;
    DestructorObserver observer;
    // The got message was written before the bystander changes width, so it still carries 50. The
    // mirror must end with the later 77 and not fall back to the older answer.
    HandleMessage<GotValueMsg>(*bystander.client, MessageName::got, observer,
                               [this](const GotValueMsg&, IPC::ClientID) { width.Set(77); });
    const auto handle = Subscribe();
    EXPECT_EQ(GetMirror()->GetValue(), 77);
}

// When the sample rate changes, all instances leave and return at the same time.
TEST_F(SubscriberTest, FollowsAPublisherThatReturnsWhileItSubscribes) {
    const Instance bystander;
    DestructorObserver observer;
    bool isFirst = true;
    HandleMessage<GotValueMsg>(*bystander.client, MessageName::got, observer,
                               [&](const GotValueMsg&, IPC::ClientID) {
                                   // The publisher's return makes the subscriber ask for the value
                                   // again, and that answer comes through here too. Without the
                                   // flag the publisher would be replaced over and over.
                                   if (!std::exchange(isFirst, false))
                                       return;
                                   publisher.reset();
                                   Publish();
                               });
    const auto handle = Subscribe();
    // This change reaches the mirror just when the subscription was made anew with the publisher
    // that returned.
    width.Set(77);
    EXPECT_EQ(GetMirror()->GetValue(), 77);
}

TEST_F(SubscriberTest, RefusesWithoutAskingWhatCannotBe) {
    const auto held = Subscribe();
    subscribes.Take();
    // Three cases that can be decided locally: the path is already mirrored with another type, int
    // is no type of parameter, and nobody has the UUID. An unknown path, below, does have to be
    // asked for.
    EXPECT_FALSE(subscriber->subscribeToRemote(uuid, "width", typeid(Controller::BoolParam)));
    EXPECT_FALSE(subscriber->subscribeToRemote(uuid, "width", typeid(int)));
    EXPECT_FALSE(subscriber->subscribeToRemote(Util::VyxUUID::MakeRandom(), "width", typeid(FloatParam)));
    EXPECT_THAT(subscribes.Take(), IsEmpty());
    EXPECT_FALSE(Subscribe("nothing"));
    EXPECT_TRUE(GetMirror());
}

TEST_F(SubscriberTest, KeepsMirrorsUntilThePublisherReturns) {
    const auto first = Subscribe("gain");
    const auto second = Subscribe();
    auto* const mirror = GetMirror();
    std::vector<std::pair<bool, std::size_t>> seen;
    const Tracker tracker;
    // Records how many subscribe messages have gone out by the time of the signal. With two
    // mirrors, the return must give 2: both are subscribed again before listeners hear of it.
    subscriber->GetPublisherConnectionChangedSignal().Connect(
        tracker,
        [&](const Util::VyxUUID&, bool present) { seen.emplace_back(present, subscribes.Take().size()); });
    // Discards the two messages of the first subscriptions, which would otherwise be counted with
    // the goodbye.
    subscribes.Take();
    publisher.reset();
    // Without a publisher the mirror takes the value for itself, and width stays at 50. On the
    // publisher's return the remote value wins.
    mirror->Set(10);
    EXPECT_EQ(mirror->GetValue(), 10);
    EXPECT_EQ(width.GetValue(), 50);
    EXPECT_FALSE(Subscribe());
    Publish();
    EXPECT_THAT(seen, ElementsAre(std::pair(false, 0u), std::pair(true, 2u)));
    // Users hold on to this pointer, so the same object must be connected again and not replaced.
    EXPECT_EQ(GetMirror(), mirror);
    EXPECT_EQ(mirror->GetValue(), 50);
    mirror->Set(20);
    EXPECT_EQ(width.GetValue(), 20);
}

TEST_F(SubscriberTest, TakesSilenceForGoodbyeWhenTheInstanceHasGone) {
    const auto handle = Subscribe();

    // As if its process had been killed: the client goes, and nobody has spoken for the publisher.
    struct Unheard final : IPC::MessageClientInterface {
        // Wraps a real client and passes calls on to it, except for one kind of message.
        explicit Unheard(std::shared_ptr<MessageClientInterface> real) : client(std::move(real)) {}

        bool Send(const String& name, IPC::BytesView payload) override { return client->Send(name, payload); }

        bool Send(const String& name, const String& text) override { return client->Send(name, text); }

        // A goodbye is swallowed and reported as not sent, so others can't learn from a message
        // that the publisher has gone.
        bool SendTo(IPC::ClientID receiver, const String& name, IPC::BytesView payload) override {
            return name != MessageName::goodbye && client->SendTo(receiver, name, payload);
        }

        void WaitForAll() override { client->WaitForAll(); }

        void Receive() override { client->Receive(); }

        void RegisterMessageHandler(String name, DestructorObserver* owner, MessageHandler handler) override {
            client->RegisterMessageHandler(std::move(name), owner, std::move(handler));
        }

        void UnregisterMessageHandler(const String& name) override { client->UnregisterMessageHandler(name); }

        IPC::ClientID GetID() const override { return client->GetID(); }

        Connectable<IPC::ClientID>& GetClientLeftSignal() override { return client->GetClientLeftSignal(); }

        Connectable<IPC::ClientID>& GetClientAnswersAgainSignal() override {
            return client->GetClientAnswersAgainSignal();
        }

        std::shared_ptr<MessageClientInterface> client;
    };

    // The temporary instance goes at once, which leaves the wrapper holding the client. Resetting
    // its pointer later can then stand for the end of the process.
    const auto unheard = std::make_shared<Unheard>(Instance().client);
    publisher.reset();
    publisher = Publisher::Create(remote.items.get(), unheard, [](Publisher&) {}, uuid);
    EXPECT_TRUE(Subscribe());
    publisher.reset();
    // No goodbye was heard and the client is still there, so the publisher counts as present. It
    // is dropped once the client has left.
    EXPECT_THAT(subscriber->RefreshConnectedPublishers(), ElementsAre(uuid));
    unheard->client.reset();
    EXPECT_THAT(subscriber->RefreshConnectedPublishers(), IsEmpty());
    EXPECT_FALSE(Subscribe());
    Publish();
    // The handle from the beginning is still held, and its mirror follows the new publisher
    // without another call to Subscribe.
    width.Set(70);
    EXPECT_EQ(GetMirror()->GetValue(), 70);
}

TEST_F(SubscriberTest, FollowsAChangedUUID) {
    const auto handle = Subscribe();
    const auto other = Util::VyxUUID::MakeRandom();
    ASSERT_TRUE(publisher->ChangeUUID(other));
    EXPECT_THAT(subscriber->RefreshConnectedPublishers(), ElementsAre(other));
    // The mirror belongs to the old UUID and misses this change, so it keeps 50. When the
    // publisher takes its old UUID back, the mirror catches up with 1.
    width.Set(1);
    EXPECT_EQ(GetMirror()->GetValue(), 50);
    ASSERT_TRUE(publisher->ChangeUUID(uuid));
    EXPECT_EQ(GetMirror()->GetValue(), 1);
}

TEST_F(SubscriberTest, SurvivesTheReleaseOfItsLastHandleDuringAnEvent) {
    auto handle = Subscribe();
    const Tracker tracker;
    float heard = 0;
    // Releases the last handle while the mirror is still reporting its value, so the mirror has to
    // survive until the signal has run its course.
    GetMirror()->GetValueSignal().Connect(tracker, [&](float value) {
        heard = value;
        handle.reset();
    });
    width.Set(99);
    EXPECT_EQ(heard, 99);
    EXPECT_FALSE(GetMirror());
}

TEST_F(SubscriberTest, UnsubscribesFromAllAsItGoes) {
    const auto first = Subscribe();
    const auto second = Subscribe("gain");
    // The handles outlive the subscriber and are destroyed at the end of the test. Both
    // unsubscriptions must have been sent before that.
    subscriber.reset();
    EXPECT_THAT(unsubscribes.Take(), SizeIs(2));
}

TEST_F(SubscriberTest, ReadsSingleValuesWithoutASubscription) {
    EXPECT_THAT(subscriber->get<float>(uuid, "width"), Optional(50));
    // The type has to match as well as the path: width is a float, so asking for a text or an int
    // gives nothing, as does an unknown path.
    EXPECT_EQ(subscriber->get<String>(uuid, "width"), std::nullopt);
    EXPECT_EQ(subscriber->get<float>(uuid, "height"), std::nullopt);
    EXPECT_EQ(subscriber->get<int>(uuid, "width"), std::nullopt);
}

} // namespace
