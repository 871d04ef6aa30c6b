/*
 * Ties four actions around the assistant and the blend control to usage events, in a table keyed
 * by event name. Three of the events consist of a name alone. The one for accepting the assistant
 * is built when the action arrives, from the values in the state passed along with it, so it
 * reports the settings of that moment.
 */
#include "Product/Context/ProductEventTrackers.h"

#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/KeyValueCoding.h"
#include "Product/Context/Actions.h"
#include "Product/Context/DSPKeyPaths.h"

namespace OrvelReverb {

namespace {

using Analytics::EventWithName;
using Analytics::OnAction;
using Analytics::PropertyValue;
using Analytics::Track;

// GetNumber and GetChoice are empty if there is no such parameter.
PropertyValue GetNumber(Controller::KeyValueCoding& values, std::string_view path, float factor = 1) {
    const auto* const param = values.GetFloatParam(path);
    // The product is calculated as float and then widened: a space of 0.25 with factor 100 is
    // reported as 25.
    return param ? PropertyValue(double{param->GetValue() * factor}) : PropertyValue();
}

PropertyValue GetChoice(Controller::KeyValueCoding& values, std::string_view path) {
    const auto* const param = values.GetEnumParam(path);
    // Reports the choice's name rather than its number, so index 2 of "assistant.size" is sent as
    // "Medium".
    return param ? PropertyValue(param->GetValueName(param->GetValue()).GetBytes()) : PropertyValue();
}

Analytics::v2::Event MakeAcceptReverbAssistantEvent(AcceptReverbAssistant, VyxPluginCore::State state,
                                                    Analytics::PersistentState) {
    auto& values = *state.values;
    // Only the space is scaled, from its range of 0 to 1 to a percentage; the mix keeps the
    // parameter's own unit. A missing parameter leaves its property empty and doesn't hold back
    // the event.
    return {"Reverb Assistant Accepted",
            {{"Dry/Wet", GetNumber(values, GetDSPKeyPath("OutputElement", "DryWetMix"))},
             {"Size", GetChoice(values, "assistant.size")},
             {"Space", GetNumber(values, "assistant.space", 100)},
             {"Tone", GetChoice(values, "assistant.tone")}}};
}

} // namespace

Analytics::EventTrackers MakeProductEventTrackers() {
    const char* const opened = "Reverb Assistant Opened";
    const char* const cancelled = "Reverb Assistant Cancelled";
    const char* const touched = "Reverb Blend Control Touched";
    return {
        {opened, OnAction<OpenReverbAssistant>(Track(EventWithName(opened)))},
        {"Reverb Assistant Accepted", OnAction<AcceptReverbAssistant>(Track(MakeAcceptReverbAssistantEvent))},
        {cancelled, OnAction<CancelReverbAssistant>(Track(EventWithName(cancelled)))},
        {touched, OnAction<NotifyBlendControlTouched>(Analytics::TrackFirst(EventWithName(touched)))},
    };
}

} // namespace OrvelReverb
