// The machinery that all elements share: block processing, commands, dry path and bypass, children.
#pragma once

#include "DSP/Element/Element.h"
#include "DSP/Element/ElementBlockAdapter.h"
#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace DSP {

class ElementImpl : public Element {
public:
    struct Options {
        float bypassFadeSeconds = 0.01f;
        std::uint32_t extraInputBuses = 0; // each as wide as the element
        std::uint32_t extraOutputBuses = 0;
        std::uint32_t pathCount = 1;
        bool notifiesHost = true; // from the commit of the parameters on
    };

    // What ProcessPathImpl is working on: the main channels, then those of the extra buses.
    struct SubBlock {
        float* const* inputs = nullptr;
        float* const* outputs = nullptr; // null while the element works in place
        std::uint32_t frameOffset = 0;   // in the caller's block; always 0 with a fixed block size
        ElementBlockAdapter::Marks marks;
        std::optional<std::uint64_t> sourcePosition; // in the stored audio, while that is rendered
    };

    ~ElementImpl() override;

    const String& GetName() const final;
    ElementHost* GetElementHost() const final;
    Element* GetParent() const final;
    std::uint32_t GetChildCount() const final;
    Element* GetChild(std::uint32_t index) const final;

    float GetSampleRate() const final;
    ChannelConfig GetChannelConfig() const final;
    std::uint32_t GetChannelCount() const final;
    std::uint32_t GetPathCount() const final;
    void SetAudioConfiguration(float sampleRate, ChannelConfig config) override;
    std::uint32_t GetMaxBlockSize() const;

    std::uint32_t GetLatency(ElementThreadID side) const final { return GetLatencyImpl(side); }

    std::uint32_t GetMaxLatency() const final { return GetMaxLatencyImpl(); }

    std::uint32_t GetTailSamples(ElementThreadID side) const final { return GetTailSamplesImpl(side); }

    void Process(std::uint32_t frames, float* const* channels) final { ProcessPath(0, frames, channels); }

    void ProcessPath(std::uint32_t path, std::uint32_t frames, float* const* channels) final;
    void ResetProcessingState() final;
    void ResetStreams() final;
    void ForceReset() final;
    bool RenderOffline(RenderJob& job) final;
    std::vector<value_range<std::uint64_t>> GetRegionCrossovers(const std::shared_ptr<const Region>& regions,
                                                                std::uint64_t sourceLength) const final;

    void Trigger() override { TriggerImpl(); }

    void EnableDryPath(bool enable) final;
    std::uint32_t GetProcessingMemorySize() const final;

    void PostCommand(DSPCommand* command) final;
    void ExecutePendingCommands(); // [under the processing lock]
    void ProcessReturnedCommands() final;

    void BeginParamChanges() final;
    void EndParamChanges() final;
    std::uint32_t GetParamChangeDepth() const final;

    // Whether the element and all above it report changes made on the audio side to the host.
    bool NotifiesHost() const;

protected:
    ElementImpl(ElementHost* host, String name, ChannelConfig config, const Options& options,
                float sampleRate);

    // Call in the constructor of the parent, which owns the child.
    void AddChild(ElementImpl& child);
    void SetNotifiesHost(bool notifies);
    // ProcessImpl gets blocks of exactly this many frames, which delays the sound by frames - 1. 0 hands on
    // the host's blocks. Waits for a block that is running.
    void SetFixedBlockSize(std::uint32_t frames);

    // For ProcessImpl.
    bool IsDryPathEnabled() const;
    bool IsFullyDry() const; // nothing of the element's output will be heard
    const SubBlock& GetSubBlock() const;

    // What concrete elements add, on the audio side.
    virtual void ProcessImpl([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {
    }

    virtual void ProcessPathImpl(std::uint32_t path, std::uint32_t frames, float* const* channels) {
        if (path == 0)
            ProcessImpl(frames, channels);
    }

    virtual void Reset() {}

    virtual void OnResetStreams() {}

    virtual bool ShouldProcess() const { return true; }

    virtual bool WritesOutput() const { return true; } // false: it only reads its input

    virtual bool SkipsCommandExecution() const { return false; }

    // The channels of the extra buses, or null while there are none.
    virtual float* const* GetAuxInputs() { return nullptr; }

    virtual float* const* GetAuxOutputs() { return nullptr; }

    virtual void OnWetOutput([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {
    }

    virtual void OnDryOutput([[maybe_unused]] std::uint32_t frames,
                             [[maybe_unused]] float* const* dryChannels) {}

    virtual void OnPendingCommandsExecuted() {}

    // For stored audio.
    virtual bool ResetsBetweenRegions() const { return true; } // false: resets only the streams

    virtual bool RendersFullBlocks() const { return false; } // also at the end

    virtual void OnRenderAuxData(const MultichannelBufferView<const float>&) {}

    struct SampleFormat {
        std::uint32_t bits = 32;
        bool isFloat = true;
    };

    virtual SampleFormat GetRenderSampleFormat() const { return {}; }

    // Each replaces a stage of the rendering. Progress goes from 0 to 1.
    virtual bool RenderRegions(RenderJob& job);
    virtual bool RenderRegion(float progressFrom, float progressTo, RenderJob& job, const Region& region,
                              const String& label);
    // The minimum is above the maximum when the region doesn't reach the source.
    virtual value_range<std::uint64_t> GetRegionCrossover(const Region& region,
                                                          std::uint64_t sourceLength) const;
    // Regions no further apart than this are rendered as one.
    virtual std::uint64_t GetRenderTailSamples() const;

    virtual void TriggerImpl() {}

    virtual void ExtraHookB() {}

    // In samples and bytes.
    virtual std::uint32_t GetLatencyImpl(ElementThreadID) const { return 0; }

    virtual std::uint32_t GetMaxLatencyImpl() const { return 0; }

    virtual std::uint32_t GetTailSamplesImpl(ElementThreadID) const { return 0; }

    virtual std::uint32_t GetOwnProcessingMemorySize() const { return 0; }

    // On the UI side.
    virtual void OnAudioConfigurationChanged() {}

    virtual void OnReturnedCommandsProcessed() {}

    virtual void OnParamsSyncedFromDSP([[maybe_unused]] bool anyChanged) {}

    virtual void OnBeginParamChanges() {}

    virtual void OnEndParamChanges() {}

private:
    friend class OfflineRenderer;
    friend class RegionRenderer;

    void RenderBlock(std::uint64_t sourcePosition, const ElementBlockAdapter::Marks& marks,
                     std::uint32_t frames, float* const* channels);
    void ProcessWet(std::uint32_t path, std::uint32_t frames, float* const* channels);

    struct Impl;
    const std::unique_ptr<Impl> core;
};

} // namespace DSP
