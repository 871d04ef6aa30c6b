/*
 * Supplies the usage tracking of a plug-in instance with two tables: trackers, which turn posted
 * actions into events, and super properties, which describe the machine, the host and the product.
 * A tracker runs when its action arrives, while a super property is either fixed when the table is
 * built or measured anew for each event. What depends on the plug-in is added only if GetPlugin
 * returns one.
 */
#include "PluginCore/Trackers/TrackedContext.h"

#include "PluginCore/HostApplication.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginDefinition.h"
#include "PluginCore/Trackers/Actions.h"
#include "PluginCore/Trackers/ProcessStartTime.h"
#include "VyxBase/Util/SystemInfo.h"
#include "VyxBase/Util/VyxUUID.h"

#include <fmt/format.h>
#include <unistd.h>

#include <chrono>
#include <iterator>

namespace VyxPluginCore {

namespace {

using Analytics::AnalyticsDispatcher;
using Analytics::EventWithName;
using Analytics::OnAction;
using Analytics::PropertyValue;
using Analytics::Track;
using Analytics::v2::Event;

void TrackProductStarted(AnalyticsDispatcher& dispatcher) {
    dispatcher.Track({"Product Started"});
    dispatcher.SetUserProperties("Quellmark User", true);
}

// Reports how long the editor was open.
class EditorTimer {
public:
    // Gets the untyped action because it follows two types, where OnAction passes on only one.
    // Opened at 10:00:00 and closed at 10:01:30, the editor gives 90 seconds; a close without an
    // earlier opening sends the event with an empty value.
    void operator()(AnalyticsDispatcher& dispatcher, const std::any& action, State,
                    Analytics::PersistentState) {
        if (action.type() == typeid(NotifyUIOpened)) {
            opened = std::chrono::system_clock::now();
        } else if (action.type() == typeid(NotifyUIClosed)) {
            PropertyValue seconds;
            if (opened)
                seconds = std::chrono::duration<double>(std::chrono::system_clock::now() - *opened).count();
            dispatcher.Track({"UI Closed", {{"Seconds since UI Opened", seconds}}});
        }
    }

private:
    std::optional<std::chrono::system_clock::time_point> opened;
};

// The module's name is added only when the action type has a member called module, which is
// decided at compile time. The event's name is kept as a pointer, so it must be a literal or
// outlive the tracker.
template <typename Action>
Analytics::TrackerFactory TrackPreset(const char* event) {
    return OnAction<Action>(Track([event](const Action& action, const auto&...) {
        Event result{event, {{"Preset Name", action.name}}};
        if constexpr (requires { action.module; })
            result.properties["Module Name"] = action.module;
        return result;
    }));
}

Event MakeAudioConfigurationEvent(const UpdateAudioConfiguration& action) {
    return {"Audio Configuration Changed",
            {{"Sampling Rate", double{action.sampleRate}}, {"Channel Count", double(action.channelCount)}}};
}

// The value is worked out once, when the table is built, and repeated in each event.
auto Constant(PropertyValue value) {
    return [value](State) { return value; };
}

// Null without a screen.
PropertyValue ToProperty(std::uint32_t pixels) {
    return pixels == 0 ? PropertyValue() : PropertyValue(double(pixels));
}

// The host format is the index, so the order of the names must not change: 0 gives Standalone, 11
// gives VST3, and 12 or more gives Unknown.
std::string GetFormatName(std::uint32_t hostFormat) {
    constexpr const char* names[] = {"Standalone", "DirectX", "VST",    "RTAS",       "AS",  "TDM",
                                     "AAX Native", "AAX AS",  "AAX TI", "Audio Unit", "MAS", "VST3"};
    return hostFormat < std::size(names) ? names[hostFormat] : "Unknown";
}

Analytics::SuperProperties GetPluginProperties(const Plugin& owner) {
    const auto& definition = owner.GetDefinition();
    const auto host = GetHostApplicationName().value_or(Util::GetHostProcessName());
    return {
        {"Product Target", Constant(GetFormatName(owner.GetHostFormat()))},
        {"Plug-in Host Application",
         Constant(fmt::format("{} {}", host.GetView(), Util::GetHostApplicationVersion().GetView()))},
        {"Product Name", Constant(definition.productFullName.GetBytes())},
        {"Product Version",
         Constant(fmt::format("{}.{}", definition.versionText.GetView(), definition.buildNumber))},
    };
}

} // namespace

Analytics::EventTrackers TrackedContext::GetEventTrackers() const {
    Analytics::EventTrackers trackers{
        {"Product Started", OnAction<NotifyStarted>([](AnalyticsDispatcher& dispatcher, const auto&...) {
             TrackProductStarted(dispatcher);
         })},
        {"Product Ended", OnAction<NotifyStopped>(Track(EventWithName("Product Ended")))},
        {"UI Opened", OnAction<NotifyUIOpened>(Track(EventWithName("UI Opened")))},
        {"UI Closed", [] { return EditorTimer(); }},
        {"Audio Configuration Changed",
         OnAction<UpdateAudioConfiguration>(Track([](const UpdateAudioConfiguration& action, const auto&...) {
             return MakeAudioConfigurationEvent(action);
         }))},
        {"Preset Selected", TrackPreset<SelectPreset>("Preset Selected")},
        {"Preset Saved", TrackPreset<SavePreset>("Preset Saved")},
        {"Module Preset Selected", TrackPreset<SelectModulePreset>("Module Preset Selected")},
        {"Module Preset Saved", TrackPreset<SaveModulePreset>("Module Preset Saved")},
    };
    if (const auto* owner = GetPlugin()) {
        // This one text is the tracker's name, the event's name and part of the key that
        // TrackFirstEver stores, so a change of wording or of the product's name makes the event
        // be sent once more.
        const auto name =
            fmt::format("{} Started for the First Time", owner->GetDefinition().productName.GetView());
        trackers.emplace(name, OnAction<Analytics::NotifyOptInDialogSeen>(Analytics::TrackFirstEver(name)));
    }
    return trackers;
}

Analytics::SuperProperties TrackedContext::GetSuperProperties() const {
    // Time counts from the building of the table, by a clock that changes of the system time don't
    // affect.
    const auto started = std::chrono::steady_clock::now();
    // Instances in one process share the host session ID, whose start time tells apart processes
    // that were given the same number one after another. The instance ID is drawn anew at each
    // call.
    Analytics::SuperProperties properties{
        {"Operating System", Constant(Util::GetOSVersionString().GetBytes())},
        {"Number of Cores", Constant(double(Util::GetProcessorCount()))},
        {"Physical Memory (MB)", Constant(double(Util::GetPhysicalMemory()))},
        {"Screen Width", [](State) { return ToProperty(Util::GetMainScreenFrame().width); }},
        {"Screen Height", [](State) { return ToProperty(Util::GetMainScreenFrame().height); }},
        {"Seconds since Product Started",
         [started](State) {
             return PropertyValue(
                 std::chrono::duration<double>(std::chrono::steady_clock::now() - started).count());
         }},
        {"Host Session ID", Constant(fmt::format("{}-{}", getpid(), GetProcessStartTime()))},
        {"Instance ID", Constant(Util::VyxUUID::MakeRandom().ToString().GetBytes())},
    };
    // The merge leaves alone a name that is already in the table, so the plug-in can't replace a
    // property from above.
    if (const auto* owner = GetPlugin())
        properties.merge(GetPluginProperties(*owner));
    return properties;
}

} // namespace VyxPluginCore
