// A view of the desktop without a screen, with what its user can do to it.
#pragma once

#include "Platform/Window/DirtyRegion.h"
#include "Platform/Window/MemoryDesktop.h"
#include "Platform/Window/View.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Platform {

// The functions for the test return at once when the view dies under them.
class MemoryView final : public View {
public:
    struct Picture {
        int width = 0;
        int height = 0;
        std::vector<std::uint32_t> pixels{};

        // 0xFFRRGGBB.
        std::uint32_t GetPixel(int x, int y) const { return pixels.at(std::size_t(y) * width + x); }
    };

    MemoryView(MemoryDesktop& itsDesktop, ViewClient& itsClient, const WindowSpec& itsSpec, bool isInHost);
    ~MemoryView() override;

    // User actions. Points are in the view; keys are pressed and released. True when the client took it.
    bool Send(Input input);
    bool Click(Point at, std::uint32_t flags = 0);
    bool DoubleClick(Point at, std::uint32_t flags = 0);
    void Drag(Point from, Point to, std::uint32_t flags = 0); // with one stop half-way
    bool Scroll(Point at, float dy, std::uint32_t flags = 0);
    bool Press(char16_t character, std::uint32_t flags = 0);
    void Type(const std::string& text);

    std::uint32_t DragOver(Point at, const Pasteboard::Contents& contents,
                           std::uint32_t operations = DragOperations::Copy);
    void DragLeave();
    bool Drop(Point at, const Pasteboard::Contents& contents,
              std::uint32_t operations = DragOperations::Copy);

    void ChangeRect(Rect newRect); // kept within the limits
    bool Close();                  // false when the client refuses
    void Destroy();                // as a host does that closes its window first

    // What is on the screen, after everything invalid has been painted.
    const Picture& GetPicture();

    bool IsInvalid() const { return !dirty.IsEmpty(); }

    const WindowSpec& GetSpec() const { return spec; } // with all later changes

    bool IsInHost() const { return inHost; }

    bool IsVisible() const { return visible; }

    bool IsPopup() const { return popup; }

    float GetOpacity() const { return opacity; }

    const Cursor& GetCursor() const { return cursor; }

    // Keys that the client left to the host.
    const std::vector<Input>& GetHostKeys() const { return hostKeys; }

    void SetRect(Rect rect) override;

    Rect GetRect() const override { return spec.rect; }

    Rect GetRectOnScreen() const override;

    void Invalidate(Rect rect) override { dirty.Add(rect); }

    void Show(bool show) override;

    void SetCursor(const Cursor& newCursor) override { cursor = newCursor; }

    void TakeKeys() override;
    bool HasKeys() const override;

    float GetScale() const override { return desktop.scale; }

    std::optional<float> GetRefreshRate() const override { return 60.f; }

    std::uintptr_t GetNativeHandle() const override { return reinterpret_cast<std::uintptr_t>(this); }

    DragResult Drag(const DragSpec& drag) override;

    void SetTitle(const std::string& title) override { spec.title = title; }

    std::string GetTitle() override { return spec.title; }

    void SetLimits(std::optional<Size> smallest, std::optional<Size> largest) override;

    void SetOwner(View* owner) override { spec.owner = owner; }

    void SetOpacity(float newOpacity) override { opacity = newOpacity; }

    void MakePopup() override { popup = true; }

    void Raise() override;
    void Lower() override;

    void Minimize(bool) override {}

    void Maximize(bool maximize) override { maximized = maximize; }

    bool IsMaximized() const override { return maximized; }

    void SetFullScreen(bool full) override;

    bool IsFullScreen() const override { return fullScreen; }

private:
    friend class MemoryDesktop;

    Rect GetBounds() const { return {0, 0, spec.rect.width, spec.rect.height}; }

    Point GetOnScreen(Point at) const;

    bool CanTakeInput() const { return !destroyed && !spec.ignoresInput; }

    MemoryDesktop& desktop;
    ViewClient& client;
    WindowSpec spec;
    const bool inHost;
    bool visible = false;
    bool popup = false;
    bool maximized = false;
    bool fullScreen = false;
    bool destroyed = false;
    float opacity = 1;
    Cursor cursor;
    DirtyRegion dirty;
    Picture picture;
    std::vector<Input> hostKeys;
};

} // namespace Platform
