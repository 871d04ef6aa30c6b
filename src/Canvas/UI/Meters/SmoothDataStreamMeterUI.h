// Turns the bursts in which a meter delivers audio into an even flow for a window's frames.
#pragma once

#include "Canvas/UI/Meters/MeterUI.h"
#include "Canvas/UI/Meters/SmoothDataStreamQueue.h"
#include "Canvas/UI/Swirlent/BacklogRateController.h"
#include "DSP/Meter/DataStreamResult.h"

namespace UI {

// Keeps up to 0.3 seconds of audio while the window is shown; what can't wait goes to onData. [main thread]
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

    // Emitted when the audio that follows doesn't continue what came before.
    Connectable<>& GetStreamResetSignal() { return streamReset; }

    // Returns the audio for this much time, at a rate that adapts to how much is waiting. An empty map if
    // nothing is waiting. Valid until the next result.
    StreamDataMap Read(float elapsedSeconds);

    std::uint32_t GetPendingFrames() const { return queue.GetPendingFrames(); }

private:
    void EnqueueData(const Batch& results);
    void OnResultProvidersChanged(std::vector<Provider*> providers) override;
    // Frames of audio for each picture.
    std::uint32_t GetFramesPerChunk() const;

    Signal<> streamReset;
    Window* const window;
    SmoothDataStreamQueue queue;
    Swirlent::BacklogRateController rateController;
    const std::function<void(StreamDataMap)> onData;
};

} // namespace UI
