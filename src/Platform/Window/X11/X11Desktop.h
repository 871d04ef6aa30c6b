// The desktop of an X server.
#pragma once

#include "Platform/Base/RunLoop.h"
#include "Platform/Base/Watch.h"
#include "Platform/Window/Desktop.h"
#include "Platform/Window/QuarterScale.h"
#include "Platform/Window/ScaleChoice.h"
#include "Platform/Window/X11/AskingView.h"
#include "Platform/Window/X11/Connection.h"
#include "Platform/Window/X11/Cursors.h"
#include "Platform/Window/X11/DropReceiver.h"
#include "Platform/Window/X11/Keyboard.h"
#include "Platform/Window/X11/Monitors.h"
#include "Platform/Window/X11/Pointer.h"
#include "Platform/Window/X11/Selections.h"

#include <bitset>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform {
class DialogProcess;
class TextField;
} // namespace Platform

namespace Platform::X11 {

class DragSession;
class X11View;

class X11Desktop final : public Desktop {
public:
    // Hears of all mouse and key input while it is grabbed, with points on the screen.
    using InputHandler = std::function<void(const Input&)>;

    // Null without a display.
    static std::unique_ptr<X11Desktop> Open();
    ~X11Desktop() override;

    const Connection& GetConnection() const { return *connection; }

    Cursors& GetCursors() { return cursors; }

    Selections& GetSelections() { return selections; }

    QuarterScale GetScale() const { return scale; }

    Point GetPoints(Point pixels) const { return scale.ToPoints(pixels); }

    // For a window, whose size doesn't depend on its place.
    Rect GetPixels(const Rect& points) const;

    // Sends what was asked of the server, paints what is invalid, and handles events that came with an
    // answer.
    void RequestService();

    void AddView(X11View& view);
    void RemoveView(X11View& view);
    X11View* FindView(WindowID window) const;

    // For a view that asks or drags. False when another program has the mouse. An empty handler gives the
    // input back to the views.
    bool GrabInput(InputHandler handler, const X11View* view = nullptr, std::uint32_t cursor = 0);

    // Returns the former drag.
    DragSession* SetDrag(DragSession* newDrag);

    // Serves all else until the answer came; false when it didn't in time. Outside the run loop's items, only
    // selections are served.
    bool WaitFor(const std::function<bool()>& isDone, RunLoop::Clock::duration patience);

    // Does nothing if the view is in a host's window and is known to have the keys.
    void GiveKeysTo(X11View& view);
    void RequestKeysFor(X11View& view);
    // The view whose window has the keys for this one.
    X11View& GetFocusView(X11View& view) const;

    // Asks the server soon who has the keys, and tells the views.
    void DoubtKeys() {
        isFocusInDoubt = true;
        RequestService();
    }

    WindowID GetFocus() const; // 0 for none
    // Whether the focus is in the host's window around the view, but not in the view.
    bool IsElsewhereInHost(WindowID focus, X11View& view) const;
    // Whether the mouse is in the view, or in its open list.
    bool HasMouse(const X11View& view) const;

    // For when the user has gone on elsewhere: a list closes, and what was typed into a text field counts.
    void EndAsking();

    bool IsInputGrabbed() const { return bool(grabber); }

    Pointer& GetPointer() { return pointer; }

    std::optional<float> GetRefreshRate(const Rect& rect);

    std::unique_ptr<View> OpenWindow(const WindowSpec& spec, ViewClient& client) override;
    std::unique_ptr<View> OpenChild(std::uintptr_t hostWindow, Rect rect, ViewClient& client) override;
    std::vector<Monitor> GetMonitors() override;
    Point GetMouse() override;
    View* FindView(Point point) override;
    View* GetKeyView() override;
    std::uint32_t GetModifiers() override;

    std::uint32_t GetInputTime() override { return pointer.GetTime(); }

    std::optional<std::uint32_t> GetPixel(Point point) override;
    void Beep() override;

    bool IsGone() const override { return isGone; }

    std::optional<unsigned> AskMenu(View& view, Point at, const Menu& menu) override;
    std::optional<std::string> AskText(View& view, const TextFieldSpec& field) override;
    std::optional<unsigned> AskAlert(View* owner, const AlertSpec& alert) override;
    std::optional<std::vector<std::string>> AskFiles(View* owner, const FilePanelSpec& panel) override;

private:
    // A text field that is open, which gets the keys of its view.
    struct TextEdit {
        TextField* field = nullptr;
        X11View* fieldView = nullptr;
        X11View* owner = nullptr;
    };

    explicit X11Desktop(std::unique_ptr<Connection> opened);

    // Events and paints take turns with the run loop's other items, and go on while one of them waits.
    void Read();
    void Serve();
    bool ServeEvent();
    bool ServeRelease();
    bool ServePaint();
    bool HasShownPicture();
    void Handle(Event& event);
    void HandleMessage(const Event& event);
    void HandleProperty(const Event& event);
    void Disconnect();

    void HandlePointer(Event& event);
    void HandleKey(const Event& event);
    void HandleKeymap(const Event& event);
    void LeaveToHost(const Event& event, X11View& view) const;
    bool IsHiddenByHost(const X11View& view, const Event& key);
    void GiveKeysToHost(const Event& key, X11View& view);
    bool IsRepeatOf(const Event& release) const;

    TextEdit* GetTextEdit();

    // The view whose keys come through this window.
    X11View* FindFocused(WindowID focus) const;
    // The view that the keys of this window go to.
    X11View* FindKeyView(WindowID window) const;
    void HandleFocus(const Event& event);
    void SettleFocus();
    bool AreTakenAfterPress(WindowID focus);
    void SetKeyView(X11View* view);

    void FollowAsking();

    X11View* FindOwner(View* owner) const;
    static bool WaitFor(DialogProcess& dialog, X11View* owner);
    std::optional<unsigned> AskAlertByMenu(X11View& owner, const AlertSpec& alert);

    // The point of a pixel that the mouse is at, given the view that it is over, or null.
    Point GetPointOnScreen(Point pixel, const X11View* over) const;
    // The first pixel of the point, or the mouse's own if it is there.
    Point FindPixel(Point point);

    void ReadScale();
    bool IsEditorOpen() const;

    std::unique_ptr<Connection> connection;
    Keyboard keyboard;
    Cursors cursors;
    Monitors monitors;
    Selections selections;
    DropReceiver drops;
    Pointer pointer;
    AskingView asking;
    ScaleChoice scaleChoice;
    QuarterScale scale;
    bool mayScaleBeOld = false; // an open editor held it back, or panels have come or gone

    std::map<WindowID, X11View*> views;
    std::deque<Event> events;
    bool isServiceRequested = false;
    bool isGone = false;
    std::vector<WindowID> wayToView;     // from the root down, as FindView went last
    WindowID paintedView = 0;            // the last one
    std::optional<unsigned> paintAnswer; // which the server gives once it has that picture

    X11View* keyView = nullptr;
    X11View* lastKeyView = nullptr; // had the keys last, itself or through its list
    std::uint32_t focusRequest = 0; // events from before it are out of date
    bool isFocusInDoubt = false;
    WindowID shownWindow = 0; // the last view that was found not to be hidden by its host
    std::uint32_t shownRequest = 0;
    std::bitset<256> heldKeys;
    std::bitset<256> ownKeys; // whose press the host hasn't heard of, and needn't hear of the release

    InputHandler grabber;
    DragSession* drag = nullptr;
    std::vector<TextEdit> textEdits; // the innermost last

    std::shared_ptr<int> life = std::make_shared<int>();
    std::unique_ptr<Watch> watch;
};

} // namespace Platform::X11
