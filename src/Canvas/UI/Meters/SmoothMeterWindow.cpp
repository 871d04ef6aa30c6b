/*
 * Decides for each animation frame whether to draw or just to take in the audio. It reads the
 * stream once per frame, then compares size, scale and redraw requests with the last picture.
 * Derived classes get the audio through ConsumeData or DrawFrameWithData, never both from here.
 */
#include "Canvas/UI/Meters/SmoothMeterWindow.h"

#include "Canvas/UI/Graphics/MemoryDrawContext.h"

namespace UI {

SmoothMeterWindow::SmoothMeterWindow(Frame* windowFrame, Window* windowParent, String windowName,
                                     Options options)
    : SmoothAnimationWindow(windowFrame, windowParent, std::move(windowName)),
      dataStreamMeter(this, {"Meter Data Stream", std::move(options.streamNames), options.sampleRate,
                             [this](StreamDataMap data) { ConsumeData(std::move(data)); }}) {
    // Hiding requests a picture for the next showing. The |= keeps that request when the window is
    // shown again.
    GetEffectiveVisibilitySignal().Connect(*this, [this](bool isShown) { redrawRequested |= !isShown; });
    dataStreamMeter.GetStreamResetSignal().Connect(*this, [this] {
        OnDataStreamReset();
        RequestRedraw();
    });
}

SmoothAnimationWindow::FrameUpdate SmoothMeterWindow::DrawAnimationFrame(OffscreenMemoryDrawContext& context,
                                                                         float elapsed, SkipFrameHint hint) {
    StreamDataMap data = dataStreamMeter.Read(elapsed);
    const Drawn wanted{GetRect().GetSize(), context.GetScaleFactor()};
    const bool isOutdated = redrawRequested || lastDrawn != wanted, hasData = !data.empty();
    if (!isOutdated && !(hasData && hint == SkipFrameHint::Draw)) {
        if (hasData)
            ConsumeData(std::move(data));
        return {};
    }
    // Both are stored before drawing, so a request made while drawing survives for the next frame.
    lastDrawn = wanted;
    redrawRequested = false;
    return hasData ? DrawFrameWithData(context, std::move(data)) : DrawFrame(context);
}

} // namespace UI
