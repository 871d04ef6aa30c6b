// The root of one tree of windows: gives them their input, keeps focus and capture, and paints what is
// invalid.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/KeyValueCoding.h"
#include "VyxBase/Util/Object.h"
#include "VyxBase/Util/Signal.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace Command {
class CommandInvocation;
}

namespace Fennick {
class CanFocus;
}

namespace Swirlent {
class SwirlentInterface;
}

namespace UI {

class ActiveDialog;
class Canvas;
class ContextMenu;
class CustomOpenGLWindowBase;
class DrawContext;
class FocusIndicatorBase;
class FrameDesign;
class OverlayWindow;
class SmoothAnimationWindow;
class Window;
class WindowAnimator;
struct DIBits;

namespace Native {
class AccessibilityServerRoot;
class DragInfo;
class HostWindow;
} // namespace Native

// Owned by a host window, or by the canvas when nothing shows it. Any signal and any hook of a window may
// delete the frame. [main thread]
class Frame : public Object, public Controller::KeyValueCoding {
public:
    Frame(Canvas* frameCanvas, Point frameContentOffset, const Rect& frameRectangle);
    // Deletes the top-level windows that it owns; the others live on without a frame.
    ~Frame() override;

    Canvas* GetCanvas() const { return canvas; }

    // The host window's native view and what it paints on; null for both unbinds the frame.
    void SetHostWindow(void* view, DrawContext* context);
    void SetFrameRectFromHost(const Rect& newRect);

    void* GetNativeView() const { return nativeView; }

    DrawContext* GetDrawContext() const { return drawContext; }

    const Rect& GetFrameRect() const { return frameRect; }

    Size GetSize() const { return size; }

    // The frame's position in the native view.
    Point GetContentOffset() const { return contentOffset; }

    void SetContentOffset(Point offset);

    // Added to frame coordinates, gives those of the context that is being drawn into.
    Point GetDrawingOffset() const { return drawingOffset; }

    // The host window's, 1 without one.
    float GetScaleFactor() const;

    // Commands and key paths are the canvas's.
    virtual bool ExecuteCommand(const Command::CommandInvocation& invocation);
    bool ExecuteCommand(const String& command, Window* subject = nullptr);
    Controller::KVCAny ValueForKey(std::string_view key) override;
    std::set<String> GetKeys() const override;

    // Top-level windows, back to front; while the frame is being destroyed some may be null.
    const std::vector<Window*>& GetTopLevelWindows() const { return topLevelWindows; }

    Window* FindTopLevelWindowByName(const String& name) const;

    // The window that fills the frame. The first one stays until it is set to null.
    Window* GetRootWindow() const { return rootWindow; }

    void SetRootWindow(Window* window);

    // Focus.
    Window* GetFocusWindow() const { return focusWindow; }

    // Also while the native window isn't the active one: what gets the focus when it is again.
    Window* GetLastingFocusWindow() const { return focusWindow ? focusWindow : deferredFocusWindow; }

    void SetFocus(Window* window);

    // The native window is the active one, or isn't any longer: the focus comes and goes with that.
    void OnBecameKey();
    void OnResignedKey();

    // Whether the keyboard was used a short time ago.
    bool IsFocusRingShown() const { return focusRingSince.has_value(); }

    // Whether the user last pressed a key that a control took, not the mouse.
    bool IsUsedByKeys() const { return usedByKeys; }

    // Whether Tab is moving the focus just now.
    bool IsTabMoving() const { return tabMoves; }

    void ShowFocusRing();
    void SetFocusRingHidden(bool hidden); // while a text field has the keys; nests
    void UpdateFocusIndicator(bool immediate = false);

    FocusIndicatorBase* GetFocusIndicator() const { return focusIndicator; }

    // The window that receives all mouse messages. A window that loses the capture, rather than releasing it,
    // gets an OnMouseUp with InputFlag::Cancelled.
    Window* GetCaptureWindow() const { return captureWindow; }

    void SetCapture(Window* window);
    void CancelCapture();

    // For the window that has the capture.
    void ReleaseCapture() { captureWindow = nullptr; }

    // Called at every tick of the canvas's update timer.
    void Tick();

    WindowAnimator& GetAnimator() { return *animator; }

    // Messages from the native view. A viewPoint is in its coordinates, any other point in the frame's. False
    // leaves a key to the host.
    bool deliverMouseMessageToPoint(MouseMessage message, Point viewPoint, unsigned flags, float deltaX = 0,
                                    float deltaY = 0);
    void deliverMouseEntered();
    // The hover is brought up to date when it is due; leaving counts as being over no window.
    void deliverMouseExited(Point point, unsigned flags, bool leaving);
    void OnMouseLeftView(Point point, unsigned flags);
    // Called after windows have moved under the mouse.
    void UpdateHover(Point mouse);
    bool deliverKeyMessage(bool keyUp, unsigned keyCode, char character, unsigned flags, bool repeat);
    // Whether a window has the drag, and what a drop would do there.
    bool deliverDragEnter(Point point, Native::DragInfo& drag, unsigned& operation);
    bool deliverDragUpdate(Point point, Native::DragInfo& drag, unsigned& operation);
    // Whether a window had the drag.
    bool deliverDragLeave();
    // Whether the window that has the drag took the drop.
    bool deliverDrop(Point point, Native::DragInfo& drag);

    bool IsMouseInside() const { return mouseInside; }

    // Sees every mouse message before any window; true ends the delivery.
    virtual bool PreTranslateMouseMessage(MouseMessage, Point, unsigned /*flags*/, float /*deltaX*/,
                                          float /*deltaY*/) {
        return false;
    }

    // Walks the visible and enabled windows under a point, the front ones first. True from either call
    // ends the walk.
    class WindowVisitor {
    public:
        virtual bool VisitBefore(Window&) { return false; } // before the window's children

        virtual bool VisitAfter(Window&) = 0;

    protected:
        ~WindowVisitor() = default;
    };

    // A visitor made of functions, of which the second may be empty.
    class FunctionWindowVisitor final : public WindowVisitor {
    public:
        using Function = std::function<bool(Window&)>;

        explicit FunctionWindowVisitor(Function afterChildren, Function beforeChildren = {})
            : after(std::move(afterChildren)), before(std::move(beforeChildren)) {}

        bool VisitBefore(Window& window) override { return before && before(window); }

        bool VisitAfter(Window& window) override { return after(window); }

    private:
        const Function after, before;
    };

    bool IsPointInVisibleWindow(Point point, WindowVisitor& visitor);
    // The window whose cursor shows at the point.
    Window* FindCursorWindow(Point point);
    // The innermost window at the point that accepts one of the types.
    static Window* FindDropTarget(Window* window, const std::set<String>& types, Point point);

    // The frame's own layout file.
    bool SaveLayout();
    bool ReloadLayout();

    // The design mode, when there is one.
    FrameDesign* GetDesign() const { return design.get(); }

    bool IsDesignActive() const;
    // Keeps design mode out of the frame, as in tool windows.
    void SetDesignSuppressed(bool suppress);

    Native::AccessibilityServerRoot* GetAccessibilityRoot() const { return accessibilityRoot.get(); }

    void SetAccessibilityRoot(std::unique_ptr<Native::AccessibilityServerRoot> root);

    // Painting. A window that is given decides whether the area belongs to an overlay.
    void InvalidateRect(Window* window, const Rect& area, bool requestRedraw);
    // Called by the native view, or by others who need the pixels now.
    void RenderInvalidRegions(bool fromView);
    void RenderNow(const Rect& area);

    // What the next pass repaints; the rectangles may overlap.
    const std::vector<Rect>& GetInvalidRegion() const { return invalidRegion; }

    struct OverlayWindowData;
    struct OpenGLWindowData;
    class SmoothAnimationRenderer;
    void RegisterOverlayWindow(OverlayWindow* window);
    void RegisterSmoothAnimationWindow(SmoothAnimationWindow* window);
    void RegisterOpenGLWindow(CustomOpenGLWindowBase* window);
    OverlayWindowData* FindOverlayRegistration(OverlayWindow* window);

    Connectable<>& GetDialogChangedSignal() { return dialogChangedSignal; }

    // Emitted before Tab moves the focus; true with Shift.
    Connectable<bool>& GetTabSignal() { return tabSignal; }

    Connectable<Window*>& GetFocusChangedSignal() { return focusChangedSignal; }

    Connectable<>& GetRectChangedSignal() { return rectChangedSignal; }

    Connectable<>& GetFrameRateChangedSignal() { return frameRateChangedSignal; }

    // Null while the frame has no native view.
    Swirlent::SwirlentInterface* GetSwirlent() const { return swirlent; }

    // Set by a dialog as it opens; Dialog::Base sets null when it has closed.
    ActiveDialog* GetActiveDialog() const { return activeDialog; }

    void SetActiveDialog(ActiveDialog* dialog);

    // Set freely by the frame's owner and its windows.
    Native::HostWindow* hostWindow = nullptr;
    bool contentReady = false; // nothing is painted until it is true
    bool inputEnabled = true;
    unsigned inputBlockCount = 0; // mouse and keys are ignored while it isn't 0
    bool classicTabOrder = true;  // Tab walks the list, otherwise it asks the windows
    std::vector<Window*> tabOrder;
    std::optional<unsigned> focusRingTimeout = 3000; // in ms; without one the ring stays
    String layoutKey{""};
    ContextMenu* contextMenu = nullptr; // for all controls of the frame; may be null
    std::array<unsigned, 8> colorTable{0xFF000000, 0xFFFFFFFF, 0, 0, 0, 0, 0xFFFFFFFF, 0};
    std::optional<unsigned> backgroundColor = 0xFF000000;
    std::shared_ptr<DIBits> backgroundImage;

private:
    friend class Window; // registers itself

    // Top-level windows; the focus indicator stays in front of all others.
    void AddTopLevelWindow(Window* window);
    void KeepFocusIndicatorInFront();
    void UpdateWindowDragTypes(Window* window);
    void HandOverDragTypes();
    // Clears every reference to a window that is destroyed or leaves the frame.
    void UnregisterWindow(Window* window);
    void ForgetTopLevelWindow(Window* window);

    // Focus. Forgetting it notifies nobody.
    void ForgetFocus(Window* window);
    void TakeFocusFrom(Window* window);
    static void SetFocusFlags(Window& window, bool focused);
    void HandleTab(bool backward);
    void MoveFocusInTabOrder(bool forward);
    void FocusByNavigation(bool backward, Fennick::CanFocus* item);
    void HideFocusRingWhenDue();

    // Input.
    bool deliverMouseToWindow(MouseMessage message, Window* window, Point point, unsigned flags, float deltaX,
                              float deltaY);
    bool deliverKeyToWindow(bool keyUp, Window* window, unsigned keyCode, unsigned flags, bool repeat);
    bool dispatchKey(bool keyUp, unsigned keyCode, char character, unsigned flags, bool repeat, bool& quiet);
    bool VisitWindow(Window* window, Point point, WindowVisitor& visitor);
    bool VisitChildren(const std::vector<Window*>& windows, Point point, WindowVisitor& visitor);
    bool HasPressedWindowLeft(Point point) const;
    bool ChooseCursor(const Window* cursorWindow, Point point) const;
    Window* FindDropTarget(const Native::DragInfo& drag, Point point) const;

    bool AcceptsInput() const { return inputEnabled && inputBlockCount == 0; }

    bool IsDialogShown() const;

    // Painting. The engine is null while the frame has no native view.
    void SetSwirlent(Swirlent::SwirlentInterface* engine);
    class RenderPass;

    // Drawing an overlay may register others, and remove any of them, itself included.
    template <typename Function>
    void ForEachOverlay(const Function& function) {
        for (auto next = overlayWindows.begin(); next != overlayWindows.end();) {
            const auto [window, data] = *next;
            function(window, *data);
            next = overlayWindows.upper_bound(window);
        }
    }

    void scaleFactorDidChange(float newScale);
    void UpdateFrameRate();

    Signal<> dialogChangedSignal, rectChangedSignal, frameRateChangedSignal;
    Signal<bool> tabSignal;
    Signal<Window*> focusChangedSignal;

    Canvas* const canvas;
    void* nativeView = nullptr;
    Swirlent::SwirlentInterface* swirlent = nullptr; // the host window's animation engine
    std::unique_ptr<Native::AccessibilityServerRoot> accessibilityRoot;
    DrawContext* drawContext = nullptr; // the host window's
    Size size;
    Point drawingOffset, contentOffset;
    Rect frameRect;
    std::unique_ptr<WindowAnimator> animator;
    Window* rootWindow = nullptr;
    std::vector<Window*> topLevelWindows;
    bool destroying = false;

    // Focus.
    Window* focusWindow = nullptr;
    Window* deferredFocusWindow = nullptr; // gets the focus when the native window is active again
    std::optional<std::int64_t> focusRingSince;
    int focusRingBlockCount = 0;
    bool usedByKeys = false;
    bool tabMoves = false;
    FocusIndicatorBase* focusIndicator = nullptr;
    Window* focusIndicatorWindow = nullptr; // the same object
    ActiveDialog* activeDialog = nullptr;

    // Mouse and drags.
    Window* captureWindow = nullptr;
    std::optional<WindowReference> pressedWindow; // took the last press that didn't end a double click
    std::vector<Window*> hoveredWindows;
    bool mouseInside = false, hoverUpdatePending = false;
    std::optional<Point> mousePoint; // of the last mouse message; empty until one follows the mouse's entry
    std::map<Window*, std::set<String>> dragTypes;
    Window* dropTarget = nullptr;

    std::unique_ptr<FrameDesign> design;

    // Painting.
    std::vector<Rect> invalidRegion;
    bool rendering = false;
    bool needsDraw = true;       // something outside the overlays was invalidated
    bool geometryChanged = true; // size or scale

    struct Highlighting {
        bool active = false, textOnly = false;
        std::uint32_t mode = 0;

        friend bool operator==(const Highlighting&, const Highlighting&) = default;
    } highlighting; // of redrawn areas, as the view's last pass found it

    std::map<OverlayWindow*, std::shared_ptr<OverlayWindowData>> overlayWindows;
    std::map<CustomOpenGLWindowBase*, std::unique_ptr<OpenGLWindowData>> openGLWindows;
    std::unique_ptr<SmoothAnimationRenderer> animationRenderer;
    std::optional<float> frameRate, scaleFactor;
};

} // namespace UI
