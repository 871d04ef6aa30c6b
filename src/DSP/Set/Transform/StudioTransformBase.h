// A transform that announces what the host does, and processes a block in three stages.
#pragma once

#include "DSP/Set/Transform/DelayBuffers.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "DSP/Set/Transform/TransformProcessor.h"
#include "VyxBase/Util/Object.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <utility>

namespace DSP {

class ElementHost;

class StudioTransformBase : public Object, public TransformBase {
public:
    Connectable<>& GetStateSaveSignal() { return stateSave; }

    Connectable<>& GetHostStartedSignal() { return hostStarted; }

    Connectable<>& GetSetupDoneSignal() { return setupDone; }

    void OnConstructed() override { CreateProcessors(); }

    void OnHostStarted() override { hostStarted(); }

    void OnBeforeStateSave() override { stateSave(); }

    void OnIdle() override;

    std::uint32_t GetLatency() const override { return latency; }

    bool GetModeFlag() const override { return modeFlag; }

    void SetModeFlag(bool flag) override { modeFlag = flag; }

protected:
    // For a transform that delays sound itself, by at most maxMilliseconds.
    struct Delay {
        const ElementHost* host;
        std::uint32_t maxMilliseconds;
    };

    // What the mode flag chooses at each set-up, for transforms that know two ways to process.
    enum class ProcessingMode : std::uint8_t { Zero = 0, Two = 2 };

    explicit StudioTransformBase(std::vector<String> paramLists, std::optional<Delay> ownDelay = {})
        : Object("Studio Transform Base"), TransformBase(std::move(paramLists)), delay(ownDelay) {}

    // Overrides of these two call this class's first.
    void Setup(ChannelConfig config, float sampleRate) override;

    void OnReset() override { resetPending = true; }

    virtual void PreProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {}

    virtual void ProcessAudio(std::uint32_t frames, float* const* channels) = 0;

    virtual void PostProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {
    }

    // The first lasts as long as the transform, the second is made again for each audio configuration and
    // gets idle calls.
    virtual std::unique_ptr<TransformProcessor> MakeProcessorA() { return nullptr; }

    virtual std::unique_ptr<TransformProcessor> MakeProcessorB() { return nullptr; }

    TransformProcessor* GetProcessorA() const { return processorA.get(); }

    TransformProcessor* GetProcessorB() const { return processorB.get(); }

    // Whether mode zero is used whatever the flag says.
    virtual bool UsesModeZero() const { return false; }

    ProcessingMode GetProcessingMode() const { return processingMode; }

    // The transform's own latency, besides its elements'. The caller must tell the element host of a change.
    void SetLatency(std::uint32_t frames) { latency = frames; }

    // Null without a delay.
    DelayBuffers* GetDelayBuffers() { return delayBuffers ? &*delayBuffers : nullptr; }

    // True once after each reset. [audio thread]
    bool TakeReset() { return std::exchange(resetPending, false); }

private:
    void ProcessBlock(std::uint32_t frames, float* const* channels) final {
        PreProcess(frames, channels);
        ProcessAudio(frames, channels);
        PostProcess(frames, channels);
    }

    void CreateProcessors();

    const std::optional<Delay> delay;
    std::optional<DelayBuffers> delayBuffers;
    std::unique_ptr<TransformProcessor> processorA, processorB;
    std::atomic<std::uint32_t> latency = 0;
    ProcessingMode processingMode = ProcessingMode::Zero;
    bool modeFlag = false;
    bool resetPending = true;
    Signal<> stateSave;
    Signal<> hostStarted;
    Signal<> setupDone;
};

} // namespace DSP
