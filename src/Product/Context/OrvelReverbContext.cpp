/*
 * Assembles the product's context around one map of values, through which its parts find each
 * other's parameters by key path. OnPostInit fills the map step by step and, if there is a plugin,
 * creates the presets, the published information and the link to other instances. Audio
 * configuration changes come in pairs of calls: the first hides the keys and releases the meter
 * streams, the second sets them up again. Republishing is merely requested there and carried out
 * by OnIdle.
 */
#include "Product/Context/OrvelReverbContext.h"

#include "Analytics/AnalyticsManager.h"
#include "Controller/ParamMemoryStorage.h"
#include "Controller/SerializedParamsHolder.h"
#include "IPC/Interface/IPCInterface.h"
#include "IPC/RemoteKVC/PublisherDirectory.h"
#include "IPC/RemoteKVC/Subscriber.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Trackers/Actions.h"
#include "Product/Context/AudioConfigurationParams.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/ParamGroups.h"
#include "Product/Context/PresetLibrary.h"
#include "Product/Context/ProductEventTrackers.h"
#include "Product/Context/PublishedInfo.h"
#include "Product/Context/ReverbAssistant.h"
#include "Product/Context/SizeMacros.h"
#include "Product/Context/UserOptions.h"
#include "Product/DSP/DSPSet.h"

namespace OrvelReverb {

namespace {

// Whether another instance publishes its spectrum in a way known here.
bool IsPartner(RemoteKVC::IPCInterface& ipcInterface, const Util::VyxUUID& uuid) {
    auto& others = ipcInterface.GetSubscriber();
    if (others.GetText(uuid, "Global UI.Plugin Type") == String("Corvane IPC 2"))
        return true;
    // Takes the text before the first dot: "1.4" gives "1" and passes, "10.2" gives "10" and
    // doesn't. Without a dot the whole text is compared.
    const auto version = others.GetText(uuid, "maskingmeter.version");
    return version && version->GetView().substr(0, version->GetView().find('.')) == "1";
}

} // namespace

// Creates the map here so that the constructor below can give the same one to the store and to
// this class.
OrvelReverbContext::OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken,
                                       EditorFunctions functions)
    : OrvelReverbContext(std::move(uiToken), std::make_shared<Controller::KeyValueCodingMap>(),
                         std::move(functions)) {}

// The base class is initialised before the members, so the store has its copy of the pointer by
// the time the map is moved into values.
OrvelReverbContext::OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken,
                                       std::shared_ptr<Controller::KeyValueCodingMap> valueMap,
                                       EditorFunctions functions)
    : TrackedContext(std::move(uiToken), std::make_shared<VyxPluginCore::Store>(valueMap)),
      values(std::move(valueMap)),
      trackName(Controller::MakeParamMemoryStorage(String(""))),
      editorFunctions(std::move(functions)) {}

OrvelReverbContext::~OrvelReverbContext() = default;

// Each step needs the values that those before it have entered.
void OrvelReverbContext::OnPostInit(DSP::DSPSetBase& elements, Util::ConfigFile& settings) {
    // Throws std::bad_cast if the elements aren't this product's set.
    set = &dynamic_cast<DSPSet&>(elements);
    globalUI = MakeGlobalUIParams();
    audioConfiguration = std::make_unique<AudioConfigurationParams>(*set);
    values->Add("dsp", set);
    values->Add("meter", &set->GetElementObjects());
    values->Add(globalUI->GetName(), globalUI.get());
    values->Add("samplingRate", &audioConfiguration->GetSamplingRate());
    values->Add("channelConfig", &audioConfiguration->GetChannelConfig());
    // Without a plugin, the context has just the values entered so far. The members created below
    // stay null, which is why other methods test for them.
    if (!GetPlugin())
        return;

    SetupOptions();
    macros = std::make_unique<SizeMacros>(*values);
    values->Add("macro", &macros->GetValues());
    presets = std::make_unique<PresetLibrary>(*values, *set, settings);
    // Leaves an entry that already has this key as it is.
    values->try_emplace("kvctool", &debugEditorOpener);
    features = MakeFeatureParams();
    values->Add(features->GetName(), features.get());
    // Must exist before the IPC interface does: OnAudioConfigurationChanged takes the interface as
    // the sign that both are there.
    publishedInfo = std::make_unique<PublishedInfo>(*values, trackName);
    createMainIPCInterface();
    assistantParams = MakeAssistantParams();
    values->Add(assistantParams->GetName(), assistantParams.get());

    GetPlugin()->GetHostSignal().Connect(&OrvelReverbContext::UpdatePluginName, this);
    // Picks up the track name that the host already has; the signal covers later changes.
    // UpdatePluginName does nothing without the IPC interface, so this comes after its creation.
    UpdatePluginName();
}

// Links the analytics option and the manager in both directions.
void OrvelReverbContext::SetupOptions() {
    auto& manager = GetPlugin()->GetAnalyticsManager();
    options = std::make_unique<UserOptions>(GetPlugin()->GetProductSettings(), manager.IsEnabled());
    values->Add("options", &options->GetValues());
    // The user may have refused in another instance, which holds for all.
    manager.GetEnabledChangedSignal().Connect(
        *this, [this, &manager] { options->GetAnalytics().Set(manager.IsEnabled()); });
    options->GetAnalytics().GetValueSignal().Connect(*this, [this, &manager](bool enabled) {
        // Stops the echo: when the manager's own change has set the option, both are equal and no
        // action is posted.
        if (enabled == manager.IsEnabled())
            return;
        if (enabled)
            GetStore().Post(Analytics::EnableAnalytics());
        else
            GetStore().Post(Analytics::DisableAnalytics());
    });
}

void OrvelReverbContext::createMainIPCInterface() {
    const auto known = RemoteKVC::PublisherDirectory::Get(); // or a process's first instance would ask twice
    SetPluginName("Halvern", PluginNameOrigin::DefaultName); // set first, or others would follow each change
    ipcInterface = std::make_shared<RemoteKVC::IPCInterface>(
        values, set->GetMessageClient(), std::vector<String>{"Global UI.Plugin Name", "maskingmeter.name"},
        IsPartner);
    values->Add("remote", &ipcInterface->GetSubscriber());
    // Comes after the interface, which its constructor uses at once, and after "dsp" has been
    // entered, where the switch for the dry spectrum is looked up.
    maskingSource = std::make_unique<MaskingSource>(
        ipcInterface, *set, *values->GetBoolParam(GetDSPKeyPath("OutputElement", "ProcessDryPowerSpectrum")));
}

void OrvelReverbContext::OnIdle() {
    // Clears the request as it reads it, so several requests between two idle calls lead to one
    // new publisher. Requests are made only where the interface exists, so it needs no test here.
    if (std::exchange(isRepublishingPending, false))
        ipcInterface->recreatePublisher();
}

// The host may also configure an instance that it hasn't started yet.
void OrvelReverbContext::OnAudioConfigurationWillChange() {
    HideKeys();
    if (publishedInfo)
        publishedInfo->ReleaseMeterStreams(); // others may ask for them meanwhile
}

void OrvelReverbContext::OnAudioConfigurationChanged() {
    if (audioConfiguration)
        audioConfiguration->Update(*set);
    // An instance that isn't fully set up has no streams, keys or masking source to renew.
    if (!ipcInterface)
        return;
    publishedInfo->SetupMeterStreams();
    // Adds back what OnAudioConfigurationWillChange removed, provided that an editor is open.
    ShowKeys();
    maskingSource->OnAudioConfigurationChanged();
    isRepublishingPending = true;
}

Analytics::EventTrackers OrvelReverbContext::GetEventTrackers() const {
    auto trackers = MakeProductEventTrackers();
    trackers.merge(TrackedContext::GetEventTrackers());
    return trackers;
}

} // namespace OrvelReverb
