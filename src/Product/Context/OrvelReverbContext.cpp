#include "Product/Context/OrvelReverbContext.h"

#include "Analytics/AnalyticsManager.h"
#include "Controller/ParamMemoryStorage.h"
#include "Controller/SerializedParamsHolder.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Trackers/Actions.h"
#include "Product/Context/AudioConfigurationParams.h"
#include "Product/Context/ParamGroups.h"
#include "Product/Context/PresetLibrary.h"
#include "Product/Context/ProductEventTrackers.h"
#include "Product/Context/PublishedInfo.h"
#include "Product/Context/SizeMacros.h"
#include "Product/Context/UserOptions.h"
#include "Product/DSP/DSPSet.h"
#include "VyxBase/Util/UniqueName.h"

#include <fmt/format.h>

namespace OrvelReverb {

OrvelReverbContext::OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken)
    : OrvelReverbContext(std::move(uiToken), std::make_shared<Controller::KeyValueCodingMap>()) {}

OrvelReverbContext::OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken,
                                       std::shared_ptr<Controller::KeyValueCodingMap> valueMap)
    : ContextBase(std::move(uiToken), std::make_shared<VyxPluginCore::Store>(valueMap)),
      values(std::move(valueMap)),
      trackName(Controller::MakeParamMemoryStorage(String(""))) {}

OrvelReverbContext::~OrvelReverbContext() = default;

// Each step needs the values that those before it have entered.
void OrvelReverbContext::OnPostInit(DSP::DSPSetBase& elements, Util::ConfigFile& settings) {
    set = &dynamic_cast<DSPSet&>(elements);
    globalUI = MakeGlobalUIParams();
    audioConfiguration = std::make_unique<AudioConfigurationParams>(*set);
    values->Add("dsp", set);
    values->Add("meter", &set->GetElementObjects());
    values->Add(globalUI->GetName(), globalUI.get());
    values->Add("samplingRate", &audioConfiguration->GetSamplingRate());
    values->Add("channelConfig", &audioConfiguration->GetChannelConfig());
    if (!GetPlugin())
        return;

    SetupOptions();
    macros = std::make_unique<SizeMacros>(*values);
    values->Add("macro", &macros->GetValues());
    presets = std::make_unique<PresetLibrary>(*values, settings);
    features = MakeFeatureParams();
    values->Add(features->GetName(), features.get());
    publishedInfo = std::make_unique<PublishedInfo>(*values, trackName);
    SetPluginName("Halvern", PluginNameOrigin::DefaultName);
    assistant = MakeAssistantParams();
    values->Add(assistant->GetName(), assistant.get());

    GetPlugin()->GetHostSignal().Connect(&OrvelReverbContext::UpdatePluginName, this);
    UpdatePluginName();
}

void OrvelReverbContext::SetupOptions() {
    options = std::make_unique<UserOptions>(GetPlugin()->GetProductSettings(),
                                            GetPlugin()->GetAnalyticsManager().IsEnabled());
    values->Add("options", &options->GetValues());
    options->GetAnalytics().GetValueSignal().Connect(*this, [this](bool enabled) {
        if (enabled)
            GetStore().Post(Analytics::EnableAnalytics());
        else
            GetStore().Post(Analytics::DisableAnalytics());
    });
}

void OrvelReverbContext::OnAudioConfigurationChanged() {
    if (audioConfiguration)
        audioConfiguration->Update(*set);
    if (publishedInfo)
        publishedInfo->SetupMeterStreams();
}

Analytics::EventTrackers OrvelReverbContext::GetEventTrackers() const {
    auto trackers = MakeProductEventTrackers();
    trackers.merge(ContextBase::GetEventTrackers());
    return trackers;
}

void OrvelReverbContext::SetPluginName(const String& name, PluginNameOrigin origin) {
    auto& namedBy = *globalUI->GetEnumParam("Who set the Plugin Name");
    if (namedBy.GetValue() > static_cast<unsigned>(origin))
        return;
    globalUI->GetStringParam("PluginName")->Set(MakeUniqueName(name, {}));
    namedBy.Set(static_cast<unsigned>(origin));
}

void OrvelReverbContext::UpdatePluginName() {
    const auto* const plugin = GetPlugin();
    const auto track = plugin ? plugin->GetHostTrackName() : std::nullopt;
    if (!track)
        return;
    trackName.Set(*track);
    SetPluginName(String(fmt::format("{} - Halvern", track->GetView())), PluginNameOrigin::DAWTrackName);
}

void OrvelReverbContext::BackupAssistantElements() {
    for (const char* name : {"Reverb", "PreEqualizer", "PostEqualizer", "OutputElement"})
        assistantBackup[name] = DSP::CaptureElementSnapshot(*set->GetElement(name));
}

void OrvelReverbContext::RestoreAssistantElements() {
    for (const auto& [name, snapshot] : assistantBackup)
        DSP::ApplyElementSnapshot(*set->GetElement(name), snapshot);
}

} // namespace OrvelReverb
