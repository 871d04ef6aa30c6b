/*
 * Lets plugin instances find each other, choose one another as the masking source and exchange
 * spectra while they play. Play() moves the instances together along one timeline, with idle calls
 * in between, and the tests count the results that arrive. Names, identities and saved states are
 * followed through closing, copying and restoring. Extra clients count the messages sent, a second
 * process plays the part of a foreign instance, and the last test makes its changes while a thread
 * processes audio.
 */
#include "Product/Context/MaskingSource.h"

#include "Controller/BoolParam.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"
#include "Product/Context/ShownInstance.h"
#include "support/PeerProcess.h"

#include <gmock/gmock.h>

#include <atomic>
#include <csignal>
#include <deque>
#include <thread>

namespace OrvelReverb {

namespace {

using testing::ElementsAre;

class MaskingSourceTest : public testing::Test {
protected:
    // The instances play the same stretch.
    void Play(std::initializer_list<ShownInstance*> instances) {
        // Sixty blocks of 512 samples with an idle call after every fourth. The position is kept
        // between calls, so a later Play() continues where the last one stopped.
        for (int i = 0; i < 60; ++i, position += 512) {
            for (auto* instance : instances)
                instance->host.Play(position);
            if (i % 4 == 3)
                ProductHost::Idle();
        }
    }

    std::int64_t position = 0;
};

TEST_F(MaskingSourceTest, InstancesMaskEachOther) {
    ShownInstance first;
    std::optional<ShownInstance> second(std::in_place);
    // An instance sees the others but not itself; the second one got a number because the name was
    // taken.
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Halvern 2"));
    EXPECT_THAT(second->GetChoices(), ElementsAre("Dry vs. Wet", "Halvern"));
    Play({&first, &*second});
    // Both have played, but neither has chosen the other yet.
    EXPECT_EQ(first.CountResults(), 0u);

    first.Select(second->GetIdentity());
    second->Select(first.GetIdentity());
    Play({&first, &*second});
    EXPECT_GT(first.CountResults(), 30u);
    EXPECT_GT(second->CountResults(), 30u);

    // The rates change one after the other, so the first round runs with just one instance newly
    // switched to 44100 and the second with both.
    for (auto* instance : {&first, &*second}) {
        instance->SetSampleRate(44100);
        Play({&first, &*second});
        EXPECT_GT(first.CountResults(), 30u);
        EXPECT_GT(second->CountResults(), 30u);
    }

    // Closing a project and opening it again brings the source back.
    const auto saved = second->GetState();
    second.reset();
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet"));
    // The choice stays in the state though its instance is gone; this lets the source come back
    // below without being selected again.
    EXPECT_EQ(first.GetState().GetString("SourcePluginUUID"), saved.GetString("PluginUUID"));
    Play({&first}); // uses up what has been received
    // Called for its effect, as the result isn't used: the count after the next Play() must start
    // from nothing.
    first.CountResults();
    Play({&first});
    EXPECT_EQ(first.CountResults(), 0u);
    second.emplace();
    // Brings back the old identity, which is what the first instance still looks for.
    second->host.GetContext().SetState(saved);
    Play({&first, &*second});
    EXPECT_GT(first.CountResults(), 30u);
    EXPECT_GT(second->CountResults(), 30u);

    first.Select(MaskingSource::dryVsWet);
    first.Reopen();
    for (const float rate : {44100.0f, 48000.0f}) {
        first.SetSampleRate(rate);
        Play({&first});
        EXPECT_GT(first.CountResults(), 30u) << rate;
    }
}

// Projects have hundreds of instances.
TEST_F(MaskingSourceTest, ANewInstanceAsksOnlyThoseWhoAreNew) {
    // A further client that listens in and counts what the instances send.
    IPC::MessageClient_SharedDataMux listener(2, std::nullopt, 48000);
    DestructorObserver owner;
    int messages = 0;
    using namespace RemoteKVC::MessageName;
    for (const char* name : {get, got, subscribe, requestUUIDs, uuid, hello, goodbye, uuidChanged, event})
        listener.RegisterMessageHandler(name, &owner, [&](IPC::BytesView, IPC::ClientID) { ++messages; });
    // A deque leaves its elements in place when it grows, so the hosts are never moved. Two exist
    // beforehand, so that even the first count has others to deal with.
    std::deque<ProductHost> hosts(2);
    const auto countForOneMore = [&] {
        messages = 0;
        hosts.emplace_back();
        return messages;
    };
    const int first = countForOneMore();
    // Three to six instances are present by now instead of two, and the number of messages must
    // not grow with them.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(countForOneMore(), first);
}

// Instances send each other only the lower half of a position.
TEST_F(MaskingSourceTest, InstancesMeetAnywhereOnTheTimeline) {
    ShownInstance first;
    ShownInstance second;
    first.Select(second.GetIdentity());
    // Where the lower 32 bits reach their sign bit, where they wrap to 0, and where they do so far
    // along the timeline. Starting 20 blocks earlier puts the crossing in the middle of the 60
    // that are played.
    for (const std::int64_t start : {1ll << 31, 1ll << 32, 5ll << 33}) {
        position = start - 20 * 512;
        Play({&first, &second});
        EXPECT_GT(first.CountResults(), 30u) << start;
    }
}

TEST_F(MaskingSourceTest, ExchangesSpectraWithAnotherProcess) {
    ShownInstance instance;
    PeerProcess peer;
    // Drops the first five characters of the answer, which stand before the identity.
    const String identity(peer.Ask("uuid").substr(5));
    peer.Ask("publish string maskingmeter.name beta");
    peer.Ask("publish spectrum maskingmeter.powerSpectrum");
    // A count of 1 means that the peer isn't offered, as "Dry vs. Wet" is always there. The
    // accepted version comes last, because the rest of the test needs the peer as a choice.
    const std::pair<const char*, std::size_t> versions[] = {{"2.0.0", 1}, {"", 1}, {"1.4.2", 2}};
    peer.Ask("publish string maskingmeter.version");
    for (const auto& [version, choiceCount] : versions) {
        peer.Ask(std::string("change maskingmeter.version ") + version);
        instance.Reopen();
        EXPECT_EQ(instance.GetChoices().size(), choiceCount) << version;
    }

    instance.Select(identity);
    for (; position < 60 * 512; position += 512) {
        // The peer sends its spectrum for a position before the instance plays the same one. The
        // answer "emitted to 1" shows that selecting the peer has subscribed to it.
        const auto command = "emit maskingmeter.powerSpectrum " + std::to_string(position) + " 0.5";
        EXPECT_EQ(peer.Ask(command), "emitted to 1");
        instance.host.Play(position);
        ProductHost::Idle();
    }
    ProductHost::Idle();
    EXPECT_GT(instance.CountResults(), 30u);

    // Now the other way round: the peer asks for the instance's name and hears its spectra.
    const auto own = instance.GetIdentity().GetBytes();
    EXPECT_EQ(peer.Ask("get " + own + " string maskingmeter.name"), "got Halvern");
    EXPECT_EQ(peer.Ask("subscribe " + own + " spectrum maskingmeter.powerSpectrum"),
              "subscribed maskingmeter.powerSpectrum");
    Play({&instance});
    EXPECT_THAT(peer.Hear(), testing::StartsWith("maskingmeter.powerSpectrum at "));

    // A killed process can't say goodbye, so its absence has to be noticed by other means. The
    // loop allows up to 1000 times 10 ms for that, about ten seconds.
    peer.Signal(SIGKILL);
    for (int i = 0; i < 1000 && instance.GetChoices().size() > 1; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_THAT(instance.GetChoices(), ElementsAre("Dry vs. Wet"));
    EXPECT_EQ(instance.GetState().GetString("SourcePluginUUID"), identity);
    Play({&instance});
}

TEST_F(MaskingSourceTest, ACopyHasAnIdentityAndANameOfItsOwn) {
    ShownInstance first;
    std::optional<ShownInstance> second(std::in_place);
    std::optional<ShownInstance> copy(std::in_place);
    const auto restore = [](auto& instance, const Util::TypedDictionary& state) {
        instance.host.GetContext().SetState(state);
    };
    // The state belongs to an instance that is still open, so the copy may not take over its
    // identity.
    restore(*copy, second->GetState());
    EXPECT_NE(copy->GetIdentity(), second->GetIdentity());
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Halvern 2", "Halvern 3"));
    // Restoring its own state doesn't make an instance a copy: the name and its number stay.
    restore(*copy, copy->GetState());
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Halvern 2", "Halvern 3"));

    // Opened again, or brought back after it was deleted, each keeps its identity and name.
    const Util::TypedDictionary project[] = {second->GetState(), copy->GetState()};
    second.reset();
    copy.reset();
    // Created in the opposite order, so that numbers handed out by order of creation would be
    // swapped; the restored states have to put them right.
    copy.emplace();
    second.emplace();
    restore(*copy, project[1]);
    restore(*second, project[0]);
    EXPECT_EQ(copy->GetIdentity(), *project[1].GetString("PluginUUID"));
    EXPECT_THAT(second->GetChoices(), ElementsAre("Dry vs. Wet", "Halvern", "Halvern 3"));

    for (auto* instance : {&*second, &*copy}) {
        instance->host.trackName = "Vox";
        instance->host.Call(40, ProductHost::ui);
    }
    restore(*copy, second->GetState());
    // A name made from the track gets a number to tell the copy apart, whereas the name set by the
    // user below is kept as it is, even twice.
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Vox - Halvern", "Vox - Halvern 2"));
    second->host.GetContext().SetPluginName("Plate", PluginNameOrigin::UserSetName);
    restore(*copy, second->GetState());
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Plate", "Plate"));
}

// Hosts ask for the size of the state all the time.
TEST_F(MaskingSourceTest, SavingAsksNobody) {
    ShownInstance instance;
    // Keeps a source selected that isn't there, so saving happens with an open question.
    instance.Select("0123ABCD-4567-89AB-CDEF-0123456789AB");
    IPC::MessageClient_SharedDataMux other(2, std::nullopt, 48000);
    DestructorObserver owner;
    int messages = 0;
    using namespace RemoteKVC::MessageName;
    for (const char* name : {get, subscribe, unsubscribe, requestUUIDs, hello, goodbye, uuidChanged, event})
        other.RegisterMessageHandler(name, &owner, [&](IPC::BytesView, IPC::ClientID) { ++messages; });
    const auto saved = instance.host.Save();
    EXPECT_EQ(messages, 0);
    EXPECT_TRUE(instance.host.Restore(saved));
    ProductHost::Idle();
    // Proves that the listener hears messages at all, without which the zero above would mean
    // little.
    EXPECT_GT(messages, 0);
}

// Receivers and published streams are replaced while blocks are processed.
TEST_F(MaskingSourceTest, ChangesWhileAudioRuns) {
    ShownInstance first;
    ShownInstance second;
    std::atomic<bool> isRunning = true;
    // From here until join() the position belongs to this thread, and the main thread doesn't
    // touch it.
    std::thread audio([&] {
        for (; isRunning; position += 512)
            for (auto* instance : {&first, &second})
                instance->host.Play(position);
    });
    for (int i = 0; i < 8; ++i) {
        // Even rounds choose the second instance and odd ones "Dry vs. Wet", so the source changes
        // each time; the rate changes for rounds 3 and 7 and back after round 3.
        first.Select(i % 2 == 0 ? second.GetIdentity() : String(MaskingSource::dryVsWet));
        second.Select(first.GetIdentity());
        ProductHost::Idle();
        first.SetSampleRate(i % 4 == 3 ? 44100.0f : 48000.0f);
        // An EXPECT and not an ASSERT, which would leave the function with the thread still
        // running and end the program.
        EXPECT_TRUE(second.host.Restore(second.host.Save()));
        ProductHost::Idle();
        second.Reopen();
    }
    // Must come before join(), which would otherwise wait forever. No results are counted: the
    // test is about getting through the changes.
    isRunning = false;
    audio.join();
}

} // namespace

} // namespace OrvelReverb
