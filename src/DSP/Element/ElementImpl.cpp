/*
 * Runs audio blocks through an element and its tree of children, and carries out commands, resets
 * and offline renders under the host's processing lock. A block first executes the waiting
 * commands, then passes through the path's adapter, which hands out chunks for ProcessPathImpl.
 * With the dry path on, a delayed copy of the input is taken beforehand and crossfaded with the
 * result. Tables, marks and the sub-block are shared by all paths, so they describe only the block
 * that is running. Constructing or changing the configuration rebuilds the adapters and drops the
 * dry delays, which then have to be made again.
 */
#include "DSP/Element/ElementImpl.h"

#include "DSP/Element/CommandQueues.h"
#include "DSP/Element/ElementHost.h"
#include "DSP/Element/Offline/OfflineRenderer.h"
#include "DSP/Primitives/BypassCrossfader.h"
#include "DSP/Primitives/ChannelDelay.h"
#include "VyxBase/Util/CriticalSection.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <utility>
#include <vector>

namespace DSP {

namespace {

using ProcessingLock = std::unique_lock<Atomic::CriticalSection>;

// An array that lasts for one block.
template <typename T>
class ScratchArray : public noncopyable {
public:
    // Includes room to align the array.
    static std::uint32_t GetBytes(std::uint32_t count) { return count ? (count + 1) * sizeof(T) : 0; }

    // One element more than asked for covers the alignment, which skips less than sizeof(T) bytes:
    // 4 floats take 20 bytes. Nothing is written to the array here, so the user fills it before
    // reading.
    ScratchArray(ProcessingMemoryPool& memory, std::uint32_t count)
        : pool(memory), bytes(GetBytes(count)), block(pool.AllocateProcessingMemory(bytes)) {
        void* start = block;
        std::size_t space = bytes;
        data = static_cast<T*>(std::align(alignof(T), count * sizeof(T), start, space));
    }

    // The pool gets back the address it handed out, not the aligned one, with the same size.
    ~ScratchArray() { pool.FreeProcessingMemory(block, bytes); }

    T* Get() const { return data; }

private:
    ProcessingMemoryPool& pool;
    // Declared before block, whose initialiser already reads it.
    const std::uint32_t bytes;
    void* const block;
    T* data;
};

} // namespace

struct ElementImpl::Impl : Platform::InLargePages {
    using Pointers = Platform::LargePageVector<float*>;

    // Each path has its own stream, so its adapter and delays can't be shared with another path.
    struct Path {
        ElementBlockAdapter adapter;
        Platform::LargePageVector<ChannelDelay> dryDelays; // one per channel, while there is a dry path
    };

    Impl(const Element& element, ElementHost& elementHost, String elementName, const Options& elementOptions)
        : host(elementHost),
          name(std::move(elementName)),
          options(elementOptions),
          notifiesHost(elementOptions.notifiesHost),
          commands(element, elementHost) {}

    void Configure(float rate, ChannelConfig config);
    void ResetStreams();
    void CopyDry(Path& path, std::uint32_t latency, std::uint32_t frames, const float* const* channels,
                 float* samples, float** dryChannels);
    float* const* JoinBuses(Pointers& table, float* const* main, float* const* extra) const;

    // Rounds to the nearest frame: 0.0151 s at 44100 Hz is 665.91, thus 666 frames, where the
    // truncation in Configure gives 665.
    std::uint32_t GetFadeLength() const {
        return static_cast<std::uint32_t>(std::lround(options.bypassFadeSeconds * sampleRate));
    }

    ElementHost& host;
    const String name;
    const Options options;

    float sampleRate = 0;
    ChannelConfig channelConfig{};
    std::uint32_t channelCount = 0;

    Platform::LargePageVector<Path> paths;
    Pointers hostInputs; // the main channels, then those of the extra buses
    Pointers hostOutputs;
    // NextChunk fills these, and ProcessWet moves the pointers on as it works through a chunk.
    Pointers chunkInputs;
    Pointers chunkOutputs;
    SubBlock subBlock;
    ElementBlockAdapter::Marks marks;

    bool dryPathEnabled = false;
    // Only a placeholder: paths is empty in the first Configure, which therefore always makes a
    // real fader.
    BypassCrossfader fader{0, 0};
    // True while nothing has been processed since the last reset, which lets ResetProcessingState
    // skip Reset.
    bool freshlyReset = false;

    ElementImpl* parent = nullptr;
    // Not owned, like the parent: AddChild stores plain pointers on both sides.
    Platform::LargePageVector<ElementImpl*> children;
    std::uint32_t paramChangeDepth = 0;
    bool notifiesHost;
    // Declared last and so destroyed first, while the other members still exist.
    CommandQueues commands;
};

// Leaves the new paths without dry delays. A caller that has the dry path on must call
// EnableDryPath afterwards, as SetAudioConfiguration does.
void ElementImpl::Impl::Configure(float rate, ChannelConfig config) {
    const std::uint32_t count = DSP::GetChannelCount(config);
    sampleRate = rate;
    channelConfig = config;
    // The exchange comes first in the condition, so channelCount is updated in either branch. With
    // an unchanged count the fader stays, and with it the state of a running fade.
    if (std::exchange(channelCount, count) == count && !paths.empty())
        // Truncated here, rounded where the fader is new.
        fader.SetLength(static_cast<std::uint32_t>(options.bypassFadeSeconds * sampleRate));
    else
        fader = BypassCrossfader(count, GetFadeLength());

    // The main bus counts as one more: 2 channels with 1 extra input bus make 2 * (1 + 1) = 4
    // inputs.
    const std::uint32_t inputs = count * (options.extraInputBuses + 1);
    const std::uint32_t outputs = count * (options.extraOutputBuses + 1);
    const auto old = std::exchange(paths, {});
    for (std::uint32_t i = 0; i < options.pathCount; ++i) {
        ElementBlockAdapter adapter(inputs, outputs);
        adapter.Reserve(host.GetMaxBlockSize());
        // A fixed block size and its reserved room outlast the change. old[i] exists because
        // pathCount is constant. Size 0 means that none is fixed.
        if (!old.empty() && old[i].adapter.GetBlockSize() != 0) {
            adapter.Reserve(old[i].adapter.GetReservedFrames());
            adapter.SetBlockSize(old[i].adapter.GetBlockSize());
        }
        paths.push_back({std::move(adapter), {}});
    }
    // JoinBuses fills a table up to its end, so the sizes must match the bus counts exactly.
    for (auto* table : {&hostInputs, &chunkInputs})
        table->assign(inputs, nullptr);
    for (auto* table : {&hostOutputs, &chunkOutputs})
        table->assign(outputs, nullptr);
}

void ElementImpl::Impl::ResetStreams() {
    for (Path& path : paths)
        path.adapter.Reset();
    marks = {};
}

// Delays the dry signal by the element's latency so that it lines up with the processed one. The
// channels lie one after the other in samples: with 512 frames, channel 1 starts at sample 512.
void ElementImpl::Impl::CopyDry(Path& path, std::uint32_t latency, std::uint32_t frames,
                                const float* const* channels, float* samples, float** dryChannels) {
    for (std::uint32_t c = 0; c < channelCount; ++c) {
        dryChannels[c] = samples + std::size_t(c) * frames;
        path.dryDelays[c].SetDelay(latency);
        path.dryDelays[c].Process(frames, channels[c], dryChannels[c]);
    }
}

// main must hold channelCount pointers, and extra, if given, enough for the rest of the table.
// Without extra the rest is null. The result points into the table and lasts until the table is
// filled or resized again.
float* const* ElementImpl::Impl::JoinBuses(Pointers& table, float* const* main, float* const* extra) const {
    const auto rest = std::copy_n(main, channelCount, table.begin());
    if (extra)
        std::copy_n(extra, table.end() - rest, rest);
    else
        std::fill(rest, table.end(), nullptr);
    return table.data();
}

ElementImpl::ElementImpl(ElementHost* host, String name, ChannelConfig config, const Options& options,
                         float sampleRate)
    : core(std::make_unique<Impl>(*this, *host, std::move(name), options)) {
    // Configures directly, so OnAudioConfigurationChanged isn't called for the first
    // configuration; a derived constructor sets itself up.
    core->Configure(sampleRate, config);
}

ElementImpl::~ElementImpl() = default;

// Identity and structure.

const String& ElementImpl::GetName() const { return core->name; }

ElementHost* ElementImpl::GetElementHost() const { return &core->host; }

Element* ElementImpl::GetParent() const { return core->parent; }

std::uint32_t ElementImpl::GetChildCount() const { return static_cast<std::uint32_t>(core->children.size()); }

Element* ElementImpl::GetChild(std::uint32_t index) const {
    return index < core->children.size() ? core->children[index] : nullptr;
}

// Add a child once only, and keep it alive as long as this element: the walks over the children
// follow the stored pointer without a check.
void ElementImpl::AddChild(ElementImpl& child) {
    core->children.push_back(&child);
    child.core->parent = this;
}

void ElementImpl::SetNotifiesHost(bool notifies) { core->notifiesHost = notifies; }

// A single ancestor that doesn't notify silences the whole subtree below it.
bool ElementImpl::NotifiesHost() const {
    return core->notifiesHost && (!core->parent || core->parent->NotifiesHost());
}

// Audio configuration.

float ElementImpl::GetSampleRate() const { return core->sampleRate; }

ChannelConfig ElementImpl::GetChannelConfig() const { return core->channelConfig; }

std::uint32_t ElementImpl::GetChannelCount() const { return core->channelCount; }

std::uint32_t ElementImpl::GetPathCount() const { return core->options.pathCount; }

std::uint32_t ElementImpl::GetMaxBlockSize() const { return core->host.GetMaxBlockSize(); }

void ElementImpl::SetAudioConfiguration(float sampleRate, ChannelConfig config) {
    if (!CanChangeAudioConfiguration() || (sampleRate == core->sampleRate && config == core->channelConfig))
        return;
    core->Configure(sampleRate, config);
    OnAudioConfigurationChanged();
    // Comes after the hook, so that GetMaxLatency can already reflect what the element has adapted
    // there.
    if (core->dryPathEnabled)
        EnableDryPath(true); // the channels and the greatest latency may have changed
}

// With 0, chunks aren't fixed in size, and ProcessWet limits them to the maximum block size
// instead.
void ElementImpl::SetFixedBlockSize(std::uint32_t frames) {
    const ProcessingLock lock(*core->host.GetProcessingLock());
    for (auto& path : core->paths)
        if (path.adapter.GetBlockSize() != frames)
            path.adapter.SetBlockSize(frames);
}

void ElementImpl::EnableDryPath(bool enable) {
    // Only the root of a tree has a dry path; for an inner element the call does nothing.
    if (core->parent)
        return;
    core->dryPathEnabled = enable;
    // Disabling keeps the delays, and enabling again with the same channel count reuses them. The
    // first path stands for all, as they are always assigned together.
    if (!enable || core->paths.empty() || core->paths[0].dryDelays.size() == core->channelCount)
        return;
    for (auto& path : core->paths)
        path.dryDelays.assign(core->channelCount, ChannelDelay(GetMaxLatency()));
    // Must follow the assignment of the flag, since the size includes the dry buffers only while
    // the path is enabled.
    core->host.ReserveProcessingMemory(GetProcessingMemorySize());
}

// Children share the same memory in turn, so only the largest counts: with needs of 1000 and 3000
// bytes and 500 of its own, an element without a dry path asks for 3500.
std::uint32_t ElementImpl::GetProcessingMemorySize() const {
    std::uint32_t bytes = 0; // the children run one after the other
    for (const ElementImpl* child : core->children)
        bytes = std::max(bytes, child->GetProcessingMemorySize());
    // Sized for the largest block: 512 frames of 2 channels take (1024 + 1) * 4 = 4100 bytes for
    // the samples. ProcessPath allocates by the actual frames, so a longer block would exceed the
    // reservation.
    if (core->dryPathEnabled)
        bytes += ScratchArray<float>::GetBytes(GetMaxBlockSize() * core->channelCount) +
                 ScratchArray<float*>::GetBytes(core->channelCount);
    return bytes + GetOwnProcessingMemorySize();
}

// Processing.

void ElementImpl::ProcessPath(std::uint32_t path, std::uint32_t frames, float* const* channels) {
    if (path >= core->paths.size())
        return;
    const ProcessingLock lock(*core->host.GetProcessingLock());
    // Runs even for a call without audio, so commands don't have to wait for the next real block.
    if (!SkipsCommandExecution())
        ExecutePendingCommands();
    const bool hasAudio = frames != 0 && channels;
    if (!core->dryPathEnabled) {
        if (hasAudio)
            ProcessWet(path, frames, channels);
        return;
    }
    if (hasAudio) {
        const ScratchArray<float> samples(core->host, frames * core->channelCount);
        const ScratchArray<float*> dry(core->host, core->channelCount);
        // Has to come before ProcessWet, which may overwrite the channels in place.
        core->CopyDry(core->paths[path], GetLatency(ElementThreadID::Audio), frames, channels, samples.Get(),
                      dry.Get());
        ProcessWet(path, frames, channels);
        // The hooks see both signals before they are mixed; after the fader, channels holds the
        // final output.
        OnWetOutput(frames, channels);
        OnDryOutput(frames, dry.Get());
        core->fader.SetBypassed(!IsActive(ElementThreadID::Audio));
        core->fader.Process(frames, dry.Get(), channels);
    } else {
        // Without frames there is nothing to fade, but the fader still learns its new target.
        core->fader.SetBypassed(!IsActive(ElementThreadID::Audio));
    }
}

void ElementImpl::ProcessWet(std::uint32_t path, std::uint32_t frames, float* const* channels) {
    // Asked once for the block. When false, the adapter and the offsets still advance, and only
    // ProcessPathImpl is left out.
    const bool processes = ShouldProcess();
    if (processes)
        core->freshlyReset = false;
    if (core->host.IsHostRestartingStreams())
        core->marks = {0, 0};

    float* const* inputs = channels;
    // Stays null without extra output buses; the adapter then has only the one table to work with.
    float* const* outputs = nullptr;
    if (core->options.extraInputBuses)
        inputs = core->JoinBuses(core->hostInputs, channels, GetAuxInputs());
    if (float* const* extra = core->options.extraOutputBuses ? GetAuxOutputs() : nullptr)
        outputs = core->JoinBuses(core->hostOutputs, channels, extra);

    ElementBlockAdapter& adapter = core->paths[path].adapter;
    adapter.BeginBlock(frames, inputs, outputs, core->marks);

    // An inner element works on a part of the block that its parent has announced.
    const std::uint32_t parentOffset = core->parent ? core->host.GetBlockOffset() : 0;
    std::uint32_t offset = parentOffset;
    core->host.SetBlockOffset(offset);

    // 0 means no further split, as the adapter has a fixed block size. Otherwise a chunk of 10000
    // frames with a maximum of 8192 runs as 8192 and 1808.
    const std::uint32_t maxFrames = adapter.GetBlockSize() == 0 ? GetMaxBlockSize() : 0;
    SubBlock& subBlock = core->subBlock;
    while (std::uint32_t rest =
               adapter.NextChunk(core->chunkInputs.data(), core->chunkOutputs.data(), subBlock.marks)) {
        subBlock.frameOffset = 0;
        while (rest > 0) {
            const std::uint32_t count = maxFrames ? std::min(rest, maxFrames) : rest;
            subBlock.inputs = core->chunkInputs.data();
            subBlock.outputs = outputs ? core->chunkOutputs.data() : nullptr;
            if (processes)
                ProcessPathImpl(path, count, core->chunkInputs.data());
            // Needed only when the block is split: chunks of 128 in a block of 512 see the offsets
            // 0, 128, 256 and 384.
            if (count != frames)
                core->host.SetBlockOffset(offset += count);
            // Cleared so that nobody uses the pointers outside ProcessPathImpl.
            subBlock.inputs = subBlock.outputs = nullptr;
            for (auto* table : {&core->chunkInputs, &core->chunkOutputs})
                for (float*& channel : *table)
                    if (channel)
                        channel += count;
            subBlock.frameOffset += count;
            // Set only during an offline render, where it follows the source from one part to the
            // next.
            if (subBlock.sourcePosition)
                *subBlock.sourcePosition += count;
            rest -= count;
        }
    }
    adapter.EndBlock(WritesOutput());
    // The parent is still inside its own part, and its next child must start from the same offset.
    if (core->parent)
        core->host.SetBlockOffset(parentOffset);
}

void ElementImpl::ResetProcessingState() {
    const ProcessingLock lock(*core->host.GetProcessingLock());
    core->ResetStreams();
    // Repeated resets with no processing between them call Reset only once.
    if (!core->freshlyReset)
        Reset();
    for (auto& path : core->paths)
        for (ChannelDelay& delay : path.dryDelays)
            delay.Reset();
    // Starts at the end that fits the current state, so no fade is heard after a reset.
    core->fader.Reset(!IsActive(ElementThreadID::Audio));
    core->freshlyReset = true;
}

// Lighter than ResetProcessingState: Reset isn't called, and the dry delays and the fader keep
// their contents.
void ElementImpl::ResetStreams() {
    const ProcessingLock lock(*core->host.GetProcessingLock());
    core->ResetStreams();
    OnResetStreams();
}

void ElementImpl::ForceReset() {
    // ResetProcessingState takes this lock again while it is held, so the lock has to be
    // reentrant.
    const ProcessingLock lock(*core->host.GetProcessingLock());
    core->freshlyReset = false;
    for (auto& path : core->paths)
        path.adapter.ForceReset();
    ResetProcessingState();
}

bool ElementImpl::RenderOffline(RenderJob& job) {
    // Held for the whole render, which keeps live blocks from using the shared marks and sub-block
    // meanwhile.
    const ProcessingLock lock(*core->host.GetProcessingLock());
    ExecutePendingCommands();
    if (ShouldProcess())
        core->freshlyReset = false;
    // Runs on every way out. A source position left behind would be advanced by later live blocks
    // as if they were rendering.
    const Util::ScopeGuard end([this] {
        core->subBlock.sourcePosition.reset();
        core->marks = {};
    });
    return RenderRegions(job);
}

bool ElementImpl::RenderRegions(RenderJob& job) { return OfflineRenderer(*this, job).Render(); }

bool ElementImpl::RenderRegion(float progressFrom, float progressTo, RenderJob& job, const Region& region,
                               const String& label) {
    return OfflineRenderer(*this, job).RenderRegion(region, {progressFrom, progressTo}, label);
}

std::vector<value_range<std::uint64_t>>
ElementImpl::GetRegionCrossovers(const std::shared_ptr<const Region>& regions,
                                 std::uint64_t sourceLength) const {
    std::vector<value_range<std::uint64_t>> ranges;
    for (const auto& region : OfflineRenderer::Split(*this, regions))
        ranges.push_back(GetRegionCrossover(*region, sourceLength));
    return ranges;
}

value_range<std::uint64_t> ElementImpl::GetRegionCrossover(const Region& region,
                                                           std::uint64_t sourceLength) const {
    const auto span = RegionSpan::Make(region, sourceLength, GetSampleRate(), true);
    // Both ends are inclusive: first 1000 and length 500 give 1000 to 1499. Without a span, the
    // maximum lies below the minimum, which marks an empty range.
    return span ? value_range{span->first, span->first + span->length - 1} : value_range<std::uint64_t>{1, 0};
}

std::uint64_t ElementImpl::GetRenderTailSamples() const {
    // Two seconds plus the latency: at 48000 Hz with 512 samples of latency, 96512.
    return static_cast<std::uint64_t>(2 * GetSampleRate() + float(GetLatency(ElementThreadID::Audio)));
}

void ElementImpl::RenderBlock(std::uint64_t sourcePosition, const ElementBlockAdapter::Marks& marks,
                              std::uint32_t frames, float* const* channels) {
    core->subBlock.sourcePosition = sourcePosition;
    core->marks = marks;
    Process(frames, channels);
}

bool ElementImpl::IsDryPathEnabled() const { return core->dryPathEnabled; }

// Asks IsActive, too: the fader learns of a change only after the block, and then fades in its output.
bool ElementImpl::IsFullyDry() const {
    return core->dryPathEnabled && core->fader.IsDry() && !IsActive(ElementThreadID::Audio);
}

const ElementImpl::SubBlock& ElementImpl::GetSubBlock() const { return core->subBlock; }

// Commands.

void ElementImpl::PostCommand(DSPCommand* command) {
    core->commands.Announce(command);
    ProcessingLock lock(*core->host.GetProcessingLock(), std::defer_lock);
    // Never waits for the lock: if audio is active or holds it, the command is sent for the audio
    // side to execute.
    if (core->host.IsProcessingActive() || !lock.try_lock()) {
        core->commands.Send(command);
        return;
    }
    // Commands sent earlier go first, so that the order of posting is kept.
    ExecutePendingCommands();
    core->commands.ExecuteHere(command);
}

// The caller holds the processing lock. Children come first, so the hook finds the whole subtree
// up to date.
void ElementImpl::ExecutePendingCommands() {
    for (ElementImpl* child : core->children)
        child->ExecutePendingCommands();
    core->commands.ExecuteSent();
    OnPendingCommandsExecuted();
}

void ElementImpl::ProcessReturnedCommands() {
    core->commands.ProcessReturned();
    {
        // While no audio runs, no block would pick up the sent commands, so they are executed
        // here. The braces release the lock before the children, which try it for themselves.
        ProcessingLock lock(*core->host.GetProcessingLock(), std::defer_lock);
        if (!core->host.IsProcessingActive() && lock.try_lock())
            core->commands.ExecuteSentHere();
    }
    for (ElementImpl* child : core->children)
        child->ProcessReturnedCommands();
    OnReturnedCommandsProcessed();
}

// Parameter changes.

void ElementImpl::BeginParamChanges() {
    // Only the outermost call, from depth 0 to 1, reaches the hook and the children; nested ones
    // just count.
    if (core->paramChangeDepth++ != 0)
        return;
    OnBeginParamChanges();
    for (ElementImpl* child : core->children)
        child->BeginParamChanges();
}

void ElementImpl::EndParamChanges() {
    // After two Begins the first End only lowers the depth to 1, and the second runs the hook. At
    // depth 0 the count stays at 0 rather than wrapping, and the hook runs all the same.
    if (core->paramChangeDepth > 0 && --core->paramChangeDepth > 0)
        return;
    OnEndParamChanges();
    for (ElementImpl* child : core->children)
        child->EndParamChanges();
}

std::uint32_t ElementImpl::GetParamChangeDepth() const { return core->paramChangeDepth; }

} // namespace DSP
