// A host window without a window system: its frame paints into memory when the test asks for it.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Native/HostWindow.h"

#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace UI {

class MemoryHostWindow final : public Native::HostWindow {
public:
    // Writes down what it is asked to bring to the screen.
    class RecordingContext final : public OffscreenMemoryDrawContext {
    public:
        using OffscreenMemoryDrawContext::OffscreenMemoryDrawContext;

        void FlushRects(std::span<const Rect> rects) override { flushed.assign(rects.begin(), rects.end()); }

        std::vector<Rect> flushed;
    };

    MemoryHostWindow(Canvas* windowCanvas, Size size, float scale = 1)
        : HostWindow(windowCanvas, "Memory",
                     std::make_unique<Frame>(windowCanvas, Point(), Rect::At(Point(), size)), nullptr),
          scaleFactor(scale) {
        drawContext = std::make_unique<RecordingContext>("Memory");
    }

    ~MemoryHostWindow() override { frame->SetHostWindow(nullptr, nullptr); }

    // The engine outlives the host window.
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

    float scaleFactor;
    bool wantsRedraw = false;

    float GetScaleFactor() const override { return scaleFactor; }

    void InvalidateRect(const Rect&) override { wantsRedraw = true; }

    void RequestRedraw() override { wantsRedraw = true; }

    Swirlent::SwirlentInterface* GetSwirlentInterface() const override { return engine; }

    // What needs a screen.
    void DetachNativeWindow() override {}

    void Close() override {}

    void SetResizable(bool, bool) override {}

    void SetWindowRect(int, int, int, int) override {}

    Rect GetNativeWindowRect() const override { return {}; }

    Point GetPosition() const override { return {}; }

    void Show(bool) override {}

    void Hide() override {}

    void BringToFront(bool, bool) override {}

    void SendToBack(bool, bool) override {}

    void OrderFront() override {}

    bool IsMaximized() const override { return false; }

    void SetMaximized(bool) override {}

    void Minimize() override {}

    void Unminimize() override {}

    bool IsFullScreen() const override { return false; }

    void ToggleFullScreen() override {}

    bool IsMainWindow() const override { return true; }

    String GetTitle() const override { return ""; }

    void SetTitle(const String&, bool) override {}

    void SetRepresentedFile(const FilePath&) override {}

    void SetOwnerView(void*) override {}

    std::optional<float> GetRefreshRate() const override { return {}; }

    bool IsMouseInside() const override { return false; }

    void AcceptFileDrops() override {}

    void SetDragTypes(const std::set<String>&) override {}

    void StartDrag(DragSource&) override {}

    void DragFile(const String&, Point, const Native::DIBSection&, Point) override {}

private:
    void create(void*, const String&) override {}

    void destroy(bool) override {}

    void updateClientRect() override {}

    Swirlent::SwirlentInterface* engine = nullptr;
};

} // namespace UI
