/*
 * Checks params that stand for those of another instance, and the bytes that describe and set
 * them. The fixture gives one instance four params and a publisher, the other a subscriber; Mirror
 * subscribes to a path and returns the param that stands for it. Values run both ways: setting a
 * mirror sets the original, and a change of the original shows in the mirror. SetRaw goes past the
 * mirrors to send bytes written by hand, and the ParamInfo tests need no instance at all.
 */
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/ParamMemoryStorage.h"
#include "IPC/Hex.h"
#include "IPC/Instance.h"
#include "IPC/Params/ParamInfo.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "IPC/RemoteKVC/RemoteItem.h"
#include "IPC/RemoteKVC/Subscriber.h"

#include <limits>

namespace {

using namespace RemoteKVC;
using namespace RemoteKVC::RemoteParams_details;
using Controller::MakeParamMemoryStorage;
using testing::ElementsAre;
using testing::IsEmpty;
using StringParam = Controller::Param<String>;

class RemoteParams : public ChannelTest {
protected:
    RemoteParams() {
        remote.items->Add("on", &on);
        remote.items->Add("gain", &gain);
        remote.items->Add("mode", &mode);
        remote.items->Add("name", &name);
        publisher = Publisher::Create(remote.items.get(), remote.client, [](Publisher&) {});
        subscriber = std::make_shared<Subscriber>(local.client);
    }

    template <typename Param>
    Param& Mirror(const char* path) {
        // The handle keeps the subscription alive; once handles is cleared, the returned reference
        // must not be used any more.
        handles.push_back(subscriber->subscribeToRemote(publisher->GetUUID(), path, typeid(Param)));
        const String key = publisher->GetUUID().ToString() + "." + path;
        // The reference cast throws instead of returning a mirror of another type.
        return dynamic_cast<Param&>(
            *std::any_cast<Controller::KVCObject*>(subscriber->ValueForKeyPath(key.GetView())));
    }

    bool SetRaw(const char* path, const char* type, const char* bytes) {
        return RemoteItem{local.client.get(), publisher->GetUUID(), path, type}.setRaw(FromHex(bytes));
    }

    Controller::BoolParamMemory on{true};
    Controller::FloatParamMemory gain{"dB", 1, {-10, 10}};
    Controller::EnumParamMemory mode{1, {"Room", "Hall", "Plate"}};
    StringParam name{MakeParamMemoryStorage<String>("Verb")};
    Instance remote;
    Instance local;
    std::shared_ptr<Publisher> publisher;
    std::shared_ptr<Subscriber> subscriber;
    // Last, and so destroyed first: the subscriptions end before subscriber, publisher and the
    // instances go.
    std::vector<Subscriber::SubscriptionHandle> handles;
};

TEST_F(RemoteParams, MirrorValuesAndDescriptions) {
    auto& remoteOn = Mirror<Controller::BoolParam>("on");
    EXPECT_TRUE(remoteOn.GetValue() && remoteOn.GetDefault());
    remoteOn.Set(false);
    EXPECT_FALSE(on.GetValue());

    auto& remoteGain = Mirror<Controller::FloatParam>("gain");
    EXPECT_EQ(remoteGain.GetLabel(), "dB");
    EXPECT_EQ(remoteGain.GetRange(), (value_range<float>{-10, 10}));
    EXPECT_EQ(remoteGain.GetDefault(), 1);
    gain.Set(3);
    EXPECT_EQ(remoteGain.GetValue(), 3);

    auto& remoteMode = Mirror<Controller::EnumParam>("mode");
    // Three names from 0 on give the range 0 to 2; a value without a name shows its number.
    EXPECT_EQ(remoteMode.GetRange(), (value_range<unsigned>{0, 2}));
    EXPECT_EQ(remoteMode.GetValueName(2), "Plate");
    EXPECT_EQ(remoteMode.GetValueName(7), "7");
    remoteMode.Set(2);
    EXPECT_EQ(mode.GetValue(), 2u);

    auto& remoteName = Mirror<StringParam>("name");
    EXPECT_EQ(remoteName.GetValue(), "Verb");
    remoteName.Set("Cave");
    EXPECT_EQ(name.GetValue(), "Cave");
}

TEST_F(RemoteParams, AnnounceEachChangeOnce) {
    auto& remoteGain = Mirror<Controller::FloatParam>("gain");
    auto& remoteName = Mirror<StringParam>("name");
    std::vector<float> gains;
    std::vector<String> names;
    const Tracker tracker;
    remoteGain.GetValueSignal().Connect(tracker, [&](float value) { gains.push_back(value); });
    remoteName.GetValueSignal().Connect(tracker, [&](const String& value) { names.push_back(value); });
    MessageListener<SetValueMsg> sets(MessageName::set);
    remoteGain.Set(5);
    // Setting the same value again sends nothing, so the listener hears one set for the gain and
    // one for the name.
    remoteGain.Set(5);
    remoteName.Set("Cave");
    EXPECT_THAT(gains, ElementsAre(5));
    EXPECT_THAT(names, ElementsAre("Cave"));
    EXPECT_THAT(sets.Take(), testing::SizeIs(2));
}

// The other instance may make something else of a value.
TEST_F(RemoteParams, ShowWhatTheOtherInstanceHas) {
    auto& remoteGain = Mirror<Controller::FloatParam>("gain");
    auto& remoteName = Mirror<StringParam>("name");
    gain.SetRange({-2, 2});
    // The original limits 5 to 2, and the mirror must not keep the 5 it was given.
    remoteGain.Set(5);
    EXPECT_EQ(remoteGain.GetValue(), 2);

    const Tracker tracker;
    name.GetValueSignal().Connect(tracker, [this](const String& value) {
        // Changes the name while the set from the mirror is still under way; the check for "taken"
        // keeps it from running on.
        if (value == "taken")
            name.Set("taken 2");
    });
    remoteName.Set("taken");
    EXPECT_EQ(name.GetValue(), "taken 2");
    EXPECT_EQ(remoteName.GetValue(), "taken 2");
}

TEST_F(RemoteParams, TakeOddBytesForNothing) {
    // Odd lengths still count as a set. Too few bytes give false, 0 or a null string, and surplus
    // ones are ignored: 00 00 40 40 is 3 with the low byte first, whatever follows.
    EXPECT_TRUE(SetRaw("on", "bool", ""));
    EXPECT_FALSE(on.GetValue());
    EXPECT_TRUE(SetRaw("on", "bool", "02 00"));
    EXPECT_TRUE(on.GetValue());
    EXPECT_TRUE(SetRaw("gain", "float", "00 00 40"));
    EXPECT_EQ(gain.GetValue(), 0);
    EXPECT_TRUE(SetRaw("gain", "float", "00 00 40 40 ff ff"));
    EXPECT_EQ(gain.GetValue(), 3);
    EXPECT_TRUE(SetRaw("mode", "enum", "02 00 00"));
    EXPECT_EQ(mode.GetValue(), 0u);
    EXPECT_TRUE(SetRaw("name", "string", "05"));
    EXPECT_TRUE(name.GetValue().IsNull());
}

TEST_F(RemoteParams, NeverStoreNaN) {
    // A quiet NaN, 0x7fc00000 with the low byte first.
    EXPECT_FALSE(SetRaw("gain", "float", "00 00 c0 7f"));
    EXPECT_EQ(gain.GetValue(), 1);
}

TEST_F(RemoteParams, OutliveTheirInstanceInTheMidstOfASet) {
    auto& remoteGain = Mirror<Controller::FloatParam>("gain");
    auto& remoteName = Mirror<StringParam>("name");
    const Tracker tracker;
    // Ends both subscriptions from within remoteGain.Set. The call must still finish, and neither
    // mirror may be used after it.
    gain.GetValueSignal().Connect(tracker, [this](float) { handles.clear(); });
    remoteGain.Set(5);
    EXPECT_EQ(gain.GetValue(), 5);
    (void)remoteName;
}

TEST(ParamInfo, IsExactToTheByte) {
    EXPECT_EQ(ToHex(BoolParamInfo{true}.Encode()), "01 ");
    EXPECT_EQ(ToHex(FloatParamInfo{0.5f, {0, 1}, ""}.Encode()),
              ToHex(FromHex("93 ca 3f 00 00 00 92 ca 00 00 00 00 ca 3f 80 00 00 a0")));
    // Labels are keyed by value, not by position: the range starts at 2, so "a" goes under 2.
    const Controller::EnumParamMemory param(3, {2, 4}, {"a", "b", "c"});
    EXPECT_EQ(ToHex(EnumParamInfo::Describe(param).Encode()),
              ToHex(FromHex("92 03 83 02 a1 \"a\" 03 a1 \"b\" 04 a1 \"c\"")));
}

TEST(ParamInfo, ToleratesWhatOthersWrite) {
    const auto readFloat = [](const char* bytes) { return FloatParamInfo::Decode(FromHex(bytes)); };
    const auto integers = readFloat("93 01 92 00 0a a1 \"x\"");
    EXPECT_EQ(integers.defaultValue, 1);
    EXPECT_EQ(integers.range, (value_range<float>{0, 10}));
    EXPECT_EQ(integers.unit, "x");
    EXPECT_EQ(readFloat("91 07").defaultValue, 7);
    // The 7 in front is dropped as well if what follows is wrong: a range of three numbers or one,
    // nil for a range, a number for the unit.
    for (const char* bytes :
         {"", "07", "93 07 93 00 01 02 a0", "93 07 91 00 a0", "92 07 c0", "93 07 92 00 01 05"})
        EXPECT_EQ(readFloat(bytes).defaultValue, 0) << bytes;

    const auto readEnum = [](const char* bytes) { return EnumParamInfo::Decode(FromHex(bytes)); };
    // Of two labels for one value the later one stays.
    EXPECT_THAT(readEnum("92 01 82 00 a1 \"a\" 00 a1 \"b\"").labels, ElementsAre(testing::Pair(0, "b")));
    EXPECT_EQ(readEnum("91 05").defaultValue, 5u);
    // ff is -1, 90 is an array where a map belongs, and a text is no key.
    for (const char* bytes : {"", "92 ff 80", "92 05 90", "92 05 81 a1 \"a\" a1 \"b\""}) {
        EXPECT_EQ(readEnum(bytes).defaultValue, 0u) << bytes;
        EXPECT_THAT(readEnum(bytes).labels, IsEmpty()) << bytes;
    }
}

} // namespace
