/*
 * Carries audio from the meter's results through a queue to the window, which reads it by elapsed
 * time. The rate of reading follows the backlog, so bursts come out evenly. While the window is
 * hidden nobody needs to wait for a picture, so EnqueueData flushes and the queue hands chunks to
 * onData instead.
 */
#include "Canvas/UI/Meters/SmoothDataStreamMeterUI.h"

#include "Canvas/UI/Swirlent/SwirlentInterface.h"

#include <cmath>
#include <limits>

namespace UI {

namespace {

constexpr float KeptSeconds = 0.3F, WantedSeconds = 0.05F, UsualFrameRate = 30;

// Rounds to the nearest frame. Negative values and NaN fail the comparison and give 0, and the cap
// keeps the cast within 32 bits.
std::uint32_t ToFrames(float value) {
    return value > 0 ? static_cast<std::uint32_t>(std::min(value + 0.5F, 1e9F)) : 0;
}

} // namespace

SmoothDataStreamMeterUI::SmoothDataStreamMeterUI(Window* meterWindow, Settings settings)
    : MeterUI(meterWindow, {settings.name}, StorageMode::Store,
              {.onResultsReceived = [this](const Batch& results, Channel) { EnqueueData(results); }}),
      window(meterWindow),
      queue({ToFrames(settings.streamRate * KeptSeconds), std::move(settings.streamNames)}),
      rateController({.isProducer = false}, settings.streamRate),
      onData(std::move(settings.onData)) {}

std::uint32_t SmoothDataStreamMeterUI::GetFramesPerChunk() const {
    float frameRate = UsualFrameRate;
    if (const auto* const engine = window->GetFrame()->GetSwirlent())
        if (const float rate = engine->GetAnimationFrameRate(); std::isfinite(rate) && rate > 0)
            frameRate = rate;
    return ToFrames(rateController.GetRate() / frameRate);
}

void SmoothDataStreamMeterUI::EnqueueData(const Batch& results) {
    // GetFramesPerChunk uses the frame without a test of its own, so this has to come first.
    if (!window->GetFrame())
        return;
    const bool isVisible = IsEffectivelyVisible();
    const std::uint32_t startThreshold = isVisible ? ToFrames(WantedSeconds * rateController.GetRate()) : 0;
    const std::uint32_t framesPerChunk = GetFramesPerChunk();
    const auto emit = [this](StreamDataMap data) {
        if (onData)
            onData(std::move(data));
    };
    // The try is inside the loop so that one unsuitable result doesn't cost the others.
    for (const auto* const result : results)
        try {
            queue.Push(result->GetNamedViews(), !isVisible, startThreshold, framesPerChunk, emit);
        } catch (const std::out_of_range&) { // missing streams, perhaps from an instance of another version
        }
}

void SmoothDataStreamMeterUI::OnResultProvidersChanged(std::vector<Provider*>) {
    // Reading without using the result discards what waits, before listeners of the reset can ask
    // for it.
    queue.Read(queue.GetPendingFrames());
    rateController.Restart();
    streamReset();
}

SmoothDataStreamMeterUI::StreamDataMap SmoothDataStreamMeterUI::Read(float elapsedSeconds) {
    const std::uint32_t pending = queue.GetPendingFrames();
    if (pending == 0)
        return {};
    rateController.Update(pending);
    // At a rate of 48000, a sixtieth of a second gives 800 frames.
    return queue.Read(ToFrames(elapsedSeconds * rateController.GetRate()));
}

} // namespace UI
