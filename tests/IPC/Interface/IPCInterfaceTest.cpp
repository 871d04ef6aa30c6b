/*
 * Lets several instances in one process find each other over IPC and checks whom they list, when
 * they report changes and what their subscriptions carry. Each NamedInstance publishes its items
 * through an IPCInterface of its own; the fixture's instance looks at the others and counts its
 * change signals. Creating, renaming or destroying an instance takes effect before the call
 * returns, so the tests check right after it without waiting. Some tests add a bare Instance,
 * whose client only listens to the requests that pass.
 */
#include "IPC/Interface/IPCInterface.h"

#include "Controller/FloatParamMemory.h"
#include "Controller/ParamMemoryStorage.h"
#include "DSP/Meter/FakeProvider.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SingleValueResult.h"
#include "IPC/Instance.h"
#include "IPC/Interface/IPCSubscription.h"
#include "IPC/RemoteKVC/Publisher.h"

namespace {

using namespace RemoteKVC;
using DSP::Meter::PowerSpectrumResult;
using SpectrumProvider = DSP::Meter::MeterResultProvider<PowerSpectrumResult>;
using StringParam = Controller::Param<String>;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<PowerSpectrumResult> At(std::initializer_list<std::int32_t> positions) {
    std::vector<PowerSpectrumResult> batch(positions.size());
    std::ranges::transform(positions, batch.begin(), [](std::int32_t position) {
        PowerSpectrumResult result;
        result.nSampleIdx = position;
        return result;
    });
    return batch;
}

// The name goes under the given path, and a null text publishes none. ipc is filled once the items
// are in place; as the last member it is also destroyed first, while the params and the provider
// that items points to still exist.
struct NamedInstance : Instance {
    explicit NamedInstance(const char* text, const char* path = "name")
        : name(Controller::MakeParamMemoryStorage<String>(text)) {
        if (text)
            items->Add(path, &name);
        items->Add("spectrum", &spectrum);
        items->Add("gain", &gain);
        ipc.emplace(items, client, std::vector<String>{"name", "title"},
                    [](IPCInterface& interface, const Util::VyxUUID& peer) {
                        // Peers with a text under "stranger" are turned away.
                        return !interface.GetSubscriber().GetText(peer, "stranger");
                    });
    }

    const Util::VyxUUID& GetUUID() { return ipc->GetPublisher().GetUUID(); }

    StringParam name;
    FakeProvider<PowerSpectrumResult> spectrum;
    Controller::FloatParamMemory gain{"", 0, {0, 1}};
    std::optional<IPCInterface> ipc;
};

class IPCInterfaceTest : public ChannelTest {
protected:
    IPCInterfaceTest() {
        own.ipc->GetPublishersChangedSignal().Connect(tracker, [this] { ++changes; });
    }

    NamedInstance own{"own"};
    const Tracker tracker;
    int changes = 0;
};

TEST_F(IPCInterfaceTest, ListsPartnersByUUIDUnderTheirFirstName) {
    NamedInstance titled("titled", "title");
    NamedInstance nameless(nullptr);
    NamedInstance stranger("stranger");
    stranger.items->Add("stranger", &stranger.name);
    NamedInstance named("named");
    // With both paths filled, "name" wins, as it comes first in the list given to IPCInterface;
    // the other instance is found by its "title" alone.
    named.items->Add("title", &titled.name);
    std::vector<IPCInterface::ConnectedPublisher> expected = {{titled.GetUUID(), "titled"},
                                                              {named.GetUUID(), "named"}};
    // The list comes ordered by UUID, which need not be the order of creation.
    std::ranges::sort(expected, {}, &IPCInterface::ConnectedPublisher::uuid);
    EXPECT_EQ(own.ipc->getConnectedPublishers(), expected);
    EXPECT_TRUE(own.ipc->isConnectedPublisher(named.GetUUID()));
    for (auto* const other : {&nameless, &stranger, &own})
        EXPECT_FALSE(own.ipc->isConnectedPublisher(other->GetUUID()));
}

TEST_F(IPCInterfaceTest, ReportsChangesWhileObserved) {
    std::optional<NamedInstance> other("one");
    EXPECT_EQ(changes, 0);
    own.ipc->startObservingPublishers();
    EXPECT_EQ(changes, 1);
    changes = 0;
    // Observation is counted: this second start reports nothing, but it now takes two stops to end
    // it, so the rename to "three" after the first stop is still reported.
    own.ipc->startObservingPublishers();
    EXPECT_EQ(changes, 0);
    other->name.Set("two");
    EXPECT_EQ(changes, 1);
    own.ipc->stopObservingPublishers();
    other->name.Set("three");
    EXPECT_EQ(changes, 2);
    other.reset();
    EXPECT_GT(changes, 2);
    own.ipc->stopObservingPublishers();
    own.ipc->stopObservingPublishers();
    const int before = changes;
    other.emplace("four");
    other->name.Set("five");
    EXPECT_EQ(changes, before);
}

TEST_F(IPCInterfaceTest, ReportsWhatComesDuringAReport) {
    std::optional<NamedInstance> latecomer;
    std::size_t count = 0;
    // Declared after what its lambda uses, so it is destroyed before the latecomer and the count.
    const Tracker untilEnd;
    own.ipc->GetPublishersChangedSignal().Connect(untilEnd, [&] {
        count = own.ipc->getConnectedPublishers().size();
        // The arrival falls into the running report, which has just counted 0, so only a further
        // report can bring the count to 1.
        if (!latecomer)
            latecomer.emplace("late");
    });
    own.ipc->startObservingPublishers();
    EXPECT_EQ(count, 1u);
}

// Requests inside another of their kind get no answer.
TEST_F(IPCInterfaceTest, TakesItsTimeForThoseWhoComeDuringARequest) {
    NamedInstance other("other");
    own.ipc->startObservingPublishers();
    std::size_t reported = 0;
    own.ipc->GetPublishersChangedSignal().Connect(tracker, [&] {
        reported = 0;
        // Each name is asked for anew with a get, which finds no answer while another get is under
        // way. The sum reaches 2 only if the newcomer is reported after the outer get has ended.
        for (const auto& [uuid, name] : own.ipc->getConnectedPublishers())
            reported += own.ipc->GetSubscriber().get<String>(uuid, "name") == name;
    });
    std::optional<NamedInstance> newcomer;
    bool hasCome = false;
    DestructorObserver observer;
    const Instance bystander;
    bystander.client->RegisterMessageHandler(MessageName::get, &observer, [&](IPC::BytesView, IPC::ClientID) {
        // The gets sent by the report come through here as well; only the first one may bring the
        // newcomer.
        if (!std::exchange(hasCome, true))
            newcomer.emplace("newcomer");
    });
    EXPECT_TRUE(own.ipc->GetSubscriber().get<String>(other.GetUUID(), "name"));
    EXPECT_EQ(reported, 2u);
}

// Asking all others for each newcomer would take requests that grow with the square of their number.
TEST_F(IPCInterfaceTest, AsksOnlyThoseWhoCome) {
    own.ipc->startObservingPublishers();
    std::vector<IPCInterface::ConnectedPublisher> observed;
    own.ipc->GetPublishersChangedSignal().Connect(tracker,
                                                  [&] { observed = own.ipc->getConnectedPublishers(); });
    int requests = 0;
    DestructorObserver observer;
    const Instance bystander;
    for (const char* request : {MessageName::get, MessageName::subscribe})
        bystander.client->RegisterMessageHandler(request, &observer,
                                                 [&](IPC::BytesView, IPC::ClientID) { ++requests; });
    const auto count = [&](const std::function<void()>& change) {
        requests = 0;
        change();
        return requests;
    };
    std::vector<std::unique_ptr<NamedInstance>> others;
    const auto addOne = [&] { others.push_back(std::make_unique<NamedInstance>("other")); };
    addOne(); // before it, nobody had asked for one's own name either
    const int requestsForOne = count(addOne);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(count(addOne), requestsForOne);
    // The new name has to arrive with the change itself, without a request.
    EXPECT_EQ(count([&] { others.back()->name.Set("renamed"); }), 0);
    // One from before the counting, one for the baseline and five from the loop.
    EXPECT_EQ(observed.size(), 7u);
    EXPECT_EQ(observed, own.ipc->getConnectedPublishers());
}

TEST_F(IPCInterfaceTest, KeepsItsUUIDWhenItPublishesAfresh) {
    const auto uuid = own.GetUUID();
    NamedInstance other("other");
    const auto subscription =
        IPCSubscription::subscribe(other.ipc->GetSubscriber(), uuid, {IPCSubscription::Kind::Float, "gain"});
    ASSERT_TRUE(subscription);
    own.ipc->recreatePublisher();
    EXPECT_EQ(own.GetUUID(), uuid);
    // The subscription dates from before the new publisher. The gain starts at 0, so a 1 on the
    // other side must have come after the change of publisher.
    own.gain.Set(1);
    EXPECT_EQ(subscription->Get<Controller::FloatParam>()->GetValue(), 1);
}

TEST_F(IPCInterfaceTest, CarriesSpectraToWhoeverSubscribes) {
    NamedInstance other("other");
    using enum IPCSubscription::Kind;
    const auto subscribe = [&](IPCSubscription::Kind kind, const char* path) {
        return IPCSubscription::subscribe(own.ipc->GetSubscriber(), other.GetUUID(), {kind, path});
    };
    // The kind must fit the item: a spectrum is no single value, a gain is no spectrum, and 9 is
    // no kind at all.
    EXPECT_FALSE(subscribe(SingleValue, "spectrum"));
    EXPECT_FALSE(subscribe(PowerSpectrum, "gain"));
    EXPECT_FALSE(subscribe(static_cast<IPCSubscription::Kind>(9), "gain"));
    auto subscription = subscribe(PowerSpectrum, "spectrum");
    ASSERT_TRUE(subscription);
    EXPECT_FALSE(subscription->Get<Controller::FloatParam>());
    auto* const provider = subscription->Get<SpectrumProvider>();
    ASSERT_TRUE(provider);
    EXPECT_EQ(provider->GetName(), "Fake");
    EXPECT_EQ(provider->GetSampleRate(), 48000);
    EXPECT_EQ(provider->GetDecimationFactor(), 4u);

    std::vector<std::int32_t> heard;
    provider->GetResultsSignal().Connect(tracker, [&](const std::vector<PowerSpectrumResult*>& batch) {
        for (const auto* const result : batch)
            heard.push_back(result->nSampleIdx);
    });
    other.spectrum.Emit(At({1}));
    EXPECT_THAT(heard, IsEmpty()); // nobody has asked for them
    // The sentry subscribes to the provider on this side, and that has to reach the source in the
    // other instance; results come through only then.
    auto sentry = std::make_unique<DSP::Meter::MeterSubscriberSentry>(provider);
    other.spectrum.Emit(At({2, 3}));
    EXPECT_THAT(heard, ElementsAre(2, 3));
    EXPECT_EQ(other.spectrum.subscriberCount, 1);
    // Ends the subscription under a living sentry. The source loses its subscriber at once, and
    // provider must not be used any more.
    subscription.reset();
    EXPECT_EQ(other.spectrum.subscriberCount, 0);
    sentry.reset(); // after its provider
}

} // namespace
