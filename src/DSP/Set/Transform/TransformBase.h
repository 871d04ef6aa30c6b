// The object through which a plug-in instance processes: its element set, its blocks and the host's
// parameters.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "DSP/Element/ElementThreadID.h"
#include "DSP/Element/Params/ParamValue.h"
#include "DSP/Set/Transform/HostParameterList.h"
#include "DSP/Set/Transform/SampleBuffer.h"
#include "VyxBase/Util/ProfilerSection.h"
#include "VyxBase/Util/Signal.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace DSP {

class DSPSetBase;
class Element;

class TransformBase : public noncopyable {
public:
    // Called before and after the reset of each element.
    struct ElementResetCallback {
        void (*function)(void* context, void* element, int isBefore) = nullptr; // the host's, so plain C
        void* context = nullptr;
        bool forcesReset = false; // also of elements that have processed nothing since the last reset
    };

    virtual ~TransformBase();

    virtual DSPSetBase& GetDSPSet() const = 0;

    // Processes in place. [audio thread]
    void Process(std::uint32_t frames, float* const* channels);
    // Clears all sound that elements still hold; parameters stay. [under the processing lock]
    void Reset();

    void SetElementResetCallback(const ElementResetCallback& callback) { elementResetCallback = callback; }

    // Takes the elements over to an audio configuration. Not while audio is processed. [under all locks]
    void SetupParameters(ChannelConfig config, float sampleRate);

    // Emitted around each SetupParameters.
    Connectable<>& GetSetupStartedSignal() { return setupStarted; }

    Connectable<>& GetSetupFinishedSignal() { return setupFinished; }

    // Made by the first SetupParameters and never changed: hosts keep the indices.
    const std::vector<HostParamEntry>& GetHostParams() const { return hostParams; }

    // Both first run what is on its way to the side. The index has to exist. [the thread of the side]
    ParamValueVariant GetParameterValue(ElementThreadID side, std::uint32_t hostIndex);
    // True when the value has changed. A value of another kind changes nothing.
    bool SetParameterValue(ElementThreadID side, std::uint32_t hostIndex, const ParamValueVariant& value);

    // The running position: frames from the last reset to the running block, and those already done in it.
    std::uint64_t GetProcessedSamples() const { return processedSamples; }

    std::uint32_t GetBlockOffset() const { return blockOffset; }

    void SetBlockOffset(std::uint32_t frames) { blockOffset = frames; }

    // Whether the element counts in the plug-in's latency and tail. [the thread of the side]
    virtual bool IncludesElement([[maybe_unused]] ElementThreadID side,
                                 [[maybe_unused]] const String& elementName) const {
        return true;
    }

    // The transform's own latency in frames, besides its elements'. [any thread]
    virtual std::uint32_t GetLatency() const { return 0; }

    // A choice between two ways to process, which takes effect with the next SetupParameters.
    virtual bool GetModeFlag() const { return false; }

    virtual void SetModeFlag([[maybe_unused]] bool flag) {}

    // Called for what the host does.
    virtual void OnConstructed() {}

    virtual void OnHostStarted() {}

    virtual void OnHostStopped() {}

    virtual void OnIdle() {}

    virtual void OnBeforeStateSave() {}

    virtual void OnStateChanged() {}

    // Called around the whole change, in which the elements may be rebuilt and get their state back.
    virtual void OnAudioConfigurationChanging() {}

    virtual void OnAudioConfigurationChanged() {}

    virtual void OnProcessingActiveChanged([[maybe_unused]] ElementThreadID side,
                                           [[maybe_unused]] bool active) {}

    virtual void ProcessOutOfPlace([[maybe_unused]] std::uint32_t frames,
                                   [[maybe_unused]] float* const* inputs,
                                   [[maybe_unused]] float* const* outputs) {}

    // Called around each block that the host processes in place, with the data that it adds to the block.
    // [audio thread]
    virtual void OnBlockBegin([[maybe_unused]] std::uint32_t value,
                              [[maybe_unused]] std::span<const std::uint8_t, 128> data) {}

    virtual void OnBlockEnd() {}

    // Requests that only particular hosts make, by the number of the operation. [the thread of the side]
    virtual std::uint32_t HandleRequest25([[maybe_unused]] std::uint32_t value) { return 0; }

    virtual void HandleRequest26([[maybe_unused]] float value) {}

    virtual void HandleRequest27() {}

    struct Request28 {
        std::uint32_t values[3];
        std::uint64_t value;
        std::uint32_t answer; // this and the next two go back to the host
        bool flag;
        std::uint32_t secondAnswer;
    };

    virtual bool HandleRequest28([[maybe_unused]] Request28& request) { return false; }

    virtual bool HandleRequest33([[maybe_unused]] std::uint32_t value,
                                 [[maybe_unused]] std::uint64_t secondValue) {
        return false;
    }

    // Loads a state that an older version of the plug-in has saved.
    virtual bool LoadLegacyState([[maybe_unused]] std::span<const std::uint8_t> text,
                                 [[maybe_unused]] std::uint32_t version) {
        return false;
    }

    // Requests of particular hosts that this transform may serve.
    virtual bool HandleSelector([[maybe_unused]] ElementThreadID side,
                                [[maybe_unused]] std::uint32_t selector,
                                [[maybe_unused]] std::span<std::uint8_t> data) {
        return false;
    }

protected:
    // The resources list the parameters that the host automates.
    explicit TransformBase(std::vector<String> paramListResources);

    ChannelConfig GetChannelConfig() const { return channelConfig; }

    std::vector<std::shared_ptr<SampleBuffer>> resetBuffers; // silenced by resets, if clearsOnReset
    std::array<std::vector<float>, 4> scratchBuffers;        // for use within a block; sized in Setup

private:
    virtual void Setup(ChannelConfig config, float sampleRate) = 0;
    virtual void ProcessBlock(std::uint32_t frames, float* const* channels) = 0;

    virtual void OnReset() {}

    const ElementParamVariant* FindAudioParam(const HostParamEntry& entry) const;

    const std::vector<String> paramListResources;
    std::vector<HostParamEntry> hostParams;
    ChannelConfig channelConfig{};
    ElementResetCallback elementResetCallback;
    std::optional<Util::ProfilerSection> profiler; // since the first SetupParameters
    std::uint64_t processedSamples = 0;
    std::uint32_t blockOffset = 0;
    Signal<> setupStarted;
    Signal<> setupFinished;
};

} // namespace DSP
