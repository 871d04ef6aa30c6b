// A host window without a window system: its frame paints into memory when the test asks for it.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"

#include <memory>
#include <utility>
#include <vector>

namespace UI {

class MemoryHostWindow final : public FakeHostWindow {
public:
    // Writes down what it is asked to bring to the screen.
    class RecordingContext final : public OffscreenMemoryDrawContext {
    public:
        using OffscreenMemoryDrawContext::OffscreenMemoryDrawContext;

        void FlushRects(std::span<const Rect> rects) override { flushed.assign(rects.begin(), rects.end()); }

        std::vector<Rect> flushed;
    };

    MemoryHostWindow(Canvas* windowCanvas, Size size, float scaleFactor = 1)
        : FakeHostWindow(windowCanvas, "Memory",
                         std::make_unique<Frame>(windowCanvas, Point(), Rect::At(Point(), size)), nullptr) {
        scale = scaleFactor;
        drawContext = std::make_unique<RecordingContext>("Memory");
    }

    ~MemoryHostWindow() override { frame->SetHostWindow(nullptr, nullptr); }

    // The engine must outlive the host window.
    void Open(Swirlent::SwirlentInterface* animationEngine = nullptr) {
        engine = animationEngine;
        frame->contentReady = true;
        frame->SetHostWindow(this, drawContext.get());
    }

    RecordingContext& GetContext() { return static_cast<RecordingContext&>(*drawContext); }

    // Passes of the view until nothing is left to do, but no more than a few.
    void Paint() {
        for (int pass = 0; pass < 5 && std::exchange(wantsRedraw, false); ++pass)
            frame->RenderInvalidRegions(true);
    }

    std::vector<std::uint32_t> GetPicture() {
        Paint();
        const auto bitmap = GetContext().CreateCompatibleBitmap();
        return {bitmap->pixels.get(), bitmap->pixels.get() + bitmap->width * bitmap->height};
    }

    void InvalidateRect(const Rect&) override { wantsRedraw = true; }

    void RequestRedraw() override { wantsRedraw = true; }

    bool wantsRedraw = false;
};

} // namespace UI
