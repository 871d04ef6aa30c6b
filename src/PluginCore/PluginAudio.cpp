// Audio configuration, latency and blocks.
#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "OperationChain/ExecutorMap.h"
#include "PluginCore/Audio/FloatingPointMode.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"
#include "VyxBase/Util/CriticalSection.h"
#include "VyxBase/Util/ScopedGlobalOverride.h"

#include <algorithm>
#include <cmath>
#include <mutex>

namespace {

constexpr std::size_t maxChannels = 24;

const DSP::ElementMap& GetElements(const DSP::DSPSetBase& set, DSP::ElementThreadID side) {
    return side == DSP::ElementThreadID::Audio ? set.GetDSPElements() : set.GetElements();
}

DSP::ElementThreadID ToSide(std::uint32_t index) {
    return index == 0 ? DSP::ElementThreadID::Audio : DSP::ElementThreadID::UI;
}

} // namespace

void Plugin::SetAudioConfiguration(float newSampleRate, DSP::ChannelConfig newConfig) {
    const bool isSame = newSampleRate == sampleRate && newConfig == channelConfig;
    if (!isSame && std::isfinite(newSampleRate) && newSampleRate > 0)
        Reconfigure(newSampleRate, newConfig);
}

// Elements may be rebuilt: what they held is saved before and restored after.
void Plugin::Reconfigure(float newSampleRate, DSP::ChannelConfig newConfig) {
    if (initialising.exchange(true))
        return;
    const Util::ScopeGuard end([this] { initialising = reconfiguring = false; });
    reconfiguring = true;
    const Util::ScopeGuard restore([former = Util::ScopedGlobalOverride::Save()] { former.Restore(); });
    Util::ScopedGlobalOverride::Empty().Restore();
    activity.Stop();
    transform->OnAudioConfigurationChanging();
    const auto saved = state.Capture();
    SaveElementSettings();

    const auto placement = editor->PrepareForNewElements(IsMainThread());
    CancelPendingCommands();

    sampleRate = newSampleRate;
    channelConfig = newConfig;
    profilerSection.SetSampleRate(newSampleRate);
    transformIsChanging = true;
    {
        const Util::ScopeGuard changed([this] { transformIsChanging = false; });
        transform->SetupParameters(newConfig, newSampleRate);
    }
    LatencyChanged(Side::Audio);

    LoadElementSettings();
    state.Reapply(saved);
    transform->OnAudioConfigurationChanged();
    if (placement)
        editor->Open(*placement);
    configurationIsNew = true;
}

std::uint32_t Plugin::GetLatency(std::uint32_t index) const { return latency.Get(ToSide(index)); }

std::uint32_t Plugin::GetTailSamples(std::uint32_t index) const {
    const auto side = ToSide(index);
    std::uint32_t longest = 0;
    for (const auto& [name, element] : GetElements(transform->GetDSPSet(), side))
        if (transform->IncludesElement(side, name))
            longest = std::max(longest, element->GetTailSamples(side));
    return longest;
}

std::uint32_t Plugin::ResetDSP(std::uint32_t index) {
    {
        const std::lock_guard lock(*GetProcessingLock());
        std::optional<ProcessingActivity::AudioWork> work;
        if (ToSide(index) == Side::Audio)
            work.emplace(activity);
        for (const auto& [name, element] : transform->GetDSPSet().GetDSPElements())
            element->Process(0, nullptr);
        UpdateLatency(Side::Audio, false);
    }
    // An audio thread holds no lock of the UI side, so the idle pass updates that side.
    if (ToSide(index) == Side::Audio)
        latency.RequestCheck(Side::UI);
    else
        UpdateLatency(Side::UI, false);
    return GetLatency(index);
}

void Plugin::UpdateLatency(Side side, bool notifiesHost) {
    std::uint32_t sum = transform->GetLatency();
    for (const auto& [name, element] : GetElements(transform->GetDSPSet(), side))
        if (transform->IncludesElement(side, name))
            sum += element->GetLatency(side);
    if (!latency.Update(side, sum) || !notifiesHost)
        return;
    std::uint32_t reported = latency.Get(side);
    CallHost(HostCall::LatencyChanged, static_cast<unsigned>(side), &reported);
}

void Plugin::LatencyChanged(Side side) {
    if (!transform || transformIsChanging)
        return;
    if (side == Side::UI) {
        latency.RequestCheck(Side::Audio);
        UpdateLatency(Side::UI, true);
        // While audio runs, the end of the next block updates its side.
        if (!initialising && activity.IsActive())
            return;
        const std::lock_guard lock(*GetProcessingLock());
        if (latency.TakeCheckRequest(Side::Audio))
            UpdateLatency(Side::Audio, true);
        return;
    }
    latency.RequestCheck(Side::UI);
    UpdateLatency(Side::Audio, true);
    // A thread that does audio work holds no lock of the UI side, so the idle pass updates that side.
    if (!initialising && (activity.IsActive() || activity.IsWorkingThread())) {
        elementsChanged = true;
        return;
    }
    if (latency.TakeCheckRequest(Side::UI)) {
        transform->GetDSPSet().SyncParamsFromDSP();
        UpdateLatency(Side::UI, true);
    }
}

void Plugin::PrepareProcessing() {
    const ProcessingActivity::AudioWork work(activity);
    transform->Reset();
}

void Plugin::SetProcessingActive(Side side, bool active, bool second) {
    if (active && !second) {
        const std::lock_guard lock(*GetProcessingLock());
        const Util::ScopeGuard end([this, former = reconfiguring.load()] { reconfiguring = former; });
        reconfiguring = reconfiguring || side == Side::UI;
        PrepareProcessing();
    }
    if (!active && !second)
        activity.Stop();
    transform->OnProcessingActiveChanged(side, active);
    editor->OnProcessingActiveChanged(side, active, !second);
}

void Plugin::Process(const HostRecords::Process& block) {
    profilerSection.Start(block.frames);
    const Util::ScopeGuard stop([this] { profilerSection.Stop(); });
    const FloatingPointMode mode;
    {
        const ProcessingActivity::Block processing(activity);
        const MusicalTime::Block time(musicalTime, block.context);
        const Util::ScopeGuard clearFlags([this] { isHostBypassing = isRestartingStreams = false; });
        isHostBypassing = block.flagA != 0;
        isRestartingStreams = block.flagB != 0;

        auto& set = transform->GetDSPSet();
        set.RunAudioChannel();
        if (executorMap)
            executorMap->RunChannel(static_cast<int>(Side::Audio));
        if (std::exchange(configurationIsNew, false))
            configurationToReport = true;
        DSP::RunPeriodicHousekeeping(housekeeping, block.frames, set.GetDSPElements());
        ProcessInChunks(block);
    }
    if (latency.TakeCheckRequest(Side::Audio))
        UpdateLatency(Side::Audio, true);
}

void Plugin::ProcessInChunks(const HostRecords::Process& block) {
    const Util::ScopeGuard clearBuses([this] { extraBuses.Clear(); });
    const auto channelCount = DSP::GetChannelCount(channelConfig);
    float* channels[maxChannels] = {};
    for (std::uint32_t offset = 0; offset < block.frames;) {
        const auto frames = std::min(GetMaxBlockSize(), block.frames - offset);
        for (std::uint32_t i = 0; i < channelCount; ++i)
            channels[i] = block.channels[i] + offset;
        extraBuses.Set(block, offset, frames);
        transform->Process(frames, channels);
        musicalTime.Advance(frames);
        offset += frames;
    }
}

void Plugin::ProcessOutOfPlace(const HostRecords::ProcessOutOfPlace& block) {
    const FloatingPointMode mode;
    const ProcessingActivity::Block processing(activity);
    transform->ProcessOutOfPlace(block.frames, block.inputs, block.outputs);
}

std::uint64_t Plugin::GetProcessedSamplePosition() const {
    return transform->GetProcessedSamples() + transform->GetBlockOffset();
}

void Plugin::SetBlockOffset(std::uint32_t frames) { transform->SetBlockOffset(frames); }

std::uint32_t Plugin::GetBlockOffset() const { return transform->GetBlockOffset(); }

bool Plugin::MayTouchDSPDirectly() const {
    // Two kinds of host for which the answer is always yes.
    constexpr std::uint32_t offlineFormat = 4;
    constexpr std::uint32_t serialFormat = 9;
    return activity.IsWorkingThread() || activity.IsLastProcessingThread() ||
           GetHostFormat() == offlineFormat || GetHostFormat() == serialFormat || reconfiguring ||
           initialising || !activity.IsActive();
}

void Plugin::ReserveProcessingMemory(std::uint32_t bytes) {
    if (initialising)
        scratchMemory.Reserve(bytes);
}

void Plugin::AddPendingCommand(const DSP::Element* element, DSP::DSPCommand* command) {
    pendingCommands.push_back({element, command});
}

void Plugin::RemovePendingCommand(const DSP::Element* element, DSP::DSPCommand* command) {
    const auto found =
        std::find(pendingCommands.begin(), pendingCommands.end(), PendingCommand{element, command});
    if (found != pendingCommands.end())
        pendingCommands.erase(found);
}

void Plugin::CancelPendingCommands() {
    for (const auto& pending : std::vector(pendingCommands))
        pending.command->Cancel();
}
