// Instances in several processes.
#include "Controller/FloatParamMemory.h"
#include "Controller/ParamMemoryStorage.h"
#include "DSP/Meter/FakeProvider.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "IPC/Instance.h"
#include "IPC/Interface/IPCInterface.h"
#include "IPC/Interface/IPCSubscription.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "support/PeerProcess.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <future>
#include <thread>

namespace {

using namespace std::chrono_literals;
using namespace RemoteKVC;
using DSP::Meter::PowerSpectrumResult;
using SpectrumProvider = DSP::Meter::MeterResultProvider<PowerSpectrumResult>;
using testing::ElementsAre;
using testing::IsEmpty;

// Calls under the main thread's lock, which is free otherwise, as in a host. No call may take long.
class Processes : public testing::Test {
protected:
    // The path "Global UI.Plugin Name" leads from the items into the nested map globalUI and ends
    // at name, so both maps are filled before the interface is built on them.
    Processes() {
        Call([this] {
            globalUI.Add("Plugin Name", &name);
            instance.emplace();
            instance->items->Add("Global UI", &globalUI);
            instance->items->Add("gain", &gain);
            ipc.emplace(instance->items, instance->client, std::vector<String>{"Global UI.Plugin Name"},
                        [](IPCInterface&, const Util::VyxUUID&) { return true; });
            ipc->startObservingPublishers();
        });
    }

    // The members' own destruction comes after this body and without the lock, so both are ended
    // here. The interface goes first because it was built on the instance's items and client.
    ~Processes() override {
        Call([this] {
            ipc.reset();
            instance.reset();
        });
    }

    // Runs the function with the main lock held and passes on its result. The clock starts once
    // the lock has been taken, so waiting for another holder doesn't count towards the 500 ms.
    template <typename Function>
    static std::invoke_result_t<Function> Call(const Function& function) {
        const std::lock_guard lock(Platform::MainLock::Get());
        const auto start = std::chrono::steady_clock::now();
        // Declared after the lock and so destroyed before it: the time is checked after the
        // function has returned, while the lock is still held.
        const Util::ScopeGuard measure(
            [start] { EXPECT_LT(std::chrono::steady_clock::now() - start, 500ms); });
        return function();
    }

    // Takes in waiting messages first, so that arrivals and departures are known, then lets names
    // that were missing be asked for again. Without these steps the list could be out of date.
    std::vector<std::string> GetPartnerNames() {
        return Call([this] {
            instance->client->Receive();
            ipc->GetSubscriber().CompleteTexts();
            std::vector<std::string> names;
            for (const auto& partner : ipc->getConnectedPublishers())
                names.push_back(partner.name.GetBytes());
            return names;
        });
    }

    // Tries up to 1000 times with pauses of 10 ms, so it gives up after ten seconds at the
    // earliest. It holds no lock itself; conditions that need it go through Call.
    template <typename Condition>
    static bool BecomesTrue(const Condition& condition) {
        for (int i = 0; i < 1000; ++i) {
            if (condition())
                return true;
            std::this_thread::sleep_for(10ms);
        }
        return false;
    }

    static Util::VyxUUID GetUUID(PeerProcess& peer) {
        return Util::VyxUUID::FromText(String(peer.Ask("uuid").substr(5)));
    }

    Controller::Param<String> name{Controller::MakeParamMemoryStorage<String>("Tester")};
    Controller::FloatParamMemory gain{"dB", 0, {-10, 10}};
    Controller::KeyValueCodingMap globalUI;
    std::optional<Instance> instance;
    std::optional<IPCInterface> ipc;
};

TEST_F(Processes, ExchangeParametersBothWays) {
    PeerProcess peer("Sibling");
    peer.Ask("publish float level 5");
    EXPECT_THAT(GetPartnerNames(), ElementsAre("Sibling"));
    EXPECT_EQ(peer.Ask("partners"), "partners 1 [Tester]");

    const auto uuid = GetUUID(peer);
    const auto level = Call([&] {
        return IPCSubscription::subscribe(ipc->GetSubscriber(), uuid,
                                          {IPCSubscription::Kind::Float, "level"});
    });
    ASSERT_TRUE(level);
    auto* const mirror = level->Get<Controller::FloatParam>();
    Call([&] { mirror->Set(1000); });
    EXPECT_EQ(Call([&] { return mirror->GetValue(); }), 100);

    const auto own = Call([&] { return ipc->GetPublisher().GetUUID().ToString().GetBytes(); });
    EXPECT_EQ(peer.Ask("subscribe " + own + " float gain"), "subscribed gain");
    Call([&] { gain.Set(3); });
    EXPECT_EQ(peer.Hear(), "gain = 3");
    // One command brings two lines. The first has the form of a change report, like the one for 3
    // above, and the second is read separately with Hear.
    EXPECT_EQ(peer.Ask("set gain 4"), "gain = 4");
    EXPECT_EQ(peer.Hear(), "now 4");
    EXPECT_EQ(Call([&] { return gain.GetValue(); }), 4);
}

TEST_F(Processes, FindEachOtherAgainAfterOneWasKilledOrStopped) {
    std::optional<PeerProcess> peer("Sibling");
    peer->Ask("publish spectrum spectrum");
    const auto uuid = GetUUID(*peer);
    auto subscription = Call([&] {
        return IPCSubscription::subscribe(ipc->GetSubscriber(), uuid,
                                          {IPCSubscription::Kind::PowerSpectrum, "spectrum"});
    });
    ASSERT_TRUE(subscription);
    std::vector<std::int32_t> heard;
    const Tracker tracker;
    auto sentry = Call([&] {
        auto* const provider = subscription->Get<SpectrumProvider>();
        provider->GetResultsSignal().Connect(tracker, [&](const std::vector<PowerSpectrumResult*>& batch) {
            heard.push_back(batch.back()->nSampleIdx);
        });
        return std::make_unique<DSP::Meter::MeterSubscriberSentry>(provider);
    });
    peer->Ask("emit spectrum 1 0.5");

    EXPECT_THAT(GetPartnerNames(), ElementsAre("Sibling"));
    // A stopped process can't answer but hasn't left either, so it stays in the list. Asking for
    // names and setting gain must still return within the limit of Call.
    peer->Signal(SIGSTOP);
    EXPECT_THAT(GetPartnerNames(), ElementsAre("Sibling"));
    Call([&] { gain.Set(1); });
    peer->Signal(SIGCONT);
    EXPECT_TRUE(BecomesTrue([&] {
        return Call([&] { return ipc->GetSubscriber().get<String>(uuid, "Global UI.Plugin Name"); });
    }));
    peer->Ask("emit spectrum 2 0.5");

    peer->Signal(SIGKILL);
    EXPECT_TRUE(BecomesTrue([&] { return GetPartnerNames().empty(); }));
    peer.emplace("Sibling");
    EXPECT_THAT(GetPartnerNames(), ElementsAre("Sibling"));
    EXPECT_THAT(Call([&] { return heard; }), ElementsAre(1, 2));
    // The sentry was built on the provider that came from the subscription, so it has to go first.
    Call([&] {
        sentry.reset();
        subscription.reset();
    });
}

// Streams of results mustn't take the place of changes that stay.
TEST_F(Processes, LearnOfEveryChangeAfterALongStop) {
    FakeProvider<PowerSpectrumResult> spectrum;
    Call([&] { instance->items->Add("spectrum", &spectrum); });
    PeerProcess peer;
    const auto own = Call([&] { return ipc->GetPublisher().GetUUID().ToString().GetBytes(); });
    peer.Ask("subscribe " + own + " float gain");
    peer.Ask("subscribe " + own + " spectrum spectrum");
    peer.Signal(SIGSTOP);
    for (int i = 0; i < 200; ++i)
        Call([&] { spectrum.Emit({PowerSpectrumResult()}); });
    // The values alternate between 1 and 2, beginning with 1 on a gain of 0, so each call is a
    // real change. The last is 2, for i = 999, which differs from the final 9.
    for (int i = 0; i < 1000; ++i) // together larger than a spectrum
        Call([&] { gain.Set(static_cast<float>(i % 2 + 1)); });
    Call([&] { gain.Set(9); });
    peer.Signal(SIGCONT);
    // Reads the backlog in order: spectra first, then any 1s and 2s. The first line that is
    // neither must be the final gain. Fewer than 100 of the 200 spectra may arrive, so more than
    // half have to be dropped.
    int spectra = 0;
    std::string heard = peer.Hear();
    for (; heard.starts_with("spectrum at"); heard = peer.Hear())
        ++spectra;
    while (heard == "gain = 1" || heard == "gain = 2")
        heard = peer.Hear();
    EXPECT_EQ(heard, "gain = 9");
    EXPECT_LT(spectra, 100);
}

// Whoever waits for the other finds its acknowledgement behind all that has piled up. Each level of handlers
// inside handlers takes some of the stack.
TEST_F(Processes, HandleWhatHasPiledUpInItsOrder) {
    // Has to stay within 256, because the number travels as one byte: 199 is sent as c7.
    constexpr std::size_t count = 200;
    PeerProcess peer;
    std::vector<unsigned> heard;
    int depth = 0, greatestDepth = 0;
    std::optional<DestructorObserver> owner(std::in_place);
    // Ends the owner under the lock before the variables that the handler captures are destroyed,
    // even when an assertion leaves the test early.
    const Util::ScopeGuard leaving([&] { Call([&] { owner.reset(); }); });
    Call([&] {
        instance->client->RegisterMessageHandler("news", &*owner, [&](IPC::BytesView bytes, IPC::ClientID) {
            heard.push_back(bytes[0]);
            greatestDepth = std::max(greatestDepth, ++depth);
            // Send waits for the peer's acknowledgement, and more news may be handled meanwhile,
            // which enters this handler again from within itself. One level for each waiting
            // message would reach 200.
            instance->client->Send("more", IPC::BytesView());
            --depth;
        });
    });
    {
        // Taken directly and not through Call, so no time limit applies. The peer must get its
        // messages sent although nobody can handle them here yet.
        const std::lock_guard held(Platform::MainLock::Get()); // as a debugger holds up a host
        for (std::size_t i = 0; i < count; ++i)
            ASSERT_EQ(peer.Ask(fmt::format("send news {:02x}", i)), "sent");
    }
    EXPECT_TRUE(BecomesTrue([&] { return Call([&] { return heard.size(); }) == count; }));
    EXPECT_TRUE(std::ranges::is_sorted(heard));
    EXPECT_LE(greatestDepth, 10);
}

TEST_F(Processes, TakeNoHarmFromMalformedMessages) {
    PeerProcess peer("Sibling");
    const char* const names[] = {MessageName::subscribe, MessageName::unsubscribe, MessageName::get,
                                 MessageName::set,       MessageName::hello,       MessageName::goodbye,
                                 MessageName::event,     MessageName::uuidChanged, MessageName::uuid,
                                 MessageName::got,       MessageName::setResult};
    // Eleven names with seven bodies give 77 messages, from empty ones to a map that claims far
    // more entries than it has bytes. None may end the connection or make the peer seem to have
    // left.
    for (const char* message : names)
        for (const char* body : {"", "c1", "80", "df", "81a4", "dfffffffff", "81a47575696405"})
            EXPECT_EQ(peer.Ask(std::string("send ") + message + " " + body), "sent");
    EXPECT_THAT(GetPartnerNames(), ElementsAre("Sibling"));
}

TEST_F(Processes, FindAndAnswerAllWhoStartAndAskAtOnce) {
    constexpr int count = 6;
    std::vector<std::future<std::unique_ptr<PeerProcess>>> starting(count);
    for (auto& peer : starting)
        peer = std::async(std::launch::async, [] { return std::make_unique<PeerProcess>("Sibling"); });
    std::vector<std::unique_ptr<PeerProcess>> peers;
    for (auto& peer : starting)
        peers.push_back(peer.get());
    // Each must find six partners: the five other peers and the fixture's own instance.
    for (const auto& peer : peers)
        EXPECT_TRUE(BecomesTrue([&] { return peer->Ask("report") == "reported 6"; }));
    // Say doesn't wait for a reply, as Ask would, so the peers can ask one another at the same
    // time.
    for (const auto& peer : peers)
        peer->Say("ask 50");
    for (const auto& peer : peers)
        EXPECT_EQ(peer->Hear(), "asked 6, missed 0");
}

TEST_F(Processes, MeetLaterWhenOneKeepsTheOthersFromJoining) {
    const std::string file = std::string(std::getenv("XDG_RUNTIME_DIR")) + "/quellmark-data-mux-1/lock";
    // A flock belongs to the open file, so a peer that inherited the descriptor would keep the
    // lock after close; O_CLOEXEC prevents that. Without O_CREAT, the file has to exist already.
    const int joining = open(file.c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(joining, LOCK_EX), 0);
    PeerProcess peer("Sibling");
    EXPECT_THAT(GetPartnerNames(), IsEmpty());
    close(joining);
    EXPECT_TRUE(BecomesTrue([&] { return peer.Ask("report") == "reported 1"; }));
    EXPECT_TRUE(BecomesTrue([&] { return GetPartnerNames().size() == 1; }));
}

TEST_F(Processes, RestWhenTheyCanLetNobodyIn) {
    PeerProcess full("Full");
    for (int i = 0; i < 2; ++i)
        full.Ask("partners"); // whatever is new to it makes a sanitizer open files
    const std::string files = "/proc/" + std::to_string(full.GetID()) + "/fd/";
    rlimit usual{};
    ASSERT_EQ(prlimit(full.GetID(), RLIMIT_NOFILE, nullptr, &usual), 0);
    // A new descriptor gets the lowest free number, and the limit is one above the highest
    // permitted. With 0 to 11 in use the loop stops at 12, and the next descriptor, which would be
    // 12, is refused.
    rlimit noMore{0, usual.rlim_max};
    while (std::filesystem::is_symlink(files + std::to_string(noMore.rlim_cur)))
        ++noMore.rlim_cur;
    ASSERT_EQ(prlimit(full.GetID(), RLIMIT_NOFILE, &noMore, nullptr), 0);
    // As it ends, a sanitizer reads its memory through a pipe.
    const Util::ScopeGuard ending([&] { prlimit(full.GetID(), RLIMIT_NOFILE, &usual, nullptr); });
    PeerProcess latecomer("Latecomer");
    // This clock counts the processor time of the whole process, so resting costs next to nothing,
    // while retrying without a pause would use much of the 500 ms.
    clockid_t clock{};
    ASSERT_EQ(clock_getcpuclockid(full.GetID(), &clock), 0);
    const auto getTime = [clock] {
        timespec time{};
        clock_gettime(clock, &time);
        return time.tv_sec * 1s + time.tv_nsec * 1ns;
    };
    const auto before = getTime();
    std::this_thread::sleep_for(500ms);
    EXPECT_LT(getTime() - before, 100ms);
    EXPECT_THAT(GetPartnerNames(), testing::UnorderedElementsAre("Full", "Latecomer"));
}

TEST_F(Processes, GoOnWithoutTheLibrary) {
    const std::string folders = std::getenv("XDG_DATA_DIRS");
    // The peer takes over the environment as it starts, so the change is needed just until then.
    // This process has made its own instance before.
    setenv("XDG_DATA_DIRS", "/nowhere", 1);
    PeerProcess peer;
    setenv("XDG_DATA_DIRS", folders.c_str(), 1);
    EXPECT_EQ(peer.Ask("partners"), "partners 0");
    EXPECT_EQ(peer.Ask("send test"), "no channel");
}

} // namespace
