// Parameters between the host and the elements.
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Audio/FloatingPointMode.h"
#include "PluginCore/HostParameters/HostParameters.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"

#include <algorithm>
#include <iterator>

unsigned Plugin::SetParameterValue(Side side, const HostRecords::Value& value) {
    if (value.index >= hostParameters->GetParameterCount())
        return HostStatusNotServed;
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
    const auto hasChanged = hostParameters->SetMeter(side, value.index, value.value);
    if (!hasChanged)
        return HostStatusNotServed;
    OnValueFromHost(side, *hasChanged);
    return HostStatusOk;
}

void Plugin::OnValueFromHost(Side side, bool hasChanged) {
    if (hasChanged && side == Side::UI)
        RefreshEditor();
    else if (hasChanged)
        elementsChanged = true;
    if (!latency.TakeCheckRequest(side))
        return;
    if (side == Side::UI)
        transform->GetDSPSet().SyncParamsFromDSP();
    UpdateLatency(side, true);
}

void Plugin::NotifyParamGestureBegin(const DSP::Element* element, const String& paramID) {
    if (mainWindow)
        NotifyHost(0, element, paramID);
}

void Plugin::NotifyParamChanged(const DSP::Element* element, const String& paramID) {
    NotifyHost(1, element, paramID);
}

void Plugin::NotifyParamGestureEnd(const DSP::Element* element, const String& paramID) {
    if (mainWindow)
        NotifyHost(2, element, paramID);
}

void Plugin::NotifyHost(std::uint32_t kind, const DSP::Element* element, const String& paramID) const {
    if (initialising || reconfiguring)
        return;
    const auto index = hostParameters->FindParameter(element, paramID);
    if (!index)
        return;
    // Read as it stands: bringing over the audio side's values now could undo this very change.
    const auto value = element->GetParamByName(Side::UI, paramID);
    HostRecords::ParameterNotification notification{
        kind, *index, std::visit([](auto typed) { return static_cast<float>(typed); }, value)};
    CallHost(HostCall::ParameterNotification, 1, &notification);
}

unsigned Plugin::FindParameterAtPoint(HostRecords::ParameterAtPoint& point) const {
    point.found = 0;
    if (!mainWindow)
        return HostStatusOk;
    const auto controls = mainWindow->GetControlsAt(point.x, point.y);
    if (controls.size() != 1)
        return HostStatusOk;
    if (const auto index = hostParameters->FindParameter(controls[0].element, controls[0].paramID)) {
        point.found = 1;
        point.index = *index;
    }
    return HostStatusOk;
}

bool Plugin::SendParameterMouseEventToHost(std::uint32_t kind, std::uint32_t modifiers,
                                           const std::vector<EditorWindow::Control>& controls) const {
    // By kind of mouse message: the host's code and flag. The last one is sent with a modifier only.
    struct Event {
        bool isSent;
        std::uint32_t code;
        std::uint32_t flag;
    };

    constexpr std::uint32_t control = 1;
    constexpr std::uint32_t command = 4;
    constexpr std::uint32_t wheel = 6;
    const Event events[] = {{true, 0, 0},
                            {true, 2, 0},
                            {false, 1, 0},
                            {true, 0, 1},
                            {true, 2, 1},
                            {false, 1, 0},
                            {(modifiers & (control | command)) != 0, 1, (modifiers & control) == 0}};
    static_assert(std::size(events) == wheel + 1);
    if (kind > wheel || !events[kind].isSent)
        return false;

    HostRecords::ParameterMouseEvent record{
        events[kind].code,
        events[kind].flag,
        {modifiers & 0x10, modifiers & 0x08, modifiers & 0x40, modifiers & 0x20},
        {},
        0,
        0};
    for (const auto& [element, paramID] : controls)
        if (const auto index = hostParameters->FindParameter(element, paramID);
            index && record.count < std::size(record.indices))
            record.indices[record.count++] = *index;
    return record.count != 0 && CallHost(HostCall::ParameterMouseEvent, 1, &record) == 0 &&
           record.handled != 0;
}
