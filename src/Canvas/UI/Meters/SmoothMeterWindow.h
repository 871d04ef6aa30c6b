// Base of meters that draw a new picture for each frame from the audio that has come since.
#pragma once

#include "Canvas/UI/Meters/SmoothDataStreamMeterUI.h"
#include "Canvas/UI/SmoothAnimationWindow.h"

#include <optional>
#include <vector>

namespace UI {

// The property "Meter Data Stream Result Delegate" names the meter that streams the audio. [main thread]
class SmoothMeterWindow : public SmoothAnimationWindow {
public:
    using StreamDataMap = SmoothDataStreamMeterUI::StreamDataMap;

    struct Options {
        float sampleRate = 0;
        std::vector<String> streamNames{};
    };

    SmoothMeterWindow(Frame* windowFrame, Window* windowParent, String windowName, Options options);

    // New audio is always taken in, but drawn only when the frame asks for it or the last picture is out of
    // date.
    FrameUpdate DrawAnimationFrame(OffscreenMemoryDrawContext& context, float elapsed,
                                   SkipFrameHint hint) final;

protected:
    // The audio is valid only during the call. Pictures are always complete.
    virtual FrameUpdate DrawFrameWithData(OffscreenMemoryDrawContext& context, StreamDataMap data) = 0;
    virtual void ConsumeData(StreamDataMap data) = 0;
    virtual FrameUpdate DrawFrame(OffscreenMemoryDrawContext& context) = 0;

    // Called when the audio that follows doesn't continue what came before.
    virtual void OnDataStreamReset() {}

    // Makes sure that the next frame is drawn, even without new audio.
    void RequestRedraw() { redrawRequested = true; }

private:
    struct Drawn {
        Size size;
        float scale;

        friend bool operator==(const Drawn&, const Drawn&) = default;
    };

    bool redrawRequested = false;
    SmoothDataStreamMeterUI dataStreamMeter;
    std::optional<Drawn> lastDrawn;
};

} // namespace UI
