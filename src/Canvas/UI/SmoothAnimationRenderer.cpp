/*
 * Collects one map of layer changes for each frame of the compositor. Overlay windows draw into
 * their own pixel buffers, from which whole pictures or cut-out regions are taken, while OpenGL
 * windows only hand over a function to be called later. The time this takes is averaged and sets
 * the length of a cycle, in which the first frame asks for new pictures and the others let windows
 * skip costly work.
 */
#include "Canvas/UI/SmoothAnimationRenderer.h"

#include "Canvas/UI/CustomOpenGLWindowBase.h"
#include "Canvas/UI/OverlayWindowData.h"
#include "Canvas/UI/SmoothAnimationWindow.h"
#include "Canvas/UI/Swirlent/LayerPixels.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cmath>
#include <utility>

namespace UI {

namespace {

// About 0.0083, the part of the distance to a new measurement that the average moves each time.
constexpr float Smoothing = std::bit_cast<float>(0x3C07F74Du); // over 120 frames
constexpr int FramesBetweenChoices = 300, LongestCycle = 6;
constexpr float LargestShare = 0.3f; // of the time that drawing may take

using FrameUpdate = SmoothAnimationWindow::FrameUpdate;

bool IsWholePicture(const FrameUpdate& update, Size size) {
    return update.regions.size() == 1 && update.origin == Point() && update.regions[0].source == Point() &&
           update.regions[0].destination == Point() && update.regions[0].size == size;
}

Swirlent::LayerContentVariant GetContent(const FrameUpdate& update, const Native::DIBSection& pixels) {
    if (IsWholePicture(update, pixels.GetSize()))
        return Swirlent::MakePixelBuffer(pixels);
    Swirlent::PartialUpdate content;
    for (const FrameUpdate::Region& region : update.regions)
        content.regions.push_back(
            Swirlent::CutOutRegion(pixels, Rect::At(region.source, region.size), region.destination));
    content.origin = update.origin;
    return content;
}

} // namespace

Swirlent::LayerMap Frame::SmoothAnimationRenderer::RenderFrame(float elapsed) {
    index = (index + 1) % cycle;
    // Stops at zero, because the choice has to wait for the next first frame of a cycle.
    framesUntilChoice = std::max(framesUntilChoice - 1, 0);
    const auto hint = index == 0 ? SmoothAnimationWindow::SkipFrameHint::Draw
                                 : SmoothAnimationWindow::SkipFrameHint::Between;
    const auto start = std::chrono::steady_clock::now();

    Swirlent::LayerMap layers;
    frame.ForEachOverlay([&](const OverlayWindow* window, OverlayWindowData& data) {
        const auto pixels = data.animationContext.GetPixelBuffer();
        if (!data.smoothAnimationWindow || !data.animationLayer || !pixels || !pixels->HasPixels())
            return;
        const auto id = data.animationLayer->GetId();
        // Comes before the test for visibility, so a hidden window's layer gets its empty picture
        // too, and gets it once.
        if (std::exchange(data.needsEmptyPicture, false)) {
            pixels->Clear();
            layers[id].content = Swirlent::MakePixelBuffer(*pixels);
            data.smoothAnimationWindow->OnLayerCleared();
        } else if (window->IsEffectivelyVisible()) {
            const FrameUpdate update =
                data.smoothAnimationWindow->DrawAnimationFrame(data.animationContext, elapsed, hint);
            // An origin without regions is enough: the layer then scrolls over pixels it already
            // has. With neither, the layer stays out of the map.
            if (!update.regions.empty() || update.origin)
                layers[id].content = GetContent(update, *pixels);
        }
    });
    AddOpenGLFrames(layers);

    // Frames in between may be cheap and would pull the average down. As the cycle changes only
    // here, at index 0, the index stays below it.
    if (index == 0) {
        const std::chrono::duration<float> time = std::chrono::steady_clock::now() - start;
        // The first measurement becomes the average itself, which would otherwise climb slowly
        // from zero.
        if (!std::exchange(measured, true))
            averageTime = time.count();
        averageTime += (time.count() - averageTime) * Smoothing;
        if (framesUntilChoice == 0)
            ChooseCycle();
    }
    return layers;
}

void Frame::SmoothAnimationRenderer::AddOpenGLFrames(Swirlent::LayerMap& layers) {
    const float scale = frame.GetScaleFactor();
    for (const auto& [window, data] : frame.openGLWindows) {
        if (!data->layer || (!data->setUp && !window->IsEffectivelyVisible()))
            continue;
        const Size size = window->GetRect().GetSize(), pixels = size.Scaled(scale);
        Swirlent::CustomOpenGLFrame content{[] {}, static_cast<float>(pixels.m_xWidth),
                                            static_cast<float>(pixels.m_yHeight)};
        // The first picture after a set-up draws nothing, even for a hidden window. Later ones
        // capture size and scale by value, since the function runs after this loop is gone.
        if (!std::exchange(data->setUp, false))
            content.draw = [draw = window->GetDrawFunction(), size, scale] { draw(size, scale); };
        layers[data->layer->GetId()].content = std::move(content);
    }
}

// At 60 frames per second and an average of 0.012 s, drawing would take 0.72 of the time; divided
// by 0.3 that is 2.4, so every third frame draws. Below 5 ms the cycle is 1.
void Frame::SmoothAnimationRenderer::ChooseCycle() {
    framesUntilChoice = FramesBetweenChoices;
    cycle = static_cast<int>(
        std::min<float>(std::ceil(std::max(averageTime * displayRate / LargestShare, 1.f)), LongestCycle));
}

} // namespace UI
