/*
 * Plays the askers' side against a real publisher: two instances subscribe to, read and set its
 * gain through remote items, while listeners record what goes over the channel. The tests fix when
 * events are sent, what is refused and what becomes of subscriptions as subscribers, items or
 * UUIDs go away. The publisher accepts a change of UUID just when no other has it.
 */
#include "IPC/RemoteKVC/Publisher.h"

#include "Controller/FloatParamMemory.h"
#include "IPC/Hex.h"
#include "IPC/Instance.h"
#include "IPC/RemoteKVC/RemoteItem.h"

namespace {

using namespace RemoteKVC;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::SizeIs;

class PublisherTest : public ChannelTest {
protected:
    PublisherTest() {
        instance.items->Add("gain", &gain);
        publisher = Create();
    }

    std::shared_ptr<Publisher> Create(const Util::VyxUUID& uuid = {}) {
        return Publisher::Create(instance.items.get(), instance.client, [](Publisher&) {}, uuid);
    }

    // Takes the publisher's UUID at the time of the call, so an item made before ChangeUUID still
    // names the old one.
    RemoteItem Item(const Instance& asker, const char* path = "gain", const char* type = "float") const {
        return {asker.client.get(), publisher->GetUUID(), path, type};
    }

    Controller::FloatParamMemory gain{"dB", 0.5f, {0, 1}};
    Instance instance;
    Instance one;
    Instance two;
    std::shared_ptr<Publisher> publisher;
};

TEST_F(PublisherTest, SendsEachChangeOnceToAllSubscribers) {
    MessageListener<EventMsg> events(MessageName::event);
    const auto metaData = Item(one).subscribe();
    ASSERT_TRUE(metaData);
    // An array of three: the value 0.5 (3f 00 00 00), the range from 0 to 1, and the unit.
    EXPECT_EQ(ToHex(*metaData),
              ToHex(FromHex("93 ca 3f 00 00 00 92 ca 00 00 00 00 ca 3f 80 00 00 a2 \"dB\"")));
    EXPECT_EQ(Item(two).subscribe(), metaData);
    EXPECT_FALSE(Item(two).subscribe()); // it has subscribed already
    gain.Set(1);
    const auto heard = events.Take();
    // One event serves both subscribers, since it is broadcast and not sent to each.
    ASSERT_THAT(heard, SizeIs(1));
    EXPECT_EQ(heard[0].publisherUUID, publisher->GetUUID());
    EXPECT_EQ(heard[0].kvcPath, "gain");
    // Event data holds the float 1 with its lowest byte first, whereas the numbers in the metadata
    // above have the highest first.
    EXPECT_EQ(ToHex(heard[0].eventData), "00 00 80 3f ");

    Item(one).sendUnsubscribe();
    // The repeated call must not count as the other subscriber's leaving: the next change is still
    // sent.
    Item(one).sendUnsubscribe();
    gain.Set(0);
    EXPECT_THAT(events.Take(), SizeIs(1));
    Item(two).sendUnsubscribe();
    gain.Set(1);
    EXPECT_THAT(events.Take(), IsEmpty());
}

TEST_F(PublisherTest, ForgetsSubscribersThatHaveLeft) {
    auto leaving = std::make_unique<Instance>();
    ASSERT_TRUE(Item(*leaving).subscribe());
    leaving.reset();
    MessageListener<EventMsg> events(MessageName::event);
    gain.Set(1);
    EXPECT_THAT(events.Take(), IsEmpty());
}

TEST_F(PublisherTest, EndsSubscriptionsToWhatIsNoLongerThere) {
    ASSERT_TRUE(Item(one).subscribe());
    instance.items->erase("gain");
    // Leaving must work although the item is gone. Otherwise the subscription would linger, and
    // the next one would be refused as a duplicate.
    Item(one).sendUnsubscribe();
    instance.items->Add("gain", &gain);
    EXPECT_TRUE(Item(one).subscribe());
}

TEST_F(PublisherTest, RefusesWhatItDoesNotHave) {
    const std::pair<const char*, const char*> items[] = {
        {"gain", "bool"}, {"gain", "int"}, {"loss", "float"}, {"", "float"}, {"gain.more", "float"}};
    for (const auto& [path, type] : items) {
        const auto item = Item(one, path, type);
        EXPECT_FALSE(item.subscribe()) << path << type;
        EXPECT_FALSE(item.getRaw()) << path << type;
        EXPECT_FALSE(item.setRaw(FromHex("00 00 80 3f"))) << path << type;
    }
    // With one valid subscription in place, a wrong type must still be refused for the second
    // asker.
    ASSERT_TRUE(Item(one).subscribe());
    EXPECT_FALSE(Item(two, "gain", "enum").subscribe());
    EXPECT_EQ(gain.GetValue(), 0.5f);
}

TEST_F(PublisherTest, AnswersOnlyUnderItsOwnUUID) {
    auto item = Item(one);
    EXPECT_THAT(item.getRaw(), Optional(FromHex("00 00 00 3f")));
    item.publisher = Util::VyxUUID::MakeRandom();
    EXPECT_FALSE(item.getRaw());
    EXPECT_FALSE(item.setRaw(FromHex("00 00 80 3f")));
    EXPECT_EQ(gain.GetValue(), 0.5f);
}

TEST_F(PublisherTest, TakesOnlyAUUIDThatNobodyHas) {
    const auto wanted = Util::VyxUUID::MakeRandom();
    MessageListener<UUIDChangedMsg> changes(MessageName::uuidChanged);
    MessageListener<UUIDMsg> goodbyes(MessageName::goodbye);
    // Its own UUID counts as free, and nothing is announced as nothing changes.
    EXPECT_TRUE(publisher->ChangeUUID(publisher->GetUUID()));
    EXPECT_THAT(changes.Take(), IsEmpty());
    ASSERT_TRUE(Item(one).subscribe());
    const auto before = publisher->GetUUID();
    EXPECT_TRUE(publisher->ChangeUUID(wanted));
    const auto heard = changes.Take();
    ASSERT_THAT(heard, SizeIs(1));
    EXPECT_EQ(heard[0].oldUUID, before);
    EXPECT_EQ(heard[0].newUUID, wanted);
    // A new UUID ends the subscriptions; if this one had survived, subscribing again would fail.
    EXPECT_TRUE(Item(one).subscribe()); // again

    Instance other;
    // The wanted UUID is taken, so the rival is created under a different one. It can have it once
    // the first publisher has gone and said goodbye.
    const auto rival = Publisher::Create(other.items.get(), other.client, [](Publisher&) {}, wanted);
    EXPECT_NE(rival->GetUUID(), wanted);
    EXPECT_FALSE(rival->ChangeUUID(wanted));
    publisher.reset();
    EXPECT_EQ(goodbyes.Take().at(0).uuid, wanted);
    EXPECT_TRUE(rival->ChangeUUID(wanted));
}

} // namespace
