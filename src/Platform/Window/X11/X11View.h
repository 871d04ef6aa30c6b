// A window on the X server: one of the program's own, or a child of the host's.
#pragma once

#include "Platform/Window/DirtyRegion.h"
#include "Platform/Window/View.h"
#include "Platform/Window/WindowSpec.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Platform::X11 {

class X11Desktop;

class X11View final : public View {
public:
    // Without a host's window it is one of our own.
    X11View(X11Desktop& itsDesktop, ViewClient& itsClient, const WindowSpec& itsSpec,
            WindowID hostWindow = 0);
    ~X11View() override;

    WindowID GetWindow() const { return window; }

    // Whether the window manager looks after it.
    bool IsManaged() const { return hostWindow == 0 && !spec.borderless; }

    bool IsPopup() const { return popup; }

    bool IsVisible() const { return visible; }

    // The window that the window manager knows.
    WindowID GetTopLevel();

    // The host may have moved the view into another window since.
    void ForgetTopLevel() { topLevel = 0; }

    // The window that has the keyboard focus when the view has the keys.
    WindowID GetKeyWindow();

    bool HasWindow(WindowID id) const { return id == window || (id != 0 && id == keyWindow); }

    // The window of the view that this one belongs to, which may be gone; 0 for none.
    WindowID GetOwnerWindow() const { return ownerWindow; }

    ViewClient& GetClient() { return client; }

    bool IsInHost() const { return hostWindow != 0; }

    bool CanTakeKeys() const { return window != 0 && !spec.ignoresInput; }

    // False for what the client left to the host. The view may be dead afterwards.
    bool Deliver(const Input& input);

    // Shown, but the server hasn't heard of it.
    bool IsOpening() const { return window != 0 && visible && !mapped; }

    // A list that the user has chosen from: it goes once the button is released.
    bool IsLeaving() const { return window != 0 && mapped && !visible; }

    void Unmap();

    bool NeedsPaint() const;
    void Paint();
    void InvalidateAll();

    // The screen's pixel at the view's upper left, as an event reported it.
    void NoteOrigin(Point pixels);

    void ForgetOrigin() { isOriginKnown = false; }

    // The view's own point that shows this pixel of the screen. Where a point isn't whole pixels, subtracting
    // two points on the screen may give the one beside it.
    Point GetPoint(Point pixelOnScreen) const;

    void OnExposed(Rect pixels, bool isLast);
    void OnConfigured(const Event& event);
    void OnScaleChanged();
    void OnStateChanged();
    void OnDestroyed();

    using View::GetLife;
    using View::IgnoreReleaseOf;
    using View::TakeKeyHeir;

    void SetRect(Rect newRect) override;

    Rect GetRect() const override { return spec.rect; }

    Rect GetRectOnScreen() const override;
    void Invalidate(Rect rect) override;
    void Show(bool show) override;
    void SetCursor(const Cursor& newCursor) override;
    void TakeKeys() override;
    bool HasKeys() const override;
    float GetScale() const override;
    std::optional<float> GetRefreshRate() const override;

    std::uintptr_t GetNativeHandle() const override;

    DragResult Drag(const DragSpec& drag) override;

    void SetTitle(const std::string& title) override;
    std::string GetTitle() override;
    void SetLimits(std::optional<Size> smallest, std::optional<Size> largest) override;
    void SetOwner(View* owner) override;
    void SetOpacity(float opacity) override;
    void MakePopup() override;
    void Raise() override;
    void Lower() override;
    void Minimize(bool minimize) override;
    void Maximize(bool maximize) override;

    bool IsMaximized() const override { return maximized; }

    void SetFullScreen(bool full) override;

    bool IsFullScreen() const override { return fullScreen; }

private:
    // Limits a size to what the server takes.
    static std::uint32_t ClampSize(int pixels);

    void Create();
    void AskOrigin() const;
    // Writes the scale, in quarters, to a property of the window, for whoever places it in the host's.
    void TellScale() const;
    void CreateKeyWindow();
    void DestroyKeyWindow();
    void DescribeToManager();
    void SetSizeHints();
    void SetState(bool set, Atom first, Atom second);
    void Stack(bool above);
    void Map(const Pixels& pixels);
    void PaintAtOnce(const Pixels& pixels, std::span<const Rect> rects);
    void FreeBuffer();
    // Brings a part of the buffer up to date.
    void SendNews(const Pixels& pixels, const Rect& part);
    // The smallest rectangle with all that the buffer doesn't show yet, which counts as sent from now on.
    Rect TakeNews(const Pixels& pixels, const Rect& part);
    void PutPixels(const Pixels& pixels, const Rect& part) const;

    X11Desktop& desktop;
    ViewClient& client;
    WindowSpec spec; // with the current place, title and limits
    const WindowID hostWindow;
    WindowID window = 0;
    WindowID topLevel = 0;
    WindowID ownerWindow = 0;
    WindowID keyWindow = 0; // inside the host's, in a host
    WindowID keyWindowParent = 0;
    std::uint32_t graphics = 0;
    std::uint32_t buffer = 0; // a pixmap like the window
    Size bufferSize;
    std::vector<std::uint32_t> sent; // the buffer's pixels
    DirtyRegion dirty;
    Cursor cursor;
    std::uint32_t rectRequest = 0; // earlier events have an older place
    mutable Point origin;          // in pixels of the screen
    mutable bool isOriginKnown = false;
    bool visible = false;
    bool mapped = false;
    bool hasBackground = false; // shown by the server until the first expose event
    bool isBackgroundOld = false;
    bool wantsFocus = false; // once it is mapped
    bool popup = false;
    bool maximized = false;
    bool fullScreen = false;
};

} // namespace Platform::X11
