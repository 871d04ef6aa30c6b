// A transform that announces what the host does, and processes a block in three stages.
#pragma once

#include "DSP/Set/Transform/TransformBase.h"
#include "VyxBase/Util/Object.h"

namespace DSP {

class StudioTransformBase : public Object, public TransformBase {
public:
    Connectable<>& GetStateSaveSignal() { return stateSave; }

    Connectable<>& GetHostStartedSignal() { return hostStarted; }

    Connectable<>& GetSetupDoneSignal() { return setupDone; }

    void OnHostStarted() override { hostStarted(); }

    void OnBeforeStateSave() override { stateSave(); }

protected:
    // Overrides begin with this one.
    void Setup(ChannelConfig config, float sampleRate) override;

    explicit StudioTransformBase(std::vector<String> paramLists)
        : Object("Studio Transform Base"), TransformBase(std::move(paramLists)) {}

    virtual void PreProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {}

    virtual void ProcessAudio(std::uint32_t frames, float* const* channels) = 0;

    virtual void PostProcess([[maybe_unused]] std::uint32_t frames, [[maybe_unused]] float* const* channels) {
    }

private:
    void ProcessBlock(std::uint32_t frames, float* const* channels) final {
        PreProcess(frames, channels);
        ProcessAudio(frames, channels);
        PostProcess(frames, channels);
    }

    Signal<> stateSave;
    Signal<> hostStarted;
    Signal<> setupDone;
};

} // namespace DSP
