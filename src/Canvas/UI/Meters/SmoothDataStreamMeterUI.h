// Turns the bursts in which a meter delivers audio into an even flow for a window's frames.
#pragma once

#include "Canvas/UI/Meters/MeterUI.h"
#include "Canvas/UI/Meters/SmoothDataStreamQueue.h"
#include "Canvas/UI/Swirlent/BacklogRateController.h"
#include "DSP/Meter/DataStreamResult.h"

namespace UI {

// Keeps a third of a second while the window is shown; what can't wait goes to onData. [main thread]
class SmoothDataStreamMeterUI final : private MeterUI<DSP::Meter::DataStreamResult> {
public:
    using StreamDataMap = SmoothDataStreamQueue::StreamDataMap;

    struct Settings {
        String name{}; // the window's property is "<name> Result Delegate"
        std::vector<String> streamNames{};
        float streamRate = 0; // frames a second
        std::function<void(StreamDataMap)> onData{};
    };

    SmoothDataStreamMeterUI(Window* meterWindow, Settings settings);

    // The audio before and after doesn't belong together.
    Connectable<>& GetStreamResetSignal() { return streamReset; }

    // What so much time is worth, at a rate that follows how much is waiting. Nothing at all when nothing
    // waits. Valid until the next result.
    StreamDataMap Read(float elapsedSeconds);

    std::uint32_t GetPendingFrames() const { return queue.GetPendingFrames(); }

private:
    void EnqueueData(const Batch& results);
    void OnResultProvidersChanged(std::vector<Provider*> providers) override;
    // Frames that are shown at once.
    std::uint32_t GetFramesPerChunk() const;

    Signal<> streamReset;
    Window* const window;
    SmoothDataStreamQueue queue;
    Swirlent::BacklogRateController rateController;
    const std::function<void(StreamDataMap)> onData;
};

} // namespace UI
