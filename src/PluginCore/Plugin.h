// One instance of the plug-in: everything the host, the elements and the product ask of it.
#pragma once

#include "DSP/Element/ElementHost.h"
#include "DSP/Element/ScratchMemory.h"
#include "DSP/Primitives/FFTPool.h"
#include "DSP/Set/PeriodicHousekeeping.h"
#include "PluginCore/Audio/ExtraBuses.h"
#include "PluginCore/Audio/LatencyReport.h"
#include "PluginCore/Audio/MusicalTime.h"
#include "PluginCore/Audio/ProcessingActivity.h"
#include "PluginCore/HostParameters/PendingHostChanges.h"
#include "PluginCore/PluginCore.h"
#include "PluginCore/State/PluginState.h"
#include "VyxBase/Util/ProfilerSection.h"
#include "VyxBase/Util/TaskQueue.h"

#include <any>
#include <functional>
#include <map>
#include <optional>
#include <thread>
#include <vector>

class FilePath;
class HostParameters;
class PluginEditor;
class PluginUICodeToken;

namespace Analytics {
class AnalyticsManager;
}

namespace Context {
class ContextBase;
}

namespace DSP {
class TransformBase;
}

namespace OperationChain {
class ExecutorMap;
}

namespace Platform {
class Timer;
}

namespace Util {
class ConfigFile;
}

// A side is the processing side or the UI side. The host's calls hold the lock of their side, or more where
// it is said. Statuses are HostStatus.
class Plugin final : public PluginCore, public DSP::ElementHost {
public:
    using Side = DSP::ElementThreadID;

    explicit Plugin(const CreateInstanceRecord& record);
    ~Plugin() override;

    // Life, from the host.
    void OnHostStarted();
    void OnHostStopped();

    Signal<>& GetHostStoppedSignal() { return hostStoppedSignal; }

    // What the host has said of its transport at the start.
    const HostRecords::Transport& GetHostTransport() const { return hostTransport; }

    // Work that crosses from one side to the other: posted on its own side, run with the other's next block
    // or idle pass.
    // Made at the first call, since its queues are large. [main thread]
    OperationChain::ExecutorMap& GetExecutorMap();

    // What the instance is made of.
    Context::ContextBase& GetContext() const { return *context; }

    DSP::TransformBase& GetTransform() const { return *transform; }

    Util::ConfigFile& GetProductSettings() const { return *productSettings; }

    Analytics::AnalyticsManager& GetAnalyticsManager() const { return *analyticsManager; }

    FilePath GetDataFolder() const; // of the product, made when it is missing
    void SaveElementSettings() const;

    // Tells the product's event trackers.
    void PostAction(const std::any& action) const;

    // Audio configuration. An invalid rate changes nothing. [all locks held]
    void SetAudioConfiguration(float newSampleRate, DSP::ChannelConfig newConfig);

    void ReapplyAudioConfiguration() { Reconfigure(sampleRate, channelConfig); }

    float GetSampleRate() const { return sampleRate; }

    DSP::ChannelConfig GetChannelConfig() const { return channelConfig; }

    std::uint32_t GetLatency(std::uint32_t index) const;
    std::uint32_t GetTailSamples(std::uint32_t index) const;
    std::uint32_t ResetDSP(std::uint32_t index);

    // Processing.
    void PrepareProcessing();
    void SetProcessingActive(Side side, bool active, bool second);
    void Process(const HostRecords::Process& block);
    void ProcessOutOfPlace(const HostRecords::ProcessOutOfPlace& block);

    // The buses of the running chunk. [audio thread]
    const ExtraBuses& GetExtraBuses() const { return extraBuses; }

    // Parameters and meters.
    HostParameters& GetHostParameters() const { return *hostParameters; }

    // [processing lock]
    PendingHostChanges& GetPendingHostChanges() { return pendingHostChanges; }

    // Called before the host sets a parameter, on the thread of the side. Returns 1 if it has taken over the
    // change.
    using HostValueCallback = std::function<int(Side side, std::uint32_t index)>;

    void SetHostValueCallback(HostValueCallback callback); // [main thread]

    unsigned GetParameterValue(Side side, HostRecords::Value& value);
    unsigned SetParameterValue(Side side, const HostRecords::Value& value);
    unsigned SetMeterValue(Side side, const HostRecords::Value& value);

    // What the host saves.
    PluginState& GetState() { return state; }

    // Editor.
    PluginEditor& GetEditor() const { return *editor; }

    void RefreshEditor();

    // Requests of particular hosts.
    unsigned HandleSelector(Side side, const HostRecords::Selector& request);
    unsigned HandleDiagnostics(HostRecords::Diagnostics& request);
    unsigned BindARAExtension(ARABindPluginExtensionData& request);

    void StoreHostValue(std::uint32_t value) { storedHostValue = value; }

    std::optional<std::uint32_t> GetStoredHostValue() const { return storedHostValue; }

    // What the elements ask for.
    Atomic::CriticalSection* GetProcessingLock() override { return GetThreadController().processing.get(); }

    bool IsProcessingActive() const override { return activity.IsActive(); }

    std::uint32_t GetMaxBlockSize() const override { return GetDefinition().maxBlockSize; }

    bool IsHostBypassing() const override { return isHostBypassing; }

    bool IsHostRestartingStreams() const override { return isRestartingStreams; }

    std::uint64_t GetProcessedSamplePosition() const override;
    void SetBlockOffset(std::uint32_t frames) override;
    std::uint32_t GetBlockOffset() const override;

    bool IsLoadingDSP() const override { return initialising; }

    bool IsChangingAudioConfiguration() const override { return reconfiguring; }

    bool IsOutsideLockedHostCall() const override { return !activity.IsWorkingThread(); }

    bool MayTouchDSPDirectly() const override;
    void AddPendingCommand(const DSP::Element* element, DSP::DSPCommand* command) override;
    void RemovePendingCommand(const DSP::Element* element, DSP::DSPCommand* command) override;
    void CancelPendingCommands();
    void LatencyChanged(Side side) override;

    void RequestHostParameterRefresh() override { elementsChanged = true; }

    void NotifyParamGestureBegin(const DSP::Element* element, const String& paramID) override;
    void NotifyParamGestureEnd(const DSP::Element* element, const String& paramID) override;
    void NotifyParamChanged(const DSP::Element* element, const String& paramID) override;

    bool IsEditorOpen() const override;

    Util::TaskQueue* GetTaskQueue() override { return &taskQueue; }

    std::optional<std::int64_t> GetSamplePosition() const override { return musicalTime.GetSamplePosition(); }

    DSP::PlaybackInfo GetPlaybackInfo() const override { return musicalTime.GetPlaybackInfo(); }

    std::uint32_t GetTransportStateCode() const override { return musicalTime.GetTransportCode(); }

    std::optional<double> GetTempo() const override { return musicalTime.GetTempo(); }

    std::optional<DSP::TimeSignature> GetTimeSignature() const override {
        return musicalTime.GetTimeSignature();
    }

    std::optional<double> GetSamplesToNextBeat() const override {
        return musicalTime.GetSamplesToNextBeat(sampleRate);
    }

    DSP::HostTimeValues GetHostTimeValues() const override { return musicalTime.GetValues(); }

    void ReserveProcessingMemory(std::uint32_t bytes) override;

    void* AllocateProcessingMemory(std::uint32_t bytes) override { return scratchMemory.Allocate(bytes); }

    void FreeProcessingMemory(void* block, std::uint32_t bytes) override { scratchMemory.Free(block, bytes); }

    std::uint32_t GetProcessingMemoryInUse() const override { return scratchMemory.GetInUse(); }

    void PrepareFFT(std::uint32_t log2Size) override { fftPool.Prepare(log2Size); }

    const DSP::RealFFTSetup* GetFFT(std::uint32_t log2Size) override { return fftPool.Get(log2Size); }

protected:
    void BeginHostCall() override;
    void EndHostCall() override;

private:
    struct PendingCommand {
        const DSP::Element* element;
        DSP::DSPCommand* command;

        bool operator==(const PendingCommand&) const = default;
    };

    // Construction.
    void InstallAnalytics();
    LatencyReport::Policy ReadLatencyPolicy() const;
    void LoadElementSettings() const;

    void OnIdle();
    void RunExecutors();
    bool IsMainThread() const;

    void Reconfigure(float newSampleRate, DSP::ChannelConfig newConfig);
    void UpdateLatency(Side side, bool notifiesHost);
    void ProcessInChunks(const HostRecords::Process& block);
    void OnValueFromHost(Side side, bool hasChanged);
    bool IsSaved(const DSP::Element* element, const String& paramID) const;
    // None when the host has no such parameter, or is not to hear of it now.
    std::optional<std::uint32_t> FindParameterToNotify(const DSP::Element* element,
                                                       const String& paramID) const;
    void NotifyHost(std::uint32_t kind, const DSP::Element* element, const String& paramID,
                    std::uint32_t index);

    // Settings.
    const std::unique_ptr<Util::ConfigFile> sharedSettings; // of all products of the maker
    const std::unique_ptr<Util::ConfigFile> productSettings;
    const std::unique_ptr<Util::ConfigFile> alternateSettings; // null unless the product names them

    // Audio.
    float sampleRate;
    DSP::ChannelConfig channelConfig;
    DSP::ScratchMemory scratchMemory; // guarded by the processing lock
    Util::FFTPool fftPool;
    Util::TaskQueue taskQueue;
    Util::ProfilerSection profilerSection;
    ProcessingActivity activity;
    MusicalTime musicalTime;
    LatencyReport latency;
    DSP::HousekeepingState housekeeping;
    bool isHostBypassing = false;
    bool isRestartingStreams = false;
    ExtraBuses extraBuses;
    bool configurationIsNew = true;                  // since the last block [processing lock]
    std::atomic<bool> configurationToReport = false; // to the event trackers
    std::atomic<bool> elementsChanged = false;       // their audio side, for the idle pass
    std::atomic<bool> initialising = true;           // the instance or its audio configuration
    std::atomic<bool> reconfiguring = false;         // with all locks held, or being destroyed
    bool transformIsChanging = false;

    std::unique_ptr<OperationChain::ExecutorMap> executorMap; // the sides are its channels [processing lock]

    // What only hosts have a use for.
    PendingHostChanges pendingHostChanges;
    HostValueCallback hostValueCallback;
    HostRecords::Transport hostTransport{};
    std::optional<std::uint32_t> storedHostValue;
    std::map<std::pair<const DSP::Element*, String>, std::uint32_t> gestures; // begun, with host indices
    std::shared_ptr<void> araExtension;
    Signal<> hostStoppedSignal;

    // UI side.
    PluginState state{*this};
    const std::thread::id creator = std::this_thread::get_id();
    const std::shared_ptr<PluginUICodeToken> uiCodeToken;
    const std::unique_ptr<PluginEditor> editor;
    std::shared_ptr<Analytics::AnalyticsManager> analyticsManager;
    std::unique_ptr<Context::ContextBase> context;
    std::vector<PendingCommand> pendingCommands; // owned by the elements, until they are done
    std::unique_ptr<DSP::TransformBase> transform;
    std::unique_ptr<HostParameters> hostParameters;
    bool started = false;
    std::unique_ptr<Platform::Timer> idleTimer;
};
