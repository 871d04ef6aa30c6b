// A rectangle of the screen that the program draws, and the program's side of it.
#pragma once

#include "Platform/Window/Cursor.h"
#include "Platform/Window/DragAndDrop.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/Input.h"
#include "Platform/Window/Pixels.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace Platform {

enum class Change : std::uint8_t {
    Moved,
    Scale,
    GainedKeys, // the window became the one that keys go to
    LostKeys,
    FullScreen, // entered or left
    Destroyed,  // by the system or the host; the view stays as an empty shell
};

// [main thread]
class ViewClient {
public:
    virtual ~ViewClient() = default;

    // The view's whole picture, in which only these rectangles have to be up to date. It is read before the
    // next call to the client. Without data the view stays as it is.
    virtual Pixels Paint(std::span<const Rect> dirty) = 0;
    // False leaves a key to the host.
    virtual bool OnInput(const Input& input) = 0;
    virtual void OnResized(Size size) = 0;
    virtual void OnChanged(Change change) = 0;

    // Asked when the user closes a window. Whoever agrees deletes the view, at once or later.
    virtual bool MayClose() { return true; }

    virtual DropTarget* GetDropTarget() { return nullptr; }
};

// Its window closes with it. Any call to the client may delete it. [main thread]
class View {
public:
    View();
    virtual ~View();
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // On the screen, or in the host's window. The client hears only of what others change.
    virtual void SetRect(Rect rect) = 0;
    virtual Rect GetRect() const = 0;
    virtual Rect GetRectOnScreen() const = 0;
    virtual void Invalidate(Rect rect) = 0;
    virtual void Show(bool visible) = 0;
    virtual void SetCursor(const Cursor& cursor) = 0;

    // Gives this view the keys: what is typed comes here. A pop-up gets it even while another window has the
    // system's keyboard focus. On return, HasKeys is true and the client has heard of it.
    virtual void TakeKeys() = 0;
    virtual bool HasKeys() const = 0;

    virtual float GetScale() const = 0;
    virtual std::optional<float> GetRefreshRate() const = 0;
    // The title of the window that the user finds it in, which may be the host's.
    virtual std::string GetTitle() = 0;
    // The system's own id of the window, for what is embedded into it.
    virtual std::uintptr_t GetNativeHandle() const = 0;

    // Returns when the drag is over.
    virtual DragResult Drag(const DragSpec& drag) = 0;

    // A view in the host's window ignores these.
    virtual void SetLimits(std::optional<Size> smallest, std::optional<Size> largest) = 0;

    // For a window of its own; a view in the host's window ignores all but Raise and Lower.
    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetOwner(View* owner) = 0; // stays above the owner's window; null for none
    virtual void SetOpacity(float opacity) = 0;
    virtual void MakePopup() = 0; // above all others, and may take the keys
    virtual void Raise() = 0;
    virtual void Lower() = 0;
    virtual void Minimize(bool minimized) = 0;
    virtual void Maximize(bool maximized) = 0;
    virtual bool IsMaximized() const = 0;
    virtual void SetFullScreen(bool fullScreen) = 0;
    virtual bool IsFullScreen() const = 0;

    // Serves the desktop, timers and posted events until the question is answered; on the run loop's thread
    // only. False when it was dismissed, as happens when the view dies: then touch nothing of it.
    bool Wait(const std::function<bool()>& isDone);
    bool IsWaiting() const;
    // Ends the waits of this view as dismissed.
    void DismissWaits();

    // For a client that leaves the key that it is just hearing of to a host: the other view's host gets it.
    void LeaveKeyTo(View& other) { keyHeir = &other; }

protected:
    // Ignores repeats and release of a key that ended a question: it isn't the view's until pressed again.
    void IgnoreReleaseOf(char16_t character);
    // Whether the client mustn't hear of this. Call it once for each input.
    bool IsIgnored(const Input& input);

    // The view whose host gets the key that the client has left; null for its own.
    View* TakeKeyHeir() { return std::exchange(keyHeir, nullptr); }

    // Expires with the view.
    std::weak_ptr<const void> GetLife() const { return waits; }

private:
    std::shared_ptr<std::vector<std::weak_ptr<bool>>> waits; // each true once dismissed
    char16_t ignoredRelease = 0;
    View* keyHeir = nullptr;
};

} // namespace Platform
