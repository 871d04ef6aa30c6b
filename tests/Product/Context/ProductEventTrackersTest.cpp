/*
 * Sends actions through the product's event trackers, as the running plug-in would, and checks
 * which analytics events come out. The handlers get the live state and settings of a hosted
 * instance, so parameters set through the host show up in the properties of an event. The order of
 * the actions matters, since one kind of event is sent for the first action only.
 */
#include "Product/Context/ProductEventTrackers.h"

#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "PluginCore/Trackers/Actions.h"
#include "Product/Context/Actions.h"
#include "Product/Context/ProductHost.h"

#include <gmock/gmock.h>

namespace OrvelReverb {

namespace {

using Analytics::PropertyMap;
using testing::ElementsAre;
using testing::IsEmpty;

// Keeps the events in the order of their arrival and drops user properties, which this test
// doesn't look at.
class RecordingDispatcher final : public Analytics::AnalyticsDispatcher {
public:
    void Track(Analytics::v2::Event event) override { events.push_back(std::move(event)); }

    void SetUserProperties(std::string_view, const Analytics::PropertyValue&) override {}

    std::vector<Analytics::v2::Event> events;
};

TEST(ProductEventTrackersTest, CountWhatTheUserDoesWithTheProduct) {
    ProductHost host;
    auto& context = host.GetContext();
    RecordingDispatcher dispatcher;
    std::vector<Analytics::ActionHandler> handlers;
    // Each handler is made once and serves all the actions below. Making them anew for each action
    // would lose whatever a handler remembers itself.
    for (const auto& [name, makeHandler] : context.GetEventTrackers())
        handlers.push_back(makeHandler());
    // The names of the events that follow from the action.
    const auto post = [&](const std::any& action) {
        // Cleared before the action and not after it, so that the properties of the last event can
        // still be examined.
        dispatcher.events.clear();
        for (const auto& handle : handlers)
            handle(dispatcher, action, context.GetStore().GetState(),
                   Analytics::PersistentState(host.GetPlugin().GetProductSettings()));
        std::vector<std::string> names;
        for (const auto& event : dispatcher.events)
            names.push_back(event.name);
        return names;
    };

    EXPECT_THAT(post(OpenReverbAssistant()), ElementsAre("Reverb Assistant Opened"));
    EXPECT_THAT(post(OpenReverbAssistant()), ElementsAre("Reverb Assistant Opened"));
    EXPECT_THAT(post(CancelReverbAssistant()), ElementsAre("Reverb Assistant Cancelled"));
    EXPECT_THAT(post(NotifyBlendControlTouched()), ElementsAre("Reverb Blend Control Touched"));
    // A second touch adds nothing, whereas opening the assistant twice above was counted twice.
    EXPECT_THAT(post(NotifyBlendControlTouched()), IsEmpty());
    EXPECT_THAT(post(VyxPluginCore::NotifyStopped()), ElementsAre("Product Ended"));

    // Only two of the four properties are set here. Size and Space must appear with the values the
    // instance already has, and choice 3 of the tone as its text, "Airy".
    host.GetValues().GetFloatParam("dsp.OutputElement.DryWetMix")->Set(25);
    host.GetValues().GetEnumParam("assistant.tone")->Set(3);
    EXPECT_THAT(post(AcceptReverbAssistant()), ElementsAre("Reverb Assistant Accepted"));
    EXPECT_EQ(dispatcher.events.front().properties,
              (PropertyMap{{"Dry/Wet", 25.0}, {"Size", "Medium"}, {"Space", 50.0}, {"Tone", "Airy"}}));
}

} // namespace

} // namespace OrvelReverb
