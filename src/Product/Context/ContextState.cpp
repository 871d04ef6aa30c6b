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

// What the assistant and the learners do would replace the sound that is restored.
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
        // Nobody learns any more, so that its learning step has nothing to show.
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
    // What it could bring back belongs to another project. A new sample rate only restores the same one.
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
        // Another instance has it if this one is a copy, or if the host has loaded its preset into both. Then
        // each keeps its own name, but for one that the user gave to the copied instance alone.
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
