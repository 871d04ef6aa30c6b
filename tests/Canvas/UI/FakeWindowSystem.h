// A window system for tests of the editor's core: its windows only remember what was asked of them.
#pragma once

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Native/Menu.h"
#include "Canvas/UI/Native/PlatformSupport.h"

#include <utility>

// Keeps in plain fields what a platform would keep for a window, and changes them at once when
// asked, so a test can read back what the core wanted. Requests that leave no such state, such as
// redraws, do nothing.
class FakeHostWindow : public UI::Native::HostWindow {
public:
    using HostWindow::HostWindow;

    // Must happen here, since a base destructor can no longer reach this class's destroy. The
    // check keeps a window that was already detached from being destroyed twice.
    ~FakeHostWindow() override {
        if (nativeView)
            destroy(true);
    }

    void DetachNativeWindow() override { destroy(true); }

    // Marks the window and destroys nothing; the object and its frame live on until the owner lets
    // go of them.
    void Close() override { closing = true; }

    void SetResizable(bool resizable, bool) override { style.resizable = resizable; }

    // The rectangle is stored first because updateClientRect works from it.
    void SetWindowRect(int x, int y, int width, int height) override {
        windowRect = UI::Rect::At(x, y, width, height);
        updateClientRect();
    }

    UI::Rect GetNativeWindowRect() const override { return windowRect; }

    UI::Point GetPosition() const override { return windowRect.GetPosition(); }

    void Show(bool) override { visible = true; }

    void Hide() override { visible = false; }

    // Without show this leaves the visibility as it was; it doesn't hide a visible window.
    // SendToBack does the same.
    void BringToFront(bool show, bool) override { visible |= show; }

    void SendToBack(bool show, bool) override { visible |= show; }

    void OrderFront() override {}

    bool IsMaximized() const override { return maximized; }

    void SetMaximized(bool maximize) override { maximized = maximize; }

    void Minimize() override {}

    void Unminimize() override {}

    bool IsFullScreen() const override { return fullScreen; }

    void ToggleFullScreen() override { fullScreen = !fullScreen; }

    bool IsMainWindow() const override { return false; }

    String GetTitle() const override { return title; }

    void SetTitle(const String& newTitle, bool) override { title = newTitle; }

    void SetRepresentedFile(const FilePath&) override {}

    void SetOwnerView(void* view) override { ownerView = view; }

    float GetScaleFactor() const override { return scale; }

    // Empty means that no rate is known.
    std::optional<float> GetRefreshRate() const override { return {}; }

    void InvalidateRect(const UI::Rect&) override {}

    void RequestRedraw() override {}

    Swirlent::SwirlentInterface* GetSwirlentInterface() const override { return engine; }

    bool IsMouseInside() const override { return false; }

    void AcceptFileDrops() override {}

    void SetDragTypes(const std::set<String>&) override {}

    void StartDrag(DragSource&) override {}

    void DragFile(const String&, UI::Point, const UI::Native::DIBSection&, UI::Point) override {}

    // Plain fields: changing one alters the next answer but notifies nobody.
    float scale = 1;
    bool fullScreen = false;
    String title;
    void* ownerView = nullptr;
    Swirlent::SwirlentInterface* engine = nullptr; // set before the window opens; it must outlive the window

protected:
    void create(void* parentView, const String& windowTitle) override {
        // The window's own address serves as its native view. What matters is that it isn't null,
        // which marks the window as open for the destructor.
        nativeView = this;
        drawContext = std::make_unique<UI::MemoryDrawContext>("Fake");
        // Inside a parent's view the window is a guest; without one it is a top-level window of
        // its own.
        ownsTopLevelWindow = !parentView;
        title = windowTitle;
    }

    void destroy(bool) override {
        // The base handles the end while nativeView is still set; clearing it afterwards marks the
        // window as destroyed.
        handleNativeDestroy();
        nativeView = nullptr;
    }

    // There is no border or title bar, so the client area equals the window. The frame gets the
    // same size but its own origin: a window at (30, 40) of 200 by 100 gives a frame rectangle at
    // (0, 0) of 200 by 100.
    void updateClientRect() override {
        clientRect = windowRect;
        frame->SetFrameRectFromHost(UI::Rect::At({}, windowRect.GetSize()));
    }
};

// While it lives, the editor's core sees this window system.
class FakeWindowSystem {
public:
    // The factory is a single global setting, so this must exist before the canvas and frames that
    // ask it. Two at once don't nest: the end of either leaves no factory installed.
    FakeWindowSystem() { UI::Native::SetPlatformSupportFactory(std::make_unique<Support>(*this)); }

    ~FakeWindowSystem() { UI::Native::SetPlatformSupportFactory(nullptr); }

    // A copy would not be known to the installed Support, which refers to the first object, yet
    // its destructor would remove the factory.
    FakeWindowSystem(const FakeWindowSystem&) = delete;
    FakeWindowSystem& operator=(const FakeWindowSystem&) = delete;

    std::vector<UI::Rect> displays;
    UI::Point mouse; // on the screen; a view without a host window lies at its origin
    void* viewUnderMouse = nullptr;
    bool isKeyWindow = true; // whichever is asked about
    unsigned modifiers = 0;
    bool isAsking = false;
    // Owns nothing. Entries aren't taken out when a window is deleted, so look into one only while
    // its window is known to live.
    std::vector<FakeHostWindow*> hostWindows; // in the order of their creation, also those that are gone
    std::vector<UI::Cursor> cursors;          // that were applied

    // The user's answers.
    std::function<FilePath(const UI::Native::SaveFileDialogOptions&)> chooseFile = [](auto&) {
        return FilePath();
    };
    // Empty at first, and ShowAlert then reports that no button was pressed.
    std::function<unsigned(const String& text, const std::vector<String>& buttons)> pressButton;
    // Called without a check, like chooseFile and screenColor, so assigning an empty function
    // would make the call throw std::bad_function_call.
    std::function<bool(String& text)> editText = [](String&) { return false; };

    std::function<std::uint32_t(UI::Point)> screenColor = [](UI::Point) { return 0xFF000000; };

private:
    // Passes the core's questions on to the owner's fields at the time of the call, so a test may
    // change an answer between two steps.
    class Support final : public UI::Native::PlatformSupportFactoryImpl {
    public:
        explicit Support(FakeWindowSystem& owner) : platform(owner) {}

        std::unique_ptr<UI::Native::HostWindow> CreateHostWindow(UI::Canvas* canvas, const String& name,
                                                                 std::unique_ptr<UI::Frame> frame,
                                                                 Util::ConfigFile* settings) override {
            auto window = std::make_unique<FakeHostWindow>(canvas, name, std::move(frame), settings);
            // Noted before ownership moves to the caller, so that the test can reach the window
            // afterwards.
            platform.hostWindows.push_back(window.get());
            return window;
        }

        void SetCursor(const UI::Cursor& cursor) override { platform.cursors.push_back(cursor); }

        std::vector<UI::Rect> GetDisplays() const override { return platform.displays; }

        UI::Point GetMouseScreenPosition() const override { return platform.mouse; }

        UI::Point GetScreenPosition(const UI::Frame& frame) const override {
            return frame.hostWindow ? frame.hostWindow->GetWindowRect().GetPosition() : UI::Point();
        }

        // From the screen to the frame: with the mouse at (120, 80) and the window at (100, 50),
        // this gives (20, 30).
        UI::Point GetMousePosition(const UI::Frame& frame) const override {
            return platform.mouse - GetScreenPosition(frame);
        }

        std::uint32_t GetScreenPixelColor(UI::Point point) const override {
            return platform.screenColor(point);
        }

        void* FindViewAtScreenPoint(UI::Point) const override { return platform.viewUnderMouse; }

        bool IsKeyWindow(void*) const override { return platform.isKeyWindow; }

        // Sets the one flag that stands for every window, and tells no frame; a test calls
        // OnBecameKey itself.
        void MakeKeyWindow(void*) override { platform.isKeyWindow = true; }

        unsigned GetModifiers() const override { return platform.modifiers; }

        bool IsAsking(void*) const override { return platform.isAsking; }

        FilePath ShowSaveFileDialog(const UI::Native::SaveFileDialogOptions& options) override {
            return platform.chooseFile(options);
        }

        // Place, width and the other limits are ignored. The text is passed by reference, so the
        // test's function edits it directly and its result becomes the answer.
        bool EditTextInline(UI::Frame&, UI::Point, String& text, checked_value<int>, const std::vector<char>&,
                            int) override {
            return platform.editText(text);
        }

        std::optional<unsigned> ShowAlert(const String& text, UI::Native::MessageStyle,
                                          const std::vector<String>& buttons,
                                          std::optional<unsigned>) override {
            return platform.pressButton ? std::optional(platform.pressButton(text, buttons)) : std::nullopt;
        }

    private:
        FakeWindowSystem& platform;
    };
};
