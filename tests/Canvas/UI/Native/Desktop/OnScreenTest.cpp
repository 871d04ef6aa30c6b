/*
 * Runs an editor on a real X server, inside a window that belongs to another connection, and
 * checks colours on the screen or the state of controls after simulated input. The run loop's
 * thread draws and handles the input, so the test takes the main lock to build, read or remove
 * controls and lets go of it before it clicks or waits. Positions are in points, which are turned
 * into pixels for the mouse, and the tests are repeated at three scales.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"
#include "Platform/Window/QuarterScale.h"

#include <gtest/gtest.h>
#include <support/Screen.h>
#include <support/XServer.h>
#include <xcb/xcb.h>

#include <chrono>
#include <functional>
#include <future>
#include <optional>
#include <string>
#include <thread>

namespace UI::Native {
namespace {

using TestSupport::BecomesUnderMainLock;
using TestSupport::ShowsOnScreen;
using namespace std::chrono_literals;

constexpr std::uint32_t hostColour = 0xFF808080, restColour = 0xFF204060, pressedColour = 0xFFE06020,
                        typedColour = 0xFF20E060;

// Another program's window, in which the editor stands.
class Host {
public:
    // The resource is written to the root window before this window is made, and it replaces the
    // earlier value. Creating a further Host later therefore changes the scale for the whole
    // screen, which some tests use.
    explicit Host(int dpi) {
        const auto* const screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
        const std::string resources = "Xft.dpi:\t" + std::to_string(dpi) + "\n";
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, screen->root, XCB_ATOM_RESOURCE_MANAGER,
                            XCB_ATOM_STRING, 8, std::uint32_t(resources.size()), resources.data());
        const std::uint32_t values[] = {0x00808080};
        xcb_create_window(connection, 24, window, screen->root, 0, 0, 500, 400, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, screen->root_visual, XCB_CW_BACK_PIXEL, values);
        xcb_map_window(connection, window);
        Sync();
    }

    ~Host() { xcb_disconnect(connection); }

    Host(const Host&) = delete;
    Host& operator=(const Host&) = delete;

    void* GetHandle() const { return reinterpret_cast<void*>(std::uintptr_t(window)); }

    void TakeKeys() const {
        xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
        Sync();
    }

    // X destroys the windows inside along with this one, so an editor standing in it loses its
    // window too. The connection stays open until the destructor.
    void Close() const {
        xcb_destroy_window(connection, window);
        Sync();
    }

private:
    // The server handles a connection's requests in order, so once this reply is here the earlier
    // ones have been carried out. The reply is the caller's to free.
    void Sync() const {
        std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    }

    // Has to stay ahead of the window, whose id is generated from it.
    xcb_connection_t* const connection = xcb_connect(nullptr, nullptr);
    const xcb_window_t window = xcb_generate_id(connection);
};

// Shows what was done to it last.
class Pad final : public Window {
public:
    explicit Pad(Frame& windowFrame) : Window(&windowFrame, nullptr, "Pad") { SetWindowRect(10, 10, 80, 60); }

    void Draw(DrawContext& context) override {
        context.DrawRect(Rect::At({}, GetRect().GetSize()), ShapeStyle::Filled, colour, 255);
    }

    // The focus is needed for the keys that follow. The colour changes before the callback runs,
    // since that may wait in a menu.
    bool OnMouseDown(Point, unsigned) override {
        GetFrame()->SetFocus(this);
        Change(pressedColour);
        if (pressed)
            pressed();
        return true;
    }

    bool OnKeyDown(unsigned keyCode, unsigned, bool) override {
        if (keyCode == 'K')
            Change(typedColour);
        return true;
    }

    void Change(std::uint32_t newColour) {
        colour = newColour;
        Invalidate();
    }

    std::uint32_t colour = restColour;
    std::function<void()> pressed;
};

// The run loop's own thread serves the editor, and the test is host and user.
class OnScreenTest : public testing::TestWithParam<int> {
protected:
    OnScreenTest() {
        const std::lock_guard main(Platform::MainLock::Get());
        Platform::Desktop::Replace(nullptr); // connects to this screen
        hostWindow = GetPlatformSupportFactory().CreateHostWindow(canvas.get(), "Editor");
        hostWindow->GetFrame()->backgroundColor = 0xFF101010;
        hostWindow->GetFrame()->contentReady = true;
        hostWindow->Create(host.GetHandle(), "Editor", Rect::At(20, 30, 200, 100), false, true, {}, false);
        pad = new Pad(*hostWindow->GetFrame());
    }

    // Earlier clicks would go to the host.
    void SetUp() override { ASSERT_TRUE(ShowsOnScreen({31, 41}, restColour)); }

    ~OnScreenTest() override {
        // The window goes before the desktop it was opened on, and both go before the host and the
        // server, which are members and destroyed later.
        const std::lock_guard main(Platform::MainLock::Get());
        hostWindow.reset();
        Platform::Desktop::Replace(nullptr);
    }

    // At a point of the screen.
    void Click(int x, int y) const {
        // At a scale of 5 quarters the point 60 becomes pixel 75.
        server.Do("mousemove " + std::to_string(scale.ToPixels(x)) + " " + std::to_string(scale.ToPixels(y)) +
                  " click 1");
    }

    const Platform::QuarterScale scale{GetParam()};
    const TestSupport::XServer server;
    // 96 dpi is a scale of 1, thus 24 for a quarter: 4, 5 and 8 give 96, 120 and 192.
    const int dpi = 24 * GetParam();
    const Host host{dpi};
    const std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    std::unique_ptr<HostWindow> hostWindow;
    Pad* pad;
};

TEST_P(OnScreenTest, StandsInTheHostsWindowAndTakesMouseAndKeys) {
    // The pad begins at 20 + 10 = 30 and 30 + 10 = 40 and ends before 110 and 100. The first two
    // points lie just inside it, the third is right of it on the frame, and the fourth is left of
    // the editor on the host.
    EXPECT_TRUE(ShowsOnScreen({31, 41}, restColour));
    EXPECT_TRUE(ShowsOnScreen({108, 98}, restColour));
    EXPECT_TRUE(ShowsOnScreen({111, 41}, 0xFF101010));
    EXPECT_TRUE(ShowsOnScreen({19, 41}, hostColour));
    Click(50, 60);
    EXPECT_TRUE(ShowsOnScreen({31, 41}, pressedColour));
    server.Do("key k");
    EXPECT_TRUE(ShowsOnScreen({70, 70}, typedColour)); // the focus has an outline now
}

// Hosts may close their window while a menu is open.
TEST_P(OnScreenTest, EndsWithTheHostsWindow) {
    std::promise<bool> answer;
    pad->pressed = [&] {
        PopupMenu menu;
        menu.AddItem("Item");
        // PopUp waits on the run loop's thread until the menu ends, and the promise carries its
        // result to the test's thread.
        answer.set_value(menu.PopUp(hostWindow->GetNativeView(), {60, 60}).IsValid());
    };
    ASSERT_TRUE(ShowsOnScreen({31, 41}, restColour));
    Click(50, 60);
    auto answered = answer.get_future();
    // No answer yet means that the menu is still open.
    EXPECT_EQ(answered.wait_for(300ms), std::future_status::timeout);
    host.Close();
    EXPECT_FALSE(answered.get());
    const std::lock_guard main(Platform::MainLock::Get());
    EXPECT_EQ(hostWindow->GetNativeView(), nullptr);
}

TEST_P(OnScreenTest, GivesTheKeysOfAListBackUnlessTheUserHasGoneOnElsewhere) {
    std::unique_ptr<ComboBox> box;
    const auto isOpen = [&box] { return box->IsPopupOpen(); };
    const auto isClosed = [&box] { return !box->IsPopupOpen(); };
    for (const bool goesOnElsewhere : {true, false}) {
        {
            // In a block of its own, as the run loop's thread needs the lock to handle the click
            // below.
            const std::lock_guard main(Platform::MainLock::Get());
            canvas->activateHostWindowOnFocus = true;
            box = std::make_unique<ComboBox>(hostWindow->GetFrame(), nullptr, "Box");
            box->SetWindowRect(100, 10, 80, 20);
            box->SetItems({"Hall", "Plate"});
        }
        // The box covers 120 to 200 and 40 to 60 on the screen, so both places hit it.
        Click(goesOnElsewhere ? 130 : 160, 50);
        ASSERT_TRUE(BecomesUnderMainLock(isOpen));
        std::optional<Host> other;
        // Either another program's window takes the keys, or a click lands in the editor below the
        // pad, which ends at 100. Only after the click is the editor expected to have the keys
        // again.
        if (goesOnElsewhere)
            other.emplace(dpi).TakeKeys();
        else
            Click(60, 110);
        EXPECT_TRUE(BecomesUnderMainLock(isClosed));
        const std::lock_guard main(Platform::MainLock::Get());
        EXPECT_EQ(GetPlatformSupportFactory().IsKeyWindow(hostWindow->GetNativeView()), !goesOnElsewhere);
        box.reset();
    }
}

TEST_P(OnScreenTest, ClosesAListByAClickOnItsBoxAlsoOverASlowLine) {
    std::unique_ptr<ComboBox> box;
    {
        const std::lock_guard main(Platform::MainLock::Get());
        box = std::make_unique<ComboBox>(hostWindow->GetFrame(), nullptr, "Box");
        box->SetWindowRect(100, 10, 80, 20);
        box->SetItems({"Hall", "Plate"});
    }
    const auto clickMakesIt = [&](bool open) {
        Click(160, 50);
        return BecomesUnderMainLock([&] { return box->IsPopupOpen() == open; });
    };
    EXPECT_TRUE(clickMakesIt(true));
    {
        // Stands for a server that answers slowly what the closing asks.
        const std::lock_guard main(Platform::MainLock::Get());
        // Runs while the list closes and holds that thread up for 150 ms. The same click must not
        // leave the list open afterwards.
        box->GetPopupHostWindow()->ResignedKey.Connect(*box, [] { std::this_thread::sleep_for(150ms); });
    }
    EXPECT_TRUE(clickMakesIt(false));
    EXPECT_TRUE(clickMakesIt(true));
    const std::lock_guard main(Platform::MainLock::Get());
    box.reset();
}

TEST_P(OnScreenTest, LosesAPressWhileTheScaleChanges) {
    std::unique_ptr<SimplePushButton> button;
    int clicks = 0;
    {
        const std::lock_guard main(Platform::MainLock::Get());
        button = std::make_unique<SimplePushButton>(hostWindow->GetFrame(), nullptr, "Button", "Save");
        button->SetWindowRect(0, 0, 200, 100);
        button->GetClickedSignal().Connect(*button, [&] { ++clicks; });
    }
    const auto isPressed = [&] { return button->IsPressed(); };
    server.Do("mousemove " + std::to_string(scale.ToPixels(60)) + " " + std::to_string(scale.ToPixels(70)) +
              " mousedown 1");
    ASSERT_TRUE(BecomesUnderMainLock(isPressed));
    // A short-lived host is enough: its constructor sets 144 dpi, a scale of 1.5 that differs from
    // the three tested ones.
    Host(24 * 6).Close();
    EXPECT_TRUE(BecomesUnderMainLock([&] { return !isPressed(); }));
    // The release of the lost press must not count as a click. The new press is still held when
    // the clicks are read, so the count stays 0.
    server.Do("mouseup 1 mousedown 1");
    EXPECT_TRUE(BecomesUnderMainLock(isPressed));
    const std::lock_guard main(Platform::MainLock::Get());
    EXPECT_EQ(clicks, 0);
    button.reset();
}

// Otherwise the window would jump once the user makes it larger.
TEST_P(OnScreenTest, KnowsWhereItsOwnWindowStandsAtANewScale) {
    std::unique_ptr<HostWindow> own;
    {
        const std::lock_guard main(Platform::MainLock::Get());
        own = GetPlatformSupportFactory().CreateHostWindow(canvas.get(), "Own Window");
        own->Create(nullptr, "Own Window", Rect::At(100, 60, 200, 100), false, true, {}, false);
    }
    const Platform::QuarterScale newScale(6);
    // The window stays at the same pixel while its points change. From 8 to 6 quarters, y goes
    // from 60 to pixel 120 and on to 80; the size remains 200x100 in points.
    const Platform::Point place = newScale.ToPoints(Platform::Point{scale.ToPixels(100), scale.ToPixels(60)});
    const Host other(24 * newScale.GetQuarters());
    EXPECT_TRUE(
        BecomesUnderMainLock([&] { return own->GetWindowRect() == Rect::At(place.x, place.y, 200, 100); }));
    const std::lock_guard main(Platform::MainLock::Get());
    own.reset();
}

// In quarters.
INSTANTIATE_TEST_SUITE_P(Scales, OnScreenTest, testing::Values(4, 5, 8));

} // namespace
} // namespace UI::Native
