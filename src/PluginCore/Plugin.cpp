/*
 * Builds one plug-in instance, runs its idle pass and takes it apart again. The constructor makes
 * settings, context, transform and host parameters in the order in which they need each other,
 * then starts the idle timer. Until the host's first start the idle pass does nothing. After that
 * it picks up what other code has left in atomic flags and requests, and passes it on to the
 * elements, editor, context and host. Work between the sides goes through an executor map that is
 * made on demand and put in place under the processing lock.
 */
#include "PluginCore/Plugin.h"

#include "Analytics/AnalyticsManager.h"
#include "Canvas/UI/UICodeGuard.h"
#include "DSP/Element/Element.h"
#include "DSP/Element/State/ElementSettings.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "OperationChain/ExecutorMap.h"
#include "Platform/Base/Timer.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Editor/PluginUICodeToken.h"
#include "PluginCore/HostParameters/HostParameters.h"
#include "PluginCore/PluginFactory.h"
#include "PluginCore/Trackers/Actions.h"
#include "PluginCore/Trackers/AnalyticsListener.h"
#include "PluginCore/Trackers/TrackedContext.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/Folder.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "VyxBase/Util/ScopedGlobalOverride.h"
#include "VyxBase/Util/SpecialFolders.h"

#include <cmath>
#include <mutex>

namespace {

constexpr float defaultSampleRate = 44100;

// Replaces an invalid rate, for which nothing could be sized.
float CheckSampleRate(float rate) { return std::isfinite(rate) && rate > 0 ? rate : defaultSampleRate; }

std::unique_ptr<Util::ConfigFile> OpenSettings(const String& domain) {
    return Util::ConfigFile::Create(domain.GetBytes());
}

std::unique_ptr<Util::ConfigFile> OpenAlternateSettings(const PluginDefinition& definition) {
    const String& suffix = definition.sharedSettingsSuffix;
    if (suffix.IsEmpty())
        return nullptr;
    // Only the suffix is put into lower case: prefix "com.example" and suffix "Shared" open
    // "com.example.shared".
    return OpenSettings(definition.bundleIdentifierPrefix + "." + suffix.ToLower());
}

std::unique_ptr<OperationChain::ExecutorMap> MakeExecutorMap() {
    using OperationChain::ChannelKind;
    constexpr std::size_t capacity = 1024;
    // The sides serve as channel numbers, and RunExecutors casts them the same way. Polled
    // channels are emptied by RunChannel.
    const std::vector<OperationChain::ChannelDescriptor> channels{
        {static_cast<int>(Plugin::Side::Audio), ChannelKind::Polled},
        {static_cast<int>(Plugin::Side::UI), ChannelKind::Polled}};
    return std::make_unique<OperationChain::ExecutorMap>(channels, capacity);
}

} // namespace

// Members are initialised in the order of their declaration in Plugin.h. ReadLatencyPolicy needs
// productSettings and the profiler section needs sampleRate, so those have to stay declared first.
Plugin::Plugin(const CreateInstanceRecord& record)
    : PluginCore(record.hook, record.hostInstance, String(record.bundlePath, sizeof(record.bundlePath)),
                 record.staticInfo),
      sharedSettings(OpenSettings(GetDefinition().bundleIdentifierPrefix)),
      productSettings(
          OpenSettings(GetDefinition().bundleIdentifierPrefix + "." + GetDefinition().productCode)),
      alternateSettings(OpenAlternateSettings(GetDefinition())),
      sampleRate(CheckSampleRate(record.sampleRate)),
      channelConfig(DSP::ChannelConfig{record.channelConfig}),
      fftPool("PluginFFTPool"),
      profilerSection("Plugin", {}, sampleRate),
      latency(ReadLatencyPolicy()),
      uiCodeToken(std::make_shared<PluginUICodeToken>(*this, GetThreadController().ui)),
      editor(std::make_unique<PluginEditor>(*this, uiCodeToken)) {
    Util::ScopedGlobalOverride::Marker().Restore();
    // Undoes the line above on every way out of the constructor, an exception included.
    const Util::ScopeGuard made([] { Util::ScopedGlobalOverride::Empty().Restore(); });
    if (record.reserveHostChanges)
        pendingHostChanges.Reserve();
    auto& factory = PluginFactory::Instance();
    Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(GetBundlePath()));

    context = factory.CreateContext(uiCodeToken);
    context->SetPlugin(this);
    context->SetHistoryDelegate(state);
    // The transform gets an instance that is still being built. IsLoadingDSP answers true until
    // initialising is cleared at the end.
    transform = factory.CreateTransform(*this);
    // Keeps a reference to the transform, so it is made after it and destroyed before it.
    hostParameters = std::make_unique<HostParameters>(*transform);
    transform->OnConstructed();
    if (GetHostApplicationName().IsEmpty())
        QueryHostApplicationInfo();
    InstallAnalytics();

    // Connected only now, so a setup that ran during the steps above doesn't reach the context.
    transform->GetSetupStartedSignal().Connect(*this, [this] { context->OnAudioConfigurationWillChange(); });
    transform->GetSetupFinishedSignal().Connect(*this, [this] { context->OnAudioConfigurationChanged(); });
    UpdateLatency(Side::UI, false);
    UpdateLatency(Side::Audio, false);
    // An interval of 0 means no timer. Passes that come before the host's first start return at
    // once.
    if (const std::chrono::milliseconds interval(GetDefinition().idleInterval); interval.count() != 0)
        idleTimer = std::make_unique<Platform::Timer>([this] { OnIdle(); }, interval,
                                                      std::make_shared<UI::UICodeGuard>(uiCodeToken),
                                                      Platform::Timer::WhenBusy::Skip);
    LoadElementSettings();
    initialising = false;
    PostAction(VyxPluginCore::NotifyStarted());
}

// Destroys each part before those that it uses.
Plugin::~Plugin() {
    // Lets elements that ask IsChangingAudioConfiguration during the teardown hear that it is
    // under way.
    reconfiguring = true;
    gestures.clear();
    // The token is shared and may outlive the instance to which it refers, so the tie is cut
    // first.
    uiCodeToken->Detach();
    idleTimer.reset();
    // Needs the transform's elements, so it has to come before the transform goes.
    SaveElementSettings();
    executorMap.reset();
    // The pointer is const and can't be reset here; the editor object itself goes with the
    // members.
    editor->Discard();
    araExtension.reset();
    context.reset();
    hostParameters.reset();
    transform.reset();
    analyticsManager.reset();
}

void Plugin::InstallAnalytics() {
    analyticsManager =
        Analytics::CreateAnalyticsManager(*sharedSettings, GetDefinition().isAnalyticsAvailable,
                                          FilePath::Combine(GetDataFolder(), "analytics.db"));
    // Other contexts get no listener, though the manager exists for them too. Without alternate
    // settings the product's own take their place.
    if (auto* tracked = dynamic_cast<VyxPluginCore::TrackedContext*>(context.get()))
        VyxPluginCore::AnalyticsListener::Install(
            *tracked, analyticsManager,
            {*productSettings, *sharedSettings, alternateSettings ? *alternateSettings : *productSettings});
}

FilePath Plugin::GetDataFolder() const {
    const auto folder =
        FilePath::Append(Util::GetUserApplicationSupportFolder(),
                         GetDefinition().manufacturerName + "/" + GetDefinition().productCode);
    // Whoever writes there finds out if it can't be made.
    if (!Util::Folder::Exists(folder))
        (void)Util::Folder::Create(folder);
    return folder;
}

void Plugin::PostAction(const std::any& action) const {
    // Does nothing for a context without trackers, nor while there is no context.
    if (const auto* tracked = dynamic_cast<const VyxPluginCore::TrackedContext*>(context.get()))
        tracked->GetStore().Post(action);
}

LatencyReport::Policy Plugin::ReadLatencyPolicy() const {
    LatencyReport::Policy policy{productSettings->GetBool("DelayCompensationEnable", true)};
    // A missing or negative entry freezes nothing, whereas 0 is a real value and freezes the
    // latency at 0.
    if (const int frozen = productSettings->GetInt("FrozenSystemDelay", -1); frozen >= 0)
        policy.frozen = static_cast<std::uint32_t>(frozen);
    return policy;
}

void Plugin::LoadElementSettings() const {
    // Walks a copy of the map, so the loop stays valid if loading a setting changes the set's own.
    for (const auto& [name, element] : DSP::ElementMap(transform->GetDSPSet().GetElements()))
        DSP::LoadElementSettings(name, *element, *productSettings);
}

void Plugin::SaveElementSettings() const {
    for (const auto& [name, element] : transform->GetDSPSet().GetElements())
        DSP::SaveElementSettings(name, *element, *productSettings);
}

void Plugin::OnHostStarted() {
    transform->OnHostStarted();
    if (!started)
        context->OnPostInit(transform->GetDSPSet(), *productSettings);
    hostTransport = {};
    // A failed call may have written part of the record, so it is cleared once more.
    if (CallHost(HostCall::QueryTransport, 0, &hostTransport) != 0)
        hostTransport = {};
    started = true;
}

// Leaves started set: idle passes go on after a stop, and a later start doesn't repeat OnPostInit.
void Plugin::OnHostStopped() {
    transform->OnHostStopped();
    PostAction(VyxPluginCore::NotifyStopped());
    hostStoppedSignal();
}

void Plugin::OnIdle() {
    if (!started)
        return;
    // The flag is cleared before the work, so a change that arrives meanwhile is kept for the next
    // pass.
    if (configurationToReport.exchange(false))
        PostAction(VyxPluginCore::UpdateAudioConfiguration{sampleRate, DSP::GetChannelCount(channelConfig)});
    if (executorMap)
        RunExecutors();
    editor->RebuildIfPending();
    auto& set = transform->GetDSPSet();
    if (elementsChanged.exchange(false)) {
        // Comes before the refresh, or the editor would draw the old values.
        set.SyncParamsFromDSP();
        RefreshEditor();
    }
    set.OnIdle();
    transform->OnIdle();
    context->OnIdle();
    if (latency.TakeCheckRequest(Side::UI)) {
        set.SyncParamsFromDSP();
        UpdateLatency(Side::UI, true);
    }
    if (state.TakeChange())
        NotifyStateChanged();
}

OperationChain::ExecutorMap& Plugin::GetExecutorMap() {
    if (!executorMap) {
        auto made = MakeExecutorMap();
        // The map is built before the lock is taken, so processing waits only for the move and not
        // for the large queues.
        const std::lock_guard lock(*GetProcessingLock());
        executorMap = std::move(made);
    }
    return *executorMap;
}

// The audio side's work waits for the next block, unless there may be none.
void Plugin::RunExecutors() {
    executorMap->RunChannel(static_cast<int>(Side::UI));
    std::unique_lock lock(*GetProcessingLock(), std::defer_lock);
    // Only tries the lock, so the idle pass never waits for processing. If it is taken, the work
    // stays queued for a later pass.
    if (!activity.IsActive() && lock.try_lock())
        executorMap->RunChannel(static_cast<int>(Side::Audio));
}

void Plugin::BeginHostCall() { uiCodeToken->BeginHostCall(); }

void Plugin::EndHostCall() { uiCodeToken->EndHostCall(); }

void Plugin::RefreshEditor() { editor->Refresh(); }

bool Plugin::IsEditorOpen() const { return editor->IsOpen(); }

// The thread on which editors may be opened and closed.
bool Plugin::IsMainThread() const {
    return std::this_thread::get_id() == creator || Platform::RunLoop::IsRunningItem();
}
