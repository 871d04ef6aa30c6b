// The product's share of the state that a host keeps in its project.
#include "Controller/EnumParam.h"
#include "Controller/SerializedParamsHolder.h"
#include "IPC/Interface/IPCInterface.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "PluginCore/Plugin.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Context/PresetLibrary.h"
#include "Product/Context/PresetRecord.h"
#include "Product/Context/ReverbAssistant.h"

namespace OrvelReverb {

namespace {

constexpr const char* presetKey = "Current Preset";
constexpr const char* identityKey = "PluginUUID";
constexpr const char* sourceKey = "SourcePluginUUID";
constexpr const char* hasSourceKey = "AreWeSubscribingToAnyone";

void ApplyGroup(Controller::SerializedParamsHolder* group, const Util::TypedDictionary& state) {
    if (const auto* const saved = group ? state.GetDictionary(group->GetName().GetView()) : nullptr)
        group->SetValues(*saved);
}

} // namespace

// Hosts ask for the size of the state all the time: nothing here may take long.
Util::TypedDictionary OrvelReverbContext::GetState() {
    Util::TypedDictionary state;
    for (auto* const group : {globalUI.get(), assistantParams.get()})
        if (group)
            state[group->GetName()] = group->GetValues();
    if (const auto preset = presets ? presets->GetCurrentPreset() : std::nullopt)
        state[presetKey] = EncodePresetRecord(*preset);
    if (ipcInterface)
        state[identityKey] = ipcInterface->GetPublisher().GetUUID().ToString();
    const String source = maskingSource ? maskingSource->GetSavedSelection() : "";
    state[sourceKey] = source;
    state[hasSourceKey] = !source.IsEmpty();
    return state;
}

Util::TypedDictionary OrvelReverbContext::GetAltState() {
    Util::TypedDictionary state;
    for (const auto* const group : {globalUI.get(), assistantParams.get()})
        if (group)
            state[group->GetName()] = group->GetDefaults();
    return state;
}

// The assistant and the learners would overwrite the restored sound.
void OrvelReverbContext::OnStateWillChange() {
    if (assistant)
        assistant->SetFollowing(false);
    stoppedLearners = StopLearners();
}

void OrvelReverbContext::OnStateChanged(bool isRestored) {
    const auto stopped = std::exchange(stoppedLearners, {});
    auto* const step = values->GetEnumParam("assistant.state");
    if (!isRestored) {
        for (const auto& [learner, state] : stopped)
            learner->Set(state); // goes on where it was
    } else if (step && AssistantState(step->GetValue()) == AssistantState::Learning) {
        // No equaliser learns any more, so the assistant's learning step has nothing to show.
        step->Set(static_cast<unsigned>(AssistantState::Params));
    }
    if (assistant)
        assistant->SetFollowing(true);
}

void OrvelReverbContext::ApplyState(const Util::TypedDictionary& state) {
    ApplyGroup(globalUI.get(), state);
    if (presets) {
        const auto* const record = state.GetBytes(presetKey);
        presets->RestoreCurrentPreset(record ? DecodePresetRecord(*record) : std::nullopt);
    }
    ApplyGroup(assistantParams.get(), state);
    // The backup belongs to the former project, unless a new sample rate has only restored the same one.
    if (GetPlugin() && !GetPlugin()->IsChangingAudioConfiguration())
        assistantBackup.clear();
}

void OrvelReverbContext::SetState(const Util::TypedDictionary& state) {
    if (!ipcInterface) {
        ApplyState(state);
        return;
    }
    auto& name = *globalUI->GetStringParam("PluginName");
    auto& namedBy = *globalUI->GetEnumParam("Who set the Plugin Name");
    const String ownName = name.GetValue();
    const unsigned ownNamedBy = namedBy.GetValue();
    ApplyState(state);
    if (const auto identity = state.GetString(identityKey)) {
        // Another instance has this identity if one is a copy of the other, or if the host has loaded the
        // same preset into both. Then each keeps its own name, unless the user has named only the copied one.
        constexpr auto user = static_cast<unsigned>(PluginNameOrigin::UserSetName);
        if (!ipcInterface->GetPublisher().ChangeUUID(Util::VyxUUID::FromText(*identity)) &&
            (ownNamedBy == user || namedBy.GetValue() != user)) {
            name.Set(ownName);
            namedBy.Set(ownNamedBy);
        }
        isRepublishingPending = true;
    }
    const auto source = state.GetString(sourceKey);
    if (state.GetBool(hasSourceKey).value_or(false) && source && !source->IsEmpty())
        maskingSource->GetSelection().Set(*source);
}

void OrvelReverbContext::SetAltState(const Util::TypedDictionary& state) {
    ApplyState(state);
    UpdatePluginName();
}

} // namespace OrvelReverb
