// Parameters between the host and the elements.
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Audio/FloatingPointMode.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/HostParameters/HostParameters.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"

#include <algorithm>
#include <iterator>
#include <mutex>

// The former callback is destroyed without the lock.
void Plugin::SetHostValueCallback(HostValueCallback callback) {
    const std::lock_guard lock(*GetProcessingLock());
    // The swap leaves the former callback in the parameter, which outlives the lock guard.
    hostValueCallback.swap(callback);
}

unsigned Plugin::GetParameterValue(Side side, HostRecords::Value& value) {
    // Valid indices run from 0 to one below the count.
    if (value.index >= hostParameters->GetParameterCount())
        return HostStatusNotServed;
    std::optional<ProcessingActivity::AudioWork> work; // waiting commands run first
    if (side == Side::Audio)
        work.emplace(activity);
    value.value = hostParameters->GetParameter(side, value.index);
    return HostStatusOk;
}

unsigned Plugin::SetParameterValue(Side side, const HostRecords::Value& value) {
    if (value.index >= hostParameters->GetParameterCount())
        return HostStatusNotServed;
    // A callback that returns 1 has dealt with the value itself: the parameter stays as it is and
    // the host still gets success. After another result the value is set as usual.
    if (hostValueCallback && hostValueCallback(side, value.index) == 1)
        return HostStatusOk;
    // Begun only on the audio side, and kept until the method returns, so that it spans the
    // latency work, too.
    std::optional<ProcessingActivity::AudioWork> work;
    if (side == Side::Audio)
        work.emplace(activity);
    const FloatingPointMode mode;
    OnValueFromHost(side, hostParameters->SetParameter(side, value.index, value.value));
    return HostStatusOk;
}

unsigned Plugin::SetMeterValue(Side side, const HostRecords::Value& value) {
    if (value.index >= hostParameters->GetMeterCount())
        return HostStatusNotServed;
    std::optional<ProcessingActivity::AudioWork> work;
    if (side == Side::Audio)
        work.emplace(activity);
    const FloatingPointMode mode;
    // Three outcomes: nothing means that the meter isn't served, false that the value was taken
    // but is the same as before, true that it changed. The test below is for the first only.
    const auto hasChanged = hostParameters->SetMeter(side, value.index, value.value);
    if (!hasChanged)
        return HostStatusNotServed;
    OnValueFromHost(side, *hasChanged);
    return HostStatusOk;
}

void Plugin::OnValueFromHost(Side side, bool hasChanged) {
    // The UI side can post a refresh itself. The audio side only raises a flag and leaves the
    // window alone.
    if (hasChanged && side == Side::UI)
        RefreshEditor();
    else if (hasChanged)
        elementsChanged = true;
    // Asked even when the value hasn't changed, since a check may be due from elsewhere.
    if (!latency.TakeCheckRequest(side))
        return;
    // Brings over the audio side's values first, so that the latency isn't worked out from older
    // ones.
    if (side == Side::UI)
        transform->GetDSPSet().SyncParamsFromDSP();
    UpdateLatency(side, true);
}

void Plugin::NotifyParamGestureBegin(const DSP::Element* element, const String& paramID) {
    if (!editor->IsOpen())
        return;
    if (const auto index = FindParameterToNotify(element, paramID)) {
        // The index is remembered for the end of the gesture, which then needs no lookup that
        // could fail or give another parameter.
        gestures[{element, paramID}] = *index;
        NotifyHost(HostRecords::ParameterNotification::GestureBegins, element, paramID, *index);
    }
}

void Plugin::NotifyParamChanged(const DSP::Element* element, const String& paramID) {
    // A parameter that the host knows is reported to it. Others only matter to the state, and only
    // if they are saved in it. The lookup also finds nothing during initialisation and
    // reconfiguration, so the second branch has to rule these out again.
    if (const auto index = FindParameterToNotify(element, paramID))
        NotifyHost(HostRecords::ParameterNotification::ValueChanged, element, paramID, *index);
    else if (!initialising && !reconfiguring && IsSaved(element, paramID))
        state.OnHiddenParamChanged();
}

// Elements inside others aren't saved: they only follow them.
bool Plugin::IsSaved(const DSP::Element* element, const String& paramID) const {
    // Compared by address, so an element that isn't directly in the set is never found and counts
    // as not saved.
    for (const auto& [name, candidate] : transform->GetDSPSet().GetElements())
        if (candidate.get() == element)
            return candidate->GetParamInfo(paramID).persistence == DSP::ParamPersistence::State;
    return false;
}

// Tells the host even if the editor was closed during the gesture, or it would wait for the end.
void Plugin::NotifyParamGestureEnd(const DSP::Element* element, const String& paramID) {
    // Extracting removes the entry, so a second end, or one whose beginning wasn't reported, tells
    // the host nothing.
    if (const auto gesture = gestures.extract({element, paramID}))
        NotifyHost(HostRecords::ParameterNotification::GestureEnds, element, paramID, gesture.mapped());
}

std::optional<std::uint32_t> Plugin::FindParameterToNotify(const DSP::Element* element,
                                                           const String& paramID) const {
    // Changes that the plug-in makes while it sets itself up aren't edits, so no parameter is
    // found for them.
    return initialising || reconfiguring ? std::nullopt : hostParameters->FindParameter(element, paramID);
}

void Plugin::NotifyHost(std::uint32_t kind, const DSP::Element* element, const String& paramID,
                        std::uint32_t index) {
    // Read as it stands: bringing over the audio side's values now could undo this very change.
    const auto value = element->GetParamByName(Side::UI, paramID);
    // Whatever type the value has, the host gets it as a float.
    HostRecords::ParameterNotification notification{
        kind, index, std::visit([](auto typed) { return static_cast<float>(typed); }, value)};
    // The record lives on the stack and is gone once the call returns.
    CallHost(HostCall::ParameterNotification, 1, &notification);
}
