// The top of the processing: runs the blocks over an element set, and offers its parameters to the host.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "DSP/Element/ElementThreadID.h"
#include "DSP/Element/Params/ParamDescriptor.h"
#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Util {
class ProfilerSection;
}

namespace DSP {

class DSPSetBase;
class Element;
class TransformOwner;

struct HostParamEntry {
    String elementName;
    String paramID;
    ParamDescriptorVariant descriptor;
};

class TransformBase : public noncopyable {
public:
    // The names of resources whose rows each give a host parameter: the name that the host shows, the
    // element's name and the parameter's ID.
    TransformBase(TransformOwner* owner, std::vector<String> paramListResources);
    virtual ~TransformBase();

    virtual DSPSetBase* GetDSPSet() = 0;

    // Prepares the set, and the host parameters, for an audio configuration. [while nothing is processed]
    void SetupParameters(ChannelConfig config, float sampleRate);

    Connectable<>& GetSetupStartedSignal() { return setupStarted; }

    Connectable<>& GetSetupFinishedSignal() { return setupFinished; }

    // Processes in place. [audio thread]
    void Process(std::uint32_t frames, float* const* channels);

    virtual void ProcessOutOfPlace([[maybe_unused]] std::uint32_t frames,
                                   [[maybe_unused]] float* const* inputs,
                                   [[maybe_unused]] float* const* outputs) {}

    // Resets the elements before blocks flow. [the thread that prepares processing]
    void Reset();

    // Called around the reset of each element. With forceReset also those are reset that have processed
    // nothing since the last time.
    struct ElementResetCallback {
        void (*function)(void* context, Element* element, bool before) = nullptr;
        void* context = nullptr;
    };

    void SetElementResetCallback(ElementResetCallback callback, bool forceReset) {
        elementResetCallback = callback;
        forceElementReset = forceReset;
    }

    // Frames processed since the last reset, up to the current place in the running block. [any thread]
    std::uint64_t GetProcessedSamplePosition() const { return processedSamples + blockOffset; }

    void SetBlockOffset(std::uint32_t frames) { blockOffset = frames; }

    std::uint32_t GetBlockOffset() const { return blockOffset; }

    // Host parameters; their places in the list stay the same for the life of the transform.
    const std::vector<HostParamEntry>& GetHostParams() const { return hostParams; }

    // The index has to lie in the list. [the thread of the side]
    ParamValueVariant GetParameterValue(ElementThreadID side, std::uint32_t index);
    // Whether the value has changed. One of another kind than the parameter's is ignored.
    bool SetParameterValue(ElementThreadID side, std::uint32_t index, const ParamValueVariant& value);

    virtual std::uint32_t GetLatency() const { return 0; }

    // Whether the element counts for the latency and the tail.
    virtual bool IncludesElement(ElementThreadID, const String&) const { return true; }

    // Events in the life of the instance.
    virtual void OnConstructed() {}

    virtual void OnTransportQueried() {} // the host has started

    virtual void OnHostStopped() {}

    virtual void OnIdle() {}

    virtual void OnBeforeStateSave() {}

    virtual void OnStateChanged() {}

    virtual void OnAudioConfigurationChanging() {}

    virtual void OnAudioConfigurationChanged() {}

    virtual void OnProcessingActiveChanged(ElementThreadID, [[maybe_unused]] bool active) {}

    // A state of before the present format; false when it can't be read.
    virtual bool LoadLegacyState(std::span<const std::uint8_t>, [[maybe_unused]] std::uint32_t version) {
        return false;
    }

protected:
    TransformOwner* GetOwner() const { return owner; }

    virtual void Setup(ChannelConfig, [[maybe_unused]] float sampleRate) {}

    virtual void ProcessBlock([[maybe_unused]] std::uint32_t frames,
                              [[maybe_unused]] float* const* channels) {}

    virtual void OnReset() {}

private:
    class ParamSwap;

    // The audio side's way to a host parameter, without a look-up.
    struct ResolvedHostParam {
        Element* element = nullptr;
        ElementParamVariant param;
    };

    void ReadHostParams();
    void ResolveHostParams();
    template <typename Function>
    auto WithHostParam(ElementThreadID side, std::uint32_t index, Function function);

    TransformOwner* const owner;
    const std::vector<String> paramListResources;
    std::vector<HostParamEntry> hostParams;
    std::vector<ResolvedHostParam> resolvedHostParams; // in the same order

    std::unique_ptr<Util::ProfilerSection> profiler;
    std::atomic<std::uint64_t> processedSamples = 0;
    std::atomic<std::uint32_t> blockOffset = 0;

    ElementResetCallback elementResetCallback;
    bool forceElementReset = false;

    Signal<> setupStarted;
    Signal<> setupFinished;
};

} // namespace DSP
