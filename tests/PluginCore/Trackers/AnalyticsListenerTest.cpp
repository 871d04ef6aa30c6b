/*
 * Checks how actions posted to a context's store become analytics events, and how the user's
 * consent turns that on and off. Each Instance joins a tracked context, an analytics manager and a
 * backend that only records, so a test posts an action and then reads the recorded events.
 * Instances made with the same domain use settings of the same names, which is how one learns of
 * an answer given in another and how an answer outlasts the instance that took it. Nothing is
 * recorded without consent, so the tests that expect events post EnableAnalytics first.
 */
#include "PluginCore/Trackers/AnalyticsListener.h"

#include "Analytics/AnalyticsManager.h"
#include "PluginCore/FakeHost.h"
#include "PluginCore/PluginDefinition.h"
#include "PluginCore/Trackers/Actions.h"
#include "PluginCore/Trackers/ProcessStartTime.h"
#include "PluginCore/Trackers/TrackedContext.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gmock/gmock.h>

#include <chrono>
#include <ctime>

namespace VyxPluginCore {
namespace {

using Analytics::PropertyMap;
using Analytics::PropertyValue;
using Analytics::v2::Event;
using testing::ElementsAre;
using testing::IsEmpty;

struct RecordingBackend final : Analytics::AnalyticsBackend {
    void Track(Event event) override { events.push_back(std::move(event)); }

    void SetUserProperties(std::string_view name, const PropertyValue& value) override {
        userProperties[std::string(name)] = value;
    }

    // After this the list is empty just as if nothing had been tracked, so an empty list alone
    // doesn't tell which of the two happened.
    void DeleteStoredMessages() override { events.clear(); }

    std::vector<Event> events;
    PropertyMap userProperties;
};

// A context whose actions are followed, with settings of its own.
class Instance {
public:
    // The domain "test.events" gives the settings "test.events.product", "test.events" and
    // "test.events.decision". Two instances with one domain therefore meet in the same settings,
    // while tests with different domains stay apart.
    explicit Instance(const std::string& domain, Plugin* owner = nullptr)
        : product(Util::ConfigFile::Create(domain + ".product")),
          shared(Util::ConfigFile::Create(domain)),
          decision(Util::ConfigFile::Create(domain + ".decision")) {
        context.SetPlugin(owner);
        AnalyticsListener::Install(context, manager, {*product, *shared, *decision});
    }

    template <typename Action>
    void Post(Action action) {
        context.GetStore().Post(action);
    }

    std::vector<std::string> GetEventNames() const {
        std::vector<std::string> names;
        for (const Event& event : backend->events)
            names.push_back(event.name);
        return names;
    }

    // The order of the members matters: the context comes last, so it is destroyed first, while
    // the settings and the manager that its listener was given still exist.
    const std::unique_ptr<Util::ConfigFile> product, shared, decision;
    const std::shared_ptr<RecordingBackend> backend = std::make_shared<RecordingBackend>();
    // The lambda keeps the address of this Instance, which must therefore stay where it is. The
    // const unique_ptr members already rule out copying and moving.
    const std::shared_ptr<Analytics::AnalyticsManager> manager =
        std::make_shared<Analytics::AnalyticsManager>([this] { return backend; });
    TrackedContext context{nullptr,
                           std::make_shared<Store>(std::make_shared<Controller::KeyValueCodingMap>())};
};

TEST(AnalyticsListener, TurnsActionsIntoEvents) {
    Instance instance("test.events");
    instance.Post(Analytics::EnableAnalytics());
    // Only the names are used below, to tell what each event has in common from what its action
    // adds.
    const auto ownProperties = instance.context.GetSuperProperties();

    // The order of the rows matters. The UI is closed before it was ever opened, so its time is
    // expected to be an empty value; the close after the loop follows an opening and must have a
    // number.
    const struct {
        std::any action;
        const char* event;
        PropertyMap properties;
    } cases[] = {
        {NotifyStarted(), "Product Started", {}},
        {NotifyStopped(), "Product Ended", {}},
        {NotifyUIClosed(), "UI Closed", {{"Seconds since UI Opened", {}}}},
        {NotifyUIOpened(), "UI Opened", {}},
        {UpdateAudioConfiguration{44100, 2},
         "Audio Configuration Changed",
         {{"Sampling Rate", 44100.0}, {"Channel Count", 2.0}}},
        {SelectPreset{"Hall"}, "Preset Selected", {{"Preset Name", "Hall"}}},
        {SavePreset{"Hall"}, "Preset Saved", {{"Preset Name", "Hall"}}},
        {SelectModulePreset{"EQ", "Flat"},
         "Module Preset Selected",
         {{"Module Name", "EQ"}, {"Preset Name", "Flat"}}},
        {SaveModulePreset{"EQ", "Flat"},
         "Module Preset Saved",
         {{"Module Name", "EQ"}, {"Preset Name", "Flat"}}},
    };

    for (const auto& [action, name, properties] : cases) {
        // Leaves only the events of this action, so that index 0 below is the right one.
        instance.backend->events.clear();
        instance.context.GetStore().Post(action);
        ASSERT_THAT(instance.GetEventNames(), ElementsAre(name));
        PropertyMap found = instance.backend->events[0].properties;
        // Erasing does two jobs: a result of 1 proves that the common property was there, and what
        // remains is just what the action itself added.
        for (const auto& [common, getValue] : ownProperties)
            EXPECT_EQ(found.erase(common), 1u) << common;
        EXPECT_EQ(found, properties) << name;
    }
    EXPECT_EQ(instance.backend->userProperties, (PropertyMap{{"Quellmark User", true}}));

    instance.Post(NotifyUIClosed());
    // If the property were missing, the brackets would add an empty value and std::get would
    // throw, so the test would still fail.
    const auto seconds = instance.backend->events.back().properties["Seconds since UI Opened"];
    EXPECT_GE(std::get<double>(seconds), 0);
}

TEST(AnalyticsListener, DescribesTheInstanceInEveryEvent) {
    TestSupport::FakeHost host;
    Instance instance("test.description", &host.GetPlugin());
    instance.Post(Analytics::EnableAnalytics());
    instance.Post(NotifyStopped());
    PropertyMap properties = instance.backend->events.at(0).properties;
    // The size has to be checked before the lookups, because the brackets add a missing name and
    // would change the count.
    EXPECT_EQ(properties.size(), 12u);
    EXPECT_EQ(properties["Product Target"], PropertyValue("Standalone"));
    EXPECT_EQ(properties["Product Version"], PropertyValue("1.2.3.4"));
    EXPECT_GE(std::get<double>(properties["Number of Cores"]), 1);
    EXPECT_EQ(std::get<std::string>(properties["Instance ID"]).size(), 36u);
    // The process ID alone can be used again by a later process; with the start time added, as in
    // "4242-1700000000000000", the two sessions stay distinct.
    EXPECT_EQ(properties["Host Session ID"],
              PropertyValue(std::to_string(getpid()) + "-" + std::to_string(GetProcessStartTime())));

    const std::int64_t now = std::time(nullptr);
    // The start time is in microseconds, so the division gives seconds since the epoch, as
    // std::time does. One second of slack covers rounding, and the lower bound expects the test to
    // have started within the last hour.
    EXPECT_LE(GetProcessStartTime() / 1'000'000, now + 1);
    EXPECT_GT(GetProcessStartTime() / 1'000'000, now - 3600);
}

TEST(AnalyticsListener, CarriesOutTheUsersConsentForAllInstances) {
    Instance first("test.consent"), second("test.consent");
    EXPECT_FALSE(first.manager->IsEnabled());
    first.Post(Analytics::EnableAnalytics());
    EXPECT_TRUE(first.manager->IsEnabled());
    // Consent given in one instance doesn't switch on another that is already running; only
    // instances made later pick it up.
    EXPECT_FALSE(second.manager->IsEnabled());
    const Instance third("test.consent"); // the answer is remembered
    EXPECT_TRUE(third.manager->IsEnabled());
    // Whole days are stored: 1700000000 seconds / 86400 gives 19675. The tolerance of 1 covers a
    // midnight between storing and checking.
    EXPECT_NEAR(first.shared->GetInt("LastChangedOptInDaysSinceEpoch", 0),
                static_cast<double>(std::time(nullptr) / 86400), 1);

    // A withdrawal, unlike the consent above, also reaches the instances that are already running.
    second.Post(Analytics::DisableAnalytics());
    EXPECT_FALSE(first.manager->IsEnabled());
    EXPECT_FALSE(third.manager->IsEnabled());
    // The default is true, so false can only come from a stored answer.
    EXPECT_FALSE(first.shared->GetBool("EnableAnalytics", true));

    first.Post(Analytics::EnableAnalytics());
    // No action tells the manager of this change. It must come to light with the next action,
    // whose own event may not stay behind either.
    first.shared->SetBool("EnableAnalytics", false); // as another process does
    first.Post(NotifyStopped());
    EXPECT_FALSE(first.manager->IsEnabled());
    EXPECT_THAT(first.GetEventNames(), IsEmpty());

    second.Post(Analytics::NotifyOptInDialogSeen());
    EXPECT_TRUE(second.decision->GetBool("AnalyticsDecisionMade", false));
}

TEST(AnalyticsListener, TellsOfTheFirstStartOnce) {
    // The key in the product's settings that remembers that the event was sent.
    constexpr const char* memory = "Analytics::TrackFirstEver Sent Test Started for the First Time";
    TestSupport::FakeHost host;
    for (const bool isFirst : {true, false}) {
        // Each pass has a new backend with an empty list, so the second pass can know of the first
        // only through the settings.
        Instance instance("test.first", &host.GetPlugin());
        if (isFirst)
            instance.product->Remove(memory);
        instance.Post(Analytics::EnableAnalytics());
        instance.Post(Analytics::NotifyOptInDialogSeen());
        // The repeated notice must not add a second event, even within one instance.
        instance.Post(Analytics::NotifyOptInDialogSeen());
        if (isFirst)
            EXPECT_THAT(instance.GetEventNames(), ElementsAre("Test Started for the First Time"));
        else
            EXPECT_THAT(instance.GetEventNames(), IsEmpty());
        EXPECT_EQ(instance.product->GetString(memory, ""), "Sent");
    }
}

} // namespace
} // namespace VyxPluginCore
