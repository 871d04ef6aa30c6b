// A host window on the desktop.
#pragma once

#include "Canvas/UI/Native/HostWindow.h"

#include <memory>
#include <set>

namespace Platform {
class View;
enum class Change : std::uint8_t;
} // namespace Platform

namespace Swirlent {
class SwirlentOnView;
}

namespace UI::Native {

class FrameView;

// [main thread]
class HostWindowNative final : public HostWindow {
public:
    HostWindowNative(Canvas* windowCanvas, const String& windowName, std::unique_ptr<Frame> windowFrame,
                     Util::ConfigFile* windowSettings);
    ~HostWindowNative() override;

    // Sends Closed for an own window, but not for a view in a host.
    void DetachNativeWindow() override;
    // Closes later from the run loop and without asking. Has no effect on a view in a host.
    void Close() override;

    void SetResizable(bool resizable, bool force) override;
    void SetWindowRect(int x, int y, int width, int height) override;
    void SetViewRect(const Rect& rect) override;
    Rect GetNativeWindowRect() const override;
    Point GetPosition() const override;

    void Show(bool activate) override;
    void Hide() override;
    void BringToFront(bool show, bool activate) override;
    void SendToBack(bool show, bool makeKey) override;
    void OrderFront() override;
    bool IsMaximized() const override;
    void SetMaximized(bool maximize) override;
    void Minimize() override;
    void Unminimize() override;
    bool IsFullScreen() const override;
    void ToggleFullScreen() override;
    bool IsMainWindow() const override;
    String GetTitle() const override;
    void SetTitle(const String& newTitle, bool edited) override;
    void SetRepresentedFile(const FilePath& path) override;
    void SetOwnerView(void* newOwner) override;

    float GetScaleFactor() const override;
    std::optional<float> GetRefreshRate() const override;
    void InvalidateRect(const Rect& rect) override;
    void RequestRedraw() override;

    // Null before create, after destroy and when smooth animation is off.
    Swirlent::SwirlentInterface* GetSwirlentInterface() const override { return swirlent.get(); }

    bool IsMouseInside() const override;

    // Can't be undone: this class offers no way to turn file drops off again.
    void AcceptFileDrops() override { acceptsFileDrops = true; }

    // Replaces the earlier types rather than adding to them.
    void SetDragTypes(const std::set<String>& types) override { dragTypes = types; }

    // Whether the view is a target for any data, and for data of these types.
    bool AcceptsDrags() const { return acceptsFileDrops || !dragTypes.empty(); }

    bool AcceptsDrag(const std::set<String>& types) const;
    void StartDrag(DragSource& source) override;
    void DragFile(const String& path, Point screenPoint, const DIBSection& image, Point offset) override;

private:
    // The view reports resizing, changes and requests to close through the private methods below.
    friend class FrameView;

    void create(void* parentView, const String& newTitle) override;
    // The argument makes no difference here; the view is detached either way.
    void destroy(bool closeWindow) override;
    void updateClientRect() override;
    void createDrawContext();
    void updateSwirlentView();
    void applySizeLimits();
    void applyOwner();

    // From the view.
    void OnViewResized(Size size);
    void OnViewChanged(Platform::Change change);
    // After this the window may be deleted, whatever the result, so callers mustn't use it without
    // checking.
    bool CloseAfterAsking();
    // Sends Closed even to handlers that may delete the window, so it has to be the last step of a
    // caller.
    void CloseNow();

    // Null before create succeeds and after destroy. Ask again after calls that can run handlers,
    // as the view may have gone.
    Platform::View* GetView() const;

    // The same, but null for a view in a host's window.
    Platform::View* GetOwnWindow() const { return ownsTopLevelWindow ? GetView() : nullptr; }

    // Set exactly while there is a native view, so it also serves as the test for one.
    std::shared_ptr<FrameView> frameView;
    // The fallback refers to the draw context and to this window; destroy resets it before letting
    // go of the view.
    std::unique_ptr<Swirlent::SwirlentInterface> swirlent;
    Swirlent::SwirlentOnView* swirlentOnView = nullptr; // the same when OpenGL draws
    std::set<String> dragTypes;
    // Kept just to look up the owner's FrameView, and not dereferenced in this class.
    void* ownerView = nullptr;
    String title{""};
};

} // namespace UI::Native
