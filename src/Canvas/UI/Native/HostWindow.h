// The window on the screen, or the view inside a host's window, that shows one frame.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Native/HostWindowStyle.h"
#include "VyxBase/Util/Object.h"
#include "VyxBase/Util/Signal.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

class DragSource;
class FilePath;

namespace Swirlent {
class SwirlentInterface;
}

namespace Util {
class ConfigFile;
}

namespace UI {

class Canvas;
class CanvasUICodeToken;
class DrawContext;
class Frame;
class KeyboardMessageHandler;

namespace Native {

class DIBSection;
class Menu;

// Made by the platform support. Rectangles and points are on the screen, or in the host's window for a view
// there; outer and content rectangle are one. Without a native part, operations on it do nothing. Slots may
// delete the host window. [main thread]
class HostWindow : public Object {
public:
    // With a null frame the window makes its own, with null settings it keeps no geometry.
    HostWindow(Canvas* windowCanvas, const String& name, std::unique_ptr<Frame> windowFrame,
               Util::ConfigFile* windowSettings);
    ~HostWindow() override;

    // Builds the native part, which may be done again after it has been destroyed. With a parent, the
    // system's name of the host's window, it is a view in that window, otherwise a window of its own.
    void Create(void* parentView, const String& windowTitle, const Rect& rect, bool startMaximized, bool show,
                const HostWindowStyle& windowStyle, bool fitToScreen);
    // Opens it at the place where it was last, which only settings remember: without them nothing opens.
    void CreateRestoringGeometry(void* parentView, const String& windowTitle, const Rect& defaultRect,
                                 bool startMaximized, bool show, const HostWindowStyle& windowStyle,
                                 bool positionOnly, bool fitToScreen);
    // Closes the native part without asking.
    virtual void DetachNativeWindow() = 0;
    // Closes the window on a later pass of the run loop; only the user's close button asks the slots of
    // CloseRequested.
    virtual void Close() = 0;

    // For slots of CloseRequested: the window stays open.
    void CancelClose() { closeVetoed = true; }

    Canvas* GetCanvas() const { return canvas; }

    Frame* GetFrame() const { return frame.get(); }

    // Shows another frame in the same native part; the old one is deleted.
    void SetFrame(std::unique_ptr<Frame> newFrame);

    DrawContext* GetDrawContext() const { return drawContext.get(); }

    Menu* GetMenu() const { return menu.get(); }

    void SetMenu(std::unique_ptr<Menu> newMenu);

    const std::shared_ptr<CanvasUICodeToken>& GetCodeToken() const { return codeToken; }

    // Stands for the native part in all calls that ask for a view; null without one.
    void* GetNativeView() const { return nativeView; }

    bool OwnsTopLevelWindow() const { return ownsTopLevelWindow; }

    const HostWindowStyle& GetStyle() const { return style; }

    // Limits of the content's size, in points; an unset one removes the limit. When the user resizes a
    // window, a minimum or maximum counts only if both its width and its height are set.
    void SetMinimumWidth(checked_value<int> width);
    void SetMinimumHeight(checked_value<int> height);
    void SetMaximumWidth(checked_value<int> width);
    void SetMaximumHeight(checked_value<int> height);
    Size ApplySizeLimits(Size size) const;
    virtual void SetResizable(bool resizable, bool force) = 0;

    // Place and size.
    virtual void SetWindowRect(int x, int y, int width, int height) = 0;

    // The same for a view in a host's window, as the host wants it.
    virtual void SetViewRect(const Rect&) {}

    const Rect& GetWindowRect() const { return windowRect; }

    const Rect& GetClientRect() const { return clientRect; }

    virtual Rect GetNativeWindowRect() const = 0; // from the system; relative to the screen, like GetPosition
    virtual Point GetPosition() const = 0;

    // State. Show and Hide do nothing to a view in a host's window.
    bool IsVisible() const { return visible; }

    virtual void Show(bool activate) = 0;
    virtual void Hide() = 0;
    virtual void BringToFront(bool show, bool activate) = 0;
    virtual void SendToBack(bool show, bool makeKey) = 0;
    virtual void OrderFront() = 0;
    virtual bool IsMaximized() const = 0;
    virtual void SetMaximized(bool maximize) = 0;
    virtual void Minimize() = 0;
    virtual void Unminimize() = 0;
    virtual bool IsFullScreen() const = 0;
    virtual void ToggleFullScreen() = 0;
    virtual bool IsMainWindow() const = 0;
    virtual String GetTitle() const = 0;
    virtual void SetTitle(const String& title, bool edited = false) = 0;
    virtual void SetRepresentedFile(const FilePath& path) = 0;
    // Keeps the window above that of the view.
    virtual void SetOwnerView(void* view) = 0;

    void SetAccessible(bool isAccessible) { accessible = isAccessible; }

    bool IsAccessible() const { return accessible; }

    // Painting.
    virtual float GetScaleFactor() const = 0; // device pixels per point
    virtual std::optional<float> GetRefreshRate() const = 0;
    virtual void InvalidateRect(const Rect& rect) = 0; // in the frame
    virtual void RequestRedraw() = 0;                  // the frame has new invalid regions

    void SetSmoothAnimationMode(SmoothAnimationMode mode) { smoothAnimationMode = mode; }

    virtual Swirlent::SwirlentInterface* GetSwirlentInterface() const = 0; // null without an engine

    // Input.
    virtual bool IsMouseInside() const = 0;

    void SetKeyboardHandlers(KeyboardMessageHandler* beforeFrame, KeyboardMessageHandler* afterFrame) {
        preFrameKeyHandler = beforeFrame;
        postFrameKeyHandler = afterFrame;
    }

    // Keys of this window that nobody uses go on to the view's window.
    void SetKeyForwardView(void* view) { keyForwardView = view; }

    using CustomEventHandler = std::function<std::uint64_t(std::uint32_t id, void* payload)>;

    // The handler gets what the platform support posts or sends to this window's view.
    void SetCustomEventHandler(CustomEventHandler handler) { customEventHandler = std::move(handler); }

    // Drags.
    virtual void AcceptFileDrops() = 0; // can't be taken back
    virtual void SetDragTypes(const std::set<String>& types) = 0;
    // Both return when the drag is over.
    virtual void StartDrag(DragSource& source) = 0;
    virtual void DragFile(const String& path, Point screenPoint, const DIBSection& image, Point offset) = 0;

    Signal<> FullScreenChanged;
    Signal<HostWindow*> NativeWindowDestroying;
    Signal<> CloseRequested;
    Signal<HostWindow*> Closing; // the user closes it, and nobody objected
    Signal<HostWindow*> Closed;  // the native part is gone; not for a view in a host's window
    Signal<> BecameKey, ResignedKey;
    Signal<> Moved;
    Signal<> SizeLimitsChanged;
    // Drags that no window of the frame took; the point is in the frame.
    Signal<const std::vector<String>&> FilesDropped;
    Signal<const Point&> FileDragMoved;
    Signal<> DragExited;

protected:
    // Creates the native part for windowRect and style.
    virtual void create(void* parentView, const String& title) = 0;
    virtual void destroy(bool closeWindow) = 0;
    virtual void updateClientRect() = 0;

    // Enforces the limits after a move or a new size that the program asked for.
    void applyMinimumSize();
    // The first step of every end of a native part: saves the geometry and unbinds the frame.
    void handleNativeDestroy();
    // According to the settings.
    bool WasFullScreen() const;
    void SaveFullScreen();

    Canvas* const canvas;
    Util::ConfigFile* const settings;
    const std::shared_ptr<CanvasUICodeToken> codeToken;
    std::unique_ptr<DrawContext> drawContext;
    std::unique_ptr<Menu> menu;
    std::unique_ptr<Frame> frame;

    void* nativeView = nullptr;
    bool ownsTopLevelWindow = false;
    HostWindowStyle style;
    SmoothAnimationMode smoothAnimationMode = SmoothAnimationMode::Off;
    Rect windowRect, clientRect;
    checked_value<int> minimumWidth, minimumHeight, maximumWidth, maximumHeight;

    bool visible = false;
    bool maximized = false;
    bool closing = false;
    bool closeVetoed = false;
    bool accessible = true;
    bool acceptsFileDrops = false;

    KeyboardMessageHandler* preFrameKeyHandler = nullptr;
    KeyboardMessageHandler* postFrameKeyHandler = nullptr;
    void* keyForwardView = nullptr;
    CustomEventHandler customEventHandler;

private:
    void SetLimit(checked_value<int>& limit, checked_value<int> value);
    void Open(void* parentView, const String& windowTitle, const HostWindowStyle& windowStyle,
              bool fitToScreen);
    String GetSettingsKey(const char* value) const;

    bool persistGeometry = false;
    bool applyingMinimumSize = false;
};

} // namespace Native

} // namespace UI
