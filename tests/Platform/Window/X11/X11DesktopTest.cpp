/*
 * Tests the X11 desktop against an X server of its own, with commands that play the user and
 * further connections that play hosts and other programs. The test's thread holds the main lock,
 * and the run loop's thread can serve the views only while Becomes or Do gives it up. A typical
 * test sends commands, waits with Becomes until the screen or the Client's notes show the effect,
 * and then checks the details. HostedViewTest adds a host with a view in it, and
 * ManagedX11DesktopTest runs with a window manager. The tests near the end that need a server of
 * another kind, or two in turn, start it themselves.
 */
#include "Platform/Window/X11/X11Desktop.h"

#include "Platform/Base/MainLock.h"
#include "Platform/Base/Screen.h"
#include "Platform/Window/DialogProcess.h"
#include "Platform/Window/FileURI.h"
#include "Platform/Window/X11/X11View.h"

#include <gtest/gtest.h>
#include <support/PeerProcess.h>
#include <support/PictureFile.h>
#include <support/Screen.h>
#include <support/TemporaryFolder.h>
#include <support/XServer.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <mutex>
#include <thread>

namespace Platform::X11 {
namespace {

using namespace std::chrono_literals;
using Kind = Input::Kind;

// Fills itself with one colour and notes what it hears.
struct Client : ViewClient {
    // Tests change it before they invalidate, so that a new picture can be told from the last one
    // on the screen.
    std::uint32_t color = 0xFF204060;
    // Paint hands out a pointer into this, so it has to outlive the call. The next picture
    // overwrites it.
    std::vector<std::uint32_t> pixels;
    std::vector<Input> inputs;
    std::vector<Change> changes;
    std::vector<Size> sizes;
    // Called from within OnInput, after the input has been noted, so it already finds it at the
    // end of inputs.
    std::function<void(const Input&)> onInput;
    std::function<bool()> onPaint; // false for no picture
    // In points. Paint makes its picture as large as this says, so a test that resizes the view
    // with SetRect changes it as well.
    Size size{200, 100};
    // Doesn't follow the view by itself. Tests that compare pixels at another scale set it before
    // they write the new dpi.
    QuarterScale scale;
    // Counts the pictures that were delivered, not the calls that onPaint refused.
    int paints = 0;
    bool takesKeys = true;

    // Ignores the rectangles and fills the whole picture, so what changes on the screen outside of
    // them tells that too much was copied. With 200 by 100 points and 8 quarters, it is 400 by 200
    // pixels with a factor of 2.
    Pixels Paint(std::span<const Rect>) override {
        if (onPaint && !onPaint())
            return {};
        ++paints;
        const auto [width, height] = scale.ToPixels(size);
        pixels.assign(std::size_t(width) * height, color);
        return {pixels.data(), width, height, width, scale.GetFactor()};
    }

    // Without takesKeys, keys are noted but declined, which leaves them to the host. Mouse input
    // counts as taken in either case.
    bool OnInput(const Input& input) override {
        inputs.push_back(input);
        if (onInput)
            onInput(input);
        const bool isKey = input.kind == Kind::KeyDown || input.kind == Kind::KeyUp;
        return !isKey || takesKeys;
    }

    void OnResized(Size newSize) override { sizes.push_back(size = newSize); }

    void OnChanged(Change change) override { changes.push_back(change); }

    std::vector<Kind> GetKinds() const {
        std::vector<Kind> kinds;
        std::ranges::transform(inputs, std::back_inserter(kinds), &Input::kind);
        return kinds;
    }

    // The keys' characters, and what they typed.
    std::pair<std::u16string, std::string> GetTyped() const {
        std::pair<std::u16string, std::string> typed;
        // Characters count at the press alone, text wherever it comes. A dead key has the
        // character 0 and so adds nothing, but the letter after it brings the composed text.
        for (const Input& input : inputs) {
            if (input.kind == Kind::KeyDown && input.character != 0)
                typed.first += input.character;
            typed.second += input.text;
        }
        return typed;
    }
};

// A host with a window of its own, which hears of keys.
class Host {
public:
    // Uses a connection of its own, so that its events and its grabs are those of another program
    // to the desktop under test. The window is 400 by 300 pixels, and a view at 10, 20 in it
    // appears at 60, 60 on the screen.
    explicit Host(Point place = {50, 40}) {
        const std::uint32_t events = XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE;
        // The values must stand in the order of the mask's bits. The border and the colour map are
        // given because the server refuses a window whose depth or visual differs from its
        // parent's if it has to inherit them.
        const std::uint32_t values[] = {0x00808080, 0, events, connection->GetColorMap()};
        xcb_create_window(
            *connection, connection->GetDepth(), window, connection->GetRoot(), std::int16_t(place.x),
            std::int16_t(place.y), 400, 300, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, connection->GetVisual(),
            XCB_CW_BACK_PIXEL | XCB_CW_BORDER_PIXEL | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
        // The mark of a window that a window manager looks after, which most of these tests run
        // without. 1 is the normal state, and 0 means that there is no icon window.
        connection->SetWords(window, connection->GetAtom(Atom::WMState), connection->GetAtom(Atom::WMState),
                             {1, 0});
        // Views give this as their title, since they have none of their own.
        connection->SetText(window, connection->GetAtom(Atom::NetName), connection->GetAtom(Atom::UTF8String),
                            "Übersicht");
        xcb_map_window(*connection, window);
        Sync();
    }

    void Sync() const {
        // The server answers a connection's requests in their order. Once this reply is here,
        // everything that was sent before it has been done.
        std::free(xcb_get_input_focus_reply(*connection, xcb_get_input_focus(*connection), nullptr));
    }

    // Sets the user's scale, as desktops do.
    void WriteDPI(int dpi) const {
        // 24 dpi make a quarter, so 192 stands for 8 quarters, a scale of 2. The line before it
        // checks that the right entry is found among others.
        connection->SetText(connection->GetRoot(), XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING,
                            "Xcursor.size:\t24\nXft.dpi:\t" + std::to_string(dpi) + "\n");
        Sync();
    }

    void Close() const {
        // The server destroys the windows inside it too, also those of other connections, so a
        // view in it goes as well. The connection stays open.
        xcb_destroy_window(*connection, window);
        Sync();
    }

    void TakeFocus(std::uint32_t since = XCB_CURRENT_TIME) const {
        // The server ignores a request whose time lies before the last change of the focus. With
        // XCB_CURRENT_TIME it takes effect in any case, provided that the window is visible.
        xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, window, since);
        Sync();
    }

    // Grabs all keys of the screen. False when another program has them.
    bool GrabKeys() const {
        const ReplyPointer<xcb_grab_keyboard_reply_t> reply(
            xcb_grab_keyboard_reply(*connection,
                                    xcb_grab_keyboard(*connection, false, window, XCB_CURRENT_TIME,
                                                      XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
                                    nullptr));
        return reply->status == XCB_GRAB_STATUS_SUCCESS;
    }

    void UngrabKeys() const {
        xcb_ungrab_keyboard(*connection, XCB_CURRENT_TIME);
        Sync();
    }

    bool AreKeysGrabbed() const {
        // Only one connection can have the grab, so a failed attempt shows that another one holds
        // it. Ungrabbing afterwards ends a grab of our own and leaves that of another connection
        // alone.
        const bool isFree = GrabKeys();
        UngrabKeys();
        return !isFree;
    }

    std::vector<int> TakeKeys() const {
        // Makes sure that the events of what the server has already done are in the queue.
        Sync();
        std::vector<int> types;
        // Empties the queue, including events of other kinds. A key is thus reported once, and
        // tests that wait for several collect them over repeated calls.
        while (Event event{xcb_poll_for_event(*connection)}) {
            if (event.GetType() == XCB_KEY_PRESS || event.GetType() == XCB_KEY_RELEASE)
                types.push_back(event.GetType());
        }
        return types;
    }

    const std::unique_ptr<Connection> connection = Connection::Open();
    // Comes after the connection, which has to exist before it can give out an id.
    const WindowID window = xcb_generate_id(*connection);
};

class X11DesktopTest : public testing::Test {
protected:
    explicit X11DesktopTest(bool withWindowManager = false) : server(withWindowManager) {}

    // The run loop's thread serves the views meanwhile.
    template <typename Condition>
    bool Becomes(const Condition& condition, std::chrono::milliseconds patience = 10s) {
        // Checks the condition with the main lock held, so that it may look at views and clients
        // without further ado. It may run many times, and some conditions do something at each
        // attempt, such as taking the focus again. Where a test expects that nothing happens, the
        // whole patience passes, so such a test passes a short one.
        const auto end = std::chrono::steady_clock::now() + patience;
        while (std::chrono::steady_clock::now() < end) {
            if (condition())
                return true;
            // The lock may be held several times over, and the other thread gets it only when all
            // levels are given up. Exactly as many are taken back.
            const unsigned levels = MainLock::Get().GiveUp();
            std::this_thread::sleep_for(2ms);
            MainLock::Get().TakeBack(levels);
        }
        return false;
    }

    // Does what the user would, while the run loop's thread is free.
    std::string Do(const std::string& commands) {
        // Tests that need the input to pile up before a view hears of it call server.Do directly
        // instead, and so keep the lock.
        const unsigned levels = MainLock::Get().GiveUp();
        auto answer = server.Do(commands);
        MainLock::Get().TakeBack(levels);
        return answer;
    }

    template <typename T>
    bool IsReady(const std::future<T>& answer) {
        // Looks again and again instead of blocking in get, since the item that answers needs the
        // main lock, which this thread would keep.
        return Becomes([&] { return answer.wait_for(0s) == std::future_status::ready; });
    }

    bool Shows(Point at, std::uint32_t color) {
        // The place is in the desktop's points, not in pixels. At a scale of 2, the point 100, 100
        // is found at the pixel 200, 200.
        return Becomes([&] { return desktop->GetPixel(at) == color; });
    }

    // Writes a picture of the screen's upper left, for a look at it.
    void Picture(const std::string& name) const {
        // The part that is read must lie within the screen, or the server refuses the request.
        const auto connection = Connection::Open();
        const ReplyPointer<xcb_get_image_reply_t> image(xcb_get_image_reply(
            *connection,
            xcb_get_image(*connection, XCB_IMAGE_FORMAT_Z_PIXMAP, connection->GetRoot(), 0, 0, 600, 400, ~0u),
            nullptr));
        const auto* const data = reinterpret_cast<const std::uint32_t*>(xcb_get_image_data(image.get()));
        std::vector<std::uint32_t> pixels(data, data + 600 * 400);
        // Pixels of the screen needn't have an alpha value, and without one the picture would be
        // transparent.
        for (std::uint32_t& pixel : pixels)
            pixel |= 0xFF000000;
        TestSupport::WritePicture(name, {pixels.data(), 600, 400, 600});
    }

    // An open list has the keys of the view that it belongs to.
    void CheckList() {
        // Runs both with and without a window manager. First it checks that the list hears keys
        // and the mouse while the host's window keeps the server's focus. Then it goes through the
        // ways in which a user turns to something else, each of which has to take the keys from
        // the list.
        const Host host;
        Client client, list;
        list.color = 0xFFFFFFE0;
        std::unique_ptr<View> view, popup;
        {
            const std::lock_guard main(MainLock::Get());
            view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
        }
        const auto getPlace = [&] {
            static_cast<X11View&>(*view).ForgetOrigin(); // a window manager moves the host
            return view->GetRectOnScreen();
        };
        // A window manager may take its time to place the host, so the place is asked for anew at
        // each attempt.
        ASSERT_TRUE(Becomes([&] {
            const Rect place = getPlace();
            return desktop->GetPixel({place.x, place.y}) == client.color;
        }));
        const auto pressAt = [&](int x, int y) { // in the view
            const Rect place = getPlace();
            Do("mousemove " + std::to_string(place.x + x) + " " + std::to_string(place.y + y) + " click 1");
        };
        // The list gets the keys by way of its owner, which is why the view is clicked first and
        // must have them. An ASSERT in here leaves only this function, not the test.
        const auto open = [&] {
            pressAt(20, 20);
            ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
            const std::lock_guard main(MainLock::Get());
            popup = desktop->OpenWindow(
                {.rect = {700, 500, 200, 100}, .borderless = true, .owner = view.get()}, list);
            popup->MakePopup();
            popup->Show(true);
            popup->TakeKeys();
        };
        // Counts over the whole list of inputs, so a character can serve only once in this test.
        // Down and Up are therefore different keys.
        const auto hears = [&](char16_t character) {
            return Becomes([&] {
                return std::ranges::count(list.inputs, character, &Input::character) ==
                       2; // press and release
            });
        };
        // The list lies far from the host, so that its clicks can't be mistaken for clicks in the
        // view.
        open();
        ASSERT_TRUE(Shows({701, 501}, list.color));
        Do("key Down mousemove 710 510 click 1");
        EXPECT_TRUE(hears(KeyCharacters::Down));
        EXPECT_TRUE(Becomes([&] { return list.inputs.back().kind == Kind::Up; }));
        EXPECT_TRUE(popup->HasKeys());
        EXPECT_EQ(Do("getwindowfocus"), std::to_string(host.window)); // in which our own one has them

        // Some window managers give the keys back to the host's window whenever that happens.
        ASSERT_TRUE(Becomes([&] {
            // With the focus at the host's window, the list can hear keys only through a grab of
            // the keyboard, which AreKeysGrabbed notices. The focus is set at each attempt, since
            // one time may not be enough.
            host.TakeFocus();
            return host.AreKeysGrabbed();
        }));
        Do("key Up");
        EXPECT_TRUE(hears(KeyCharacters::Up));
        EXPECT_TRUE(popup->HasKeys());
        Close(popup);
        EXPECT_TRUE(Becomes([&] { return !host.AreKeysGrabbed(); }));

        const std::function<void()> ways[] = {
            [&] { pressAt(30, 30); }, [&] { pressAt(250, 150); }, // in the host's window
            [&] { pressAt(1000, 600); },
            [&] { // on the title of the host's window under Wayland, which reports no press there
                Do("mousemove 5 5");
                host.TakeFocus();
            },
            [&] { Do("windowmove --sync " + std::to_string(host.window) + " 150 90"); }};
        // Each way gets a new list, because the last one has lost its keys. A failure prints the
        // index of the way, counted from 0.
        for (const auto& goOn : ways) {
            open();
            EXPECT_TRUE(popup->HasKeys());
            goOn();
            EXPECT_TRUE(Becomes([&] { return !popup->HasKeys(); })) << &goOn - ways;
            Close(popup);
        }
        Close(view);
    }

    // Asks from an item of the run loop, as all of the editor does.
    template <typename Ask>
    auto AskLater(const Ask& ask) {
        // A promise can't be copied, but the function that holds it may be, hence the shared
        // pointer. The question itself is copied too, though what it refers to has to live until
        // the answer is there.
        const auto answer = std::make_shared<std::promise<decltype(ask())>>();
        // The copy of openQuestions lives as long as the item does, so its use count tells how
        // many questions are still open.
        RunLoop::Get().Post([=, question = openQuestions] { answer->set_value(ask()); });
        return answer->get_future();
    }

    // A test that failed may have left a question open.
    void TearDown() override {
        // A count of 1 means that only the fixture's own pointer is left. The desktop must not go
        // before that, since the items use it.
        EXPECT_TRUE(Becomes([&] { return openQuestions.use_count() == 1; }));
    }

    void Close(std::unique_ptr<View>& view) {
        // This thread may hold the lock already, as it can be taken more than once. The run loop's
        // thread must not serve the view while it is destroyed.
        const std::lock_guard main(MainLock::Get());
        view.reset();
    }

    // The order of these members matters. The lock is taken first and released last, so that the
    // desktop opens and closes under it. The server has to run before the desktop connects, and
    // outlives it.
    const std::unique_lock<MainLock> mainThread{MainLock::Get()}; // given up while a test waits
    const TestSupport::XServer server;
    std::unique_ptr<X11Desktop> desktop = X11Desktop::Open();

private:
    // Its number means nothing, only its use count does.
    const std::shared_ptr<int> openQuestions = std::make_shared<int>();
};

// Has a view in the host's window.
class HostedViewTest : public X11DesktopTest {
protected:
    // The host is at 50, 40 and the view at 10, 20 in it, so the view's first pixel is 60, 60.
    // Tests begin once the pixel after it shows the client's colour, and thus with at least one
    // picture painted.
    void SetUp() override { ASSERT_TRUE(Shows({61, 61}, 0xFF204060)); }

    void TearDown() override {
        // Closes the view while its client, the host and the desktop are all still there, and only
        // then waits for open questions.
        Close(view);
        X11DesktopTest::TearDown();
    }

    bool HearsLast(Kind kind, char16_t character = 0) {
        // Looks at the last input alone, so the commands before it should end with what is waited
        // for. Mouse input has the character 0, which is the default.
        return Becomes([&] {
            return !client.inputs.empty() && client.inputs.back().kind == kind &&
                   client.inputs.back().character == character;
        });
    }

    // For a moment after a click, the view takes them back.
    void GiveHostTheKeys() {
        // Takes the focus at each attempt, since a single request may be undone by the view.
        ASSERT_TRUE(Becomes([&] {
            host.TakeFocus();
            return !view->HasKeys();
        }));
    }

    Event AwaitPressInHost() {
        Event key;
        // Throws away whatever comes before the press. The result is empty if none came in time,
        // so tests check it before they use it.
        EXPECT_TRUE(Becomes([&] {
            key = Event(xcb_poll_for_event(*host.connection));
            return key && key.GetType() == XCB_KEY_PRESS;
        }));
        return key;
    }

    // Hosts with GTK send the view the keys that they have heard of.
    void HandOn(const Event& press, std::uint8_t type) const {
        // Everything but the type and the window stays as in the press, above all the key's number
        // and its time. This makes a release out of a press where a test wants one.
        auto key = press.As<xcb_key_press_event_t>();
        key.response_type = type;
        key.event = static_cast<X11View&>(*view).GetWindow();
        // With an empty event mask, the server delivers the event to the program that created the
        // window, whatever that has selected.
        xcb_send_event(*host.connection, false, key.event, XCB_EVENT_MASK_NO_EVENT,
                       reinterpret_cast<const char*>(&key));
        host.Sync();
    }

    // The view is made last and destroyed first, since it uses both the host and the client.
    const Host host;
    Client client;
    std::unique_ptr<View> view = OpenChild();

private:
    std::unique_ptr<View> OpenChild() {
        const std::lock_guard main(MainLock::Get());
        return desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    }
};

TEST_F(HostedViewTest, ShowsAViewInTheHostsWindow) {
    // This is one pixel to the left of the view and still shows the host's grey.
    EXPECT_TRUE(Shows({59, 61}, 0xFF808080));
    {
        const std::lock_guard main(MainLock::Get());
        EXPECT_EQ(view->GetRectOnScreen(), (Rect{60, 60, 200, 100}));
        EXPECT_EQ(desktop->FindView({100, 100}), view.get());
        EXPECT_EQ(view->GetTitle(), "Übersicht");
        client.color = 0xFFFF0000;
        // The part begins at 70, 70 on the screen. The client paints everything red, but 69, 71
        // lies outside and must keep its old colour.
        view->Invalidate({10, 10, 20, 20});
    }
    EXPECT_TRUE(Shows({71, 71}, 0xFFFF0000));
    EXPECT_TRUE(Shows({69, 71}, 0xFF204060));

    // Destroys the view's window from outside, which the client must hear of.
    host.Close();
    EXPECT_TRUE(
        Becomes([&] { return !client.changes.empty() && client.changes.back() == Change::Destroyed; }));
}

// Tool tips look for the view below the mouse, and then use its place.
TEST_F(HostedViewTest, KnowsItsPlaceWhereTheHostHasMovedIt) {
    // Lets the view learn its place before the host moves by 100 in both directions. This thread
    // keeps the lock from here to the end, so the run loop's thread can't have handled the news of
    // the move when the desktop is asked. FindView comes first, as it does for tool tips.
    EXPECT_EQ(view->GetRectOnScreen(), (Rect{60, 60, 200, 100}));
    const std::uint32_t place[] = {150, 140};
    xcb_configure_window(*host.connection, host.window, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, place);
    host.Sync();
    EXPECT_EQ(desktop->FindView({200, 200}), view.get());
    EXPECT_EQ(view->GetRectOnScreen(), (Rect{160, 160, 200, 100}));
}

TEST_F(HostedViewTest, ShowsWhatMovesWhileItPaints) {
    // The first call invalidates the lower half and lets the picture be painted, in the new colour
    // throughout. The second call, for the lower half, gives no picture. The screen's last row can
    // therefore change only if the lower half is shown out of the first picture.
    client.onPaint = [&, isFirst = true]() mutable {
        if (isFirst)
            view->Invalidate({0, 50, 200, 50});
        return std::exchange(isFirst, false);
    };
    client.color = 0xFF808080;
    view->Invalidate({0, 0, 200, 50});
    EXPECT_TRUE(Shows({61, 159}, client.color));
}

// An overlay, or the spectrum of silence, would keep a slow line busy.
TEST_F(HostedViewTest, SendsOnlyWhatIsNewInAPicture) {
    // Counts what the desktop's connection sends from the invalidation until the client has
    // painted. Waiting for the paint is part of its work, so it is also called where the number
    // doesn't matter.
    const auto countBytes = [&](std::uint32_t color, Rect rect) {
        const int paints = client.paints;
        const auto before = xcb_total_written(desktop->GetConnection());
        client.color = color;
        view->Invalidate(rect);
        EXPECT_TRUE(Becomes([&] { return client.paints > paints; }));
        return xcb_total_written(desktop->GetConnection()) - before;
    };
    constexpr Rect whole{0, 0, 200, 100};
    constexpr std::uint32_t grey = 0xFF707070, red = 0xFFFF0000;
    // All 20000 pixels are new, and at 4 bytes each that makes 80000 bytes.
    EXPECT_GT(countBytes(grey, whole), 200 * 100 * 4);
    // The client paints again, but the picture is the same, so hardly more than the bare requests
    // may be sent.
    EXPECT_LT(countBytes(grey, whole), 1000);
    // Two red patches of 10 by 10 in a grey picture. When all is grey again, they are the only
    // difference: 800 bytes of pixels, far below the 80000 of the whole.
    countBytes(red, {190, 0, 10, 10});
    countBytes(red, {50, 40, 10, 10});
    // The last pixel of the second patch, 59, 49 in the view.
    EXPECT_TRUE(Shows({119, 109}, red));
    EXPECT_LT(countBytes(grey, whole), 2000);
    EXPECT_TRUE(Shows({119, 109}, grey));

    // Hiding must not lose what is known about the picture on the screen, or showing the view
    // would send it anew.
    view->Show(false);
    view->Show(true);
    EXPECT_LT(countBytes(grey, whole), 2000);
    client.size = {220, 100};
    view->SetRect({10, 20, 220, 100});
    EXPECT_LT(countBytes(grey, whole), 2000); // a plain picture needs no pixels
    // The last pixel of the 20 columns that have been added.
    EXPECT_TRUE(Shows({279, 159}, grey));
}

// Otherwise what the host asks would wait behind all pictures of a moving spectrum.
TEST_F(HostedViewTest, PaintsAgainWhenTheServerHasTheLastPicture) {
    const int paints = client.paints;
    // From here the server reads nothing, so it can't confirm any picture. The view may send one
    // and then has to wait, however often it is invalidated.
    server.Pause();
    for (int picture = 0; picture < 20; ++picture) {
        {
            const std::lock_guard main(MainLock::Get());
            view->Invalidate({0, 0, 10, 10});
        }
        const auto end = std::chrono::steady_clock::now() + 5ms;
        // The condition merely measures time. Becomes gives up the lock meanwhile, so that the
        // view could paint in each of the 20 rounds if it wanted to.
        Becomes([&] { return std::chrono::steady_clock::now() > end; });
    }
    EXPECT_EQ(client.paints, paints + 1);
    // Set while a repaint is still due. The picture that follows the answer must show the newest
    // state, not that of the first invalidation.
    client.color = 0xFFFF0000;
    server.Resume();
    EXPECT_TRUE(Shows({61, 61}, client.color));
}

// Sending reads what has arrived, so that the connection itself has no news any more.
TEST_F(HostedViewTest, HearsOfWhatHappensWhileAnotherViewCloses) {
    Client otherClient;
    auto other = desktop->OpenWindow({.rect = {300, 200, 20, 10}, .borderless = true}, otherClient);
    // The test runs the loop's steps itself here, so it decides exactly when the desktop looks at
    // its connection.
    RunLoop::Manual loop;
    const auto step = [&] {
        for (int i = 0; i < 20; ++i)
            loop.Step();
    };
    // Handles what opening the windows has caused, so that only the click's input is counted
    // afterwards.
    step();
    client.inputs.clear();
    // Doesn't go through Do, as the click has to stay unread until the other view closes. After
    // the host's Sync, the server has dealt with it and sent its events on their way.
    server.Do("mousemove 100 100 click 1");
    host.Sync();
    Close(other);
    // The events now wait in the connection's own queue, and the socket has nothing new to report.
    // The loop must find them all the same.
    step();
    EXPECT_FALSE(client.inputs.empty());
}

// The hints may be in another unit than ours.
TEST_F(HostedViewTest, KeepsTheSizeHintsThatOthersGaveIt) {
    const std::lock_guard main(MainLock::Get());
    const auto window = WindowID(view->GetNativeHandle());
    const std::vector<std::uint32_t> hints{256};
    // Replaces the whole property with a single word. Neither the new size nor the new limits may
    // change it, which the comparison at the end checks.
    host.connection->SetWords(window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
    host.Sync();
    view->SetRect({10, 20, 300, 150});
    view->SetLimits({}, Size{400, 300});
    view->GetNativeHandle(); // by then the server has heard of it
    EXPECT_EQ(host.connection->GetWords(window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS), hints);
}

// Some toolkits take over the requests of windows inside theirs, and then never answer.
TEST_F(X11DesktopTest, HasItsSizeInAHostThatTakesOverRequests) {
    const Host host;
    // With this mask, the server passes requests to map or resize the windows inside to the host
    // instead of carrying them out. The host here never reads them, so the view has to get by
    // without its help.
    const std::uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    xcb_change_window_attributes(*host.connection, host.window, XCB_CW_EVENT_MASK, &events);
    host.Sync();
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    ASSERT_TRUE(Shows({61, 61}, client.color));
    client.size = {300, 150};
    view->SetRect({10, 20, 300, 150});
    // The last pixel of the larger view, which shows that the window has really grown and that the
    // picture fills it.
    EXPECT_TRUE(Shows({359, 209}, client.color));
    Close(view);
}

TEST_F(X11DesktopTest, ShowsTheLatestPictureInAHostThatIsShownLate) {
    const Host host;
    // A view inside a hidden window isn't visible either, and the server doesn't keep what is
    // drawn into it. The view paints nevertheless, twice, and the second picture must be the one
    // that shows once the host is mapped.
    xcb_unmap_window(*host.connection, host.window);
    host.Sync();
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    ASSERT_TRUE(Becomes([&] { return client.paints == 1; }));
    client.color = 0xFFFF0000;
    view->Invalidate({0, 0, 200, 100});
    ASSERT_TRUE(Becomes([&] { return client.paints == 2; }));
    xcb_map_window(*host.connection, host.window);
    host.Sync();
    EXPECT_TRUE(Shows({61, 61}, client.color));
    Close(view);
}

TEST_F(X11DesktopTest, ShowsItselfWhereTheHostHasMappedIt) {
    const Host host;
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    // The lock has been held since the view was opened, so the run loop's thread hasn't served it
    // yet when the host maps its window.
    xcb_map_window(*host.connection, WindowID(view->GetNativeHandle()));
    host.Sync();
    EXPECT_TRUE(Shows({61, 61}, client.color));
    Close(view);
}

TEST_F(HostedViewTest, HearsOfTheMouse) {
    // The mouse begins at 10, 20 in the view. After two quick clicks, a third press is dragged out
    // of the view and released there. Then come a right click with Ctrl while the left button is
    // down, the wheel in two directions, and the way out.
    Do("mousemove 70 80 click --repeat 2 --delay 10 1 mousedown 1 mousemove 400 300 mouseup 1 "
       "mousemove 80 80 mousedown 1 keydown ctrl click 3 keyup ctrl mouseup 1 click 4 click 7 mousemove 5 5");
    EXPECT_TRUE(
        Becomes([&] { return client.GetKinds().size() > 3 && client.inputs.back().kind == Kind::Leave; }));
    std::string heard;
    // Indexed by the kind, so the names must stand in the order of the enumeration, which has the
    // mouse's kinds first, up to Leave.
    const char* const names[] = {"Down", "Up", "Move", "Wheel", "Enter", "Leave"};
    for (const Input& input : client.inputs) {
        // The last number is the count of clicks or the distance of the wheel. One of the two is
        // 0, so their sum serves for both.
        if (input.kind <= Kind::Leave)
            heard += std::string(names[int(input.kind)]) + " " + std::to_string(input.at.x) + "," +
                     std::to_string(input.at.y) + " " + std::to_string(input.flags) + " " +
                     std::to_string(input.clicks + int(input.dx + input.dy)) + "\n";
    }
    // While a button is held, the view goes on hearing of the mouse outside: 400, 300 on the
    // screen is 340, 240 in the view. The clicks count up to 3, and begin at 1 again after the
    // drag.
    EXPECT_EQ(heard, "Enter 10,20 0 0\nMove 10,20 0 0\n"
                     "Down 10,20 0 1\nUp 10,20 0 0\nDown 10,20 0 2\nUp 10,20 0 0\n"
                     "Down 10,20 0 3\nLeave 340,240 1 0\nMove 340,240 1 0\nUp 340,240 0 0\n"
                     "Enter 20,20 0 0\nMove 20,20 0 0\nDown 20,20 0 1\n"
                     "Down 20,20 36 1\nUp 20,20 36 0\nUp 20,20 0 0\n"
                     "Wheel 20,20 0 120\nWheel 20,20 0 -120\nLeave -55,-55 0 0\n");
}

// As when the user lets go of a host's fader here.
TEST_F(HostedViewTest, HearsOfTheMouseAfterADragFromAnotherProgram) {
    const Host other({500, 40});
    // A window that takes the press gets all of the mouse until the release. The view hears
    // nothing when the mouse comes over it, and must notice it after the button is up.
    const std::uint32_t events = XCB_EVENT_MASK_BUTTON_PRESS;
    xcb_change_window_attributes(*other.connection, other.window, XCB_CW_EVENT_MASK, &events);
    other.Sync();
    Do("mousemove 510 50 mousedown 1 mousemove 70 80 mouseup 1");
    EXPECT_TRUE(HearsLast(Kind::Enter));
    Do("mousemove 5 5");
    EXPECT_TRUE(HearsLast(Kind::Leave));
}

// Tool tips ignore input.
TEST_F(HostedViewTest, HearsThroughWindowsThatIgnoreInput) {
    for (const bool ignoresInput : {true, false}) {
        Client other;
        other.color = 0xFFFFFFE0;
        std::unique_ptr<View> above;
        {
            const std::lock_guard main(MainLock::Get());
            // Covers the view exactly. The client of the window that ignores input must stay
            // without any, and otherwise it gets the click instead of the view.
            above = desktop->OpenWindow(
                {.rect = {60, 60, 200, 100}, .borderless = true, .ignoresInput = ignoresInput}, other);
            above->Show(true);
        }
        ASSERT_TRUE(Shows({71, 81}, 0xFFFFFFE0));
        client.inputs.clear();
        Do("mousemove 70 80 click 1");
        // Whichever of the two should hear the click. The line after the wait checks that the
        // other window's notes fit.
        const auto& heard = (ignoresInput ? client : other).inputs;
        EXPECT_TRUE(Becomes([&] { return !heard.empty() && heard.back().kind == Kind::Up; }));
        EXPECT_EQ(other.inputs.empty(), ignoresInput);
        Close(above);
    }
}

// Two rectangles that are too large to reach the server at once.
TEST_F(X11DesktopTest, ShowsAllOfAPictureAtOnce) {
    constexpr Rect rect{0, 0, 1200, 780};
    // Leaves 40 rows between two rectangles of 370 rows each. Each of them has 1200 * 370 * 4 =
    // 1776000 bytes of pixels.
    constexpr int gap = 40;
    Client client;
    client.size = {rect.width, rect.height};
    std::unique_ptr<View> view;
    {
        const std::lock_guard main(MainLock::Get());
        view = desktop->OpenWindow({.rect = rect, .borderless = true}, client);
        view->Show(true);
    }
    ASSERT_TRUE(Shows({1, 1}, client.color));
    // Looks at the screen through a connection of its own, which the server may serve between any
    // two requests of the desktop.
    const auto viewer = Connection::Open();
    int torn = 0;
    EXPECT_TRUE(Becomes([&] {
        const ReplyPointer<xcb_get_image_reply_t> image(xcb_get_image_reply(
            *viewer,
            xcb_get_image(*viewer, XCB_IMAGE_FORMAT_Z_PIXMAP, viewer->GetRoot(), 0, 0, 1, rect.height, ~0u),
            nullptr));
        const auto* const column = reinterpret_cast<const std::uint32_t*>(xcb_get_image_data(image.get()));
        // The first row belongs to the upper rectangle and the last one to the lower. If they
        // differ, the screen has shown one half of a picture without the other.
        torn += column[0] != column[rect.height - 1];
        // Switches between two colours, so that consecutive pictures differ in each row.
        client.color ^= 0xFFFFFF;
        view->Invalidate({0, 0, rect.width, (rect.height - gap) / 2});
        view->Invalidate({0, (rect.height + gap) / 2, rect.width, (rect.height - gap) / 2});
        return client.paints > 50;
    }));
    EXPECT_EQ(torn, 0);
    Close(view);
}

TEST_F(X11DesktopTest, GivesAListTheKeysUntilTheUserGoesOn) { CheckList(); }

// Otherwise Xwayland never hears that a finger was lifted from the list, and takes no other touch.
TEST_F(HostedViewTest, KeepsAListUntilThePressThatClosesItHasEnded) {
    Client list;
    list.color = 0xFFFFFFE0;
    std::unique_ptr<View> popup;
    // Hides the list from within the press, as choosing an item does.
    list.onInput = [&](const Input& input) {
        if (input.kind == Kind::Down)
            popup->Show(false);
    };
    {
        const std::lock_guard main(MainLock::Get());
        popup = desktop->OpenWindow({.rect = {700, 500, 200, 100}, .borderless = true, .owner = view.get()},
                                    list);
        popup->MakePopup();
        popup->Show(true);
    }
    ASSERT_TRUE(Shows({701, 501}, list.color));
    Do("mousemove 720 520 mousedown 1");
    ASSERT_TRUE(Becomes([&] { return !list.inputs.empty() && list.inputs.back().kind == Kind::Down; }));
    // The client has already hidden the list, but its window must stay on the screen until the
    // button is up.
    EXPECT_EQ(desktop->GetPixel({701, 501}), list.color);
    Do("mouseup 1");
    EXPECT_TRUE(Becomes([&] { return desktop->GetPixel({701, 501}) != list.color; }));
    Close(popup);
}

TEST_F(HostedViewTest, GivesTheHostWhatNobodyWants) {
    Do("mousemove 70 80 click 1 key a");
    // Enter, Move, Down, Up, KeyDown and KeyUp, which is why the key's press has the index 4
    // below.
    EXPECT_TRUE(Becomes([&] { return client.inputs.size() >= 6; }));
    EXPECT_EQ(client.changes, std::vector{Change::GainedKeys});
    EXPECT_TRUE(host.TakeKeys().empty());
    EXPECT_EQ(client.inputs[4].character, u'a');
    EXPECT_EQ(client.inputs[4].text, "a");

    // A key that xdotool makes for itself has gone again before a busy machine reads it.
    constexpr xcb_keycode_t spareKey = 254;
    // Gives the dead acute to a key number of its own for the whole test, so that the command
    // below finds it there.
    constexpr xcb_keysym_t deadAcute = 0xFE51;
    xcb_change_keyboard_mapping(*host.connection, 1, spareKey, 1, &deadAcute);
    host.Sync();
    client.inputs.clear();
    // A dead key, a letter, then keys that each have a character but no text. Only the composed é
    // may count as typed, while the characters hold the plain e, and the z that was pressed with
    // Ctrl.
    Do("key dead_acute e Shift+Tab ctrl+z F5 KP_Enter BackSpace");
    // However many keys the keyboard has needed.
    EXPECT_TRUE(HearsLast(Kind::KeyUp, KeyCharacters::Backspace));
    const auto [characters, text] = client.GetTyped();
    EXPECT_EQ(characters, u"e\x19z\xF708\x03\x7F");
    EXPECT_EQ(text, "é");

    client.takesKeys = false;
    Do("key space");
    std::vector<int> keys;
    EXPECT_TRUE(Becomes([&] {
        // Each call empties the host's queue, so the press and the release are gathered over
        // several.
        for (const int key : host.TakeKeys())
            keys.push_back(key);
        return keys.size() >= 2;
    }));
    EXPECT_EQ(keys, (std::vector{XCB_KEY_PRESS, XCB_KEY_RELEASE}));
}

// Escape closes a dialog as it is pressed, and would then close what is open in the editor.
TEST_F(HostedViewTest, HearsNoReleaseOfAKeyThatADialogHasTaken) {
    Do("mousemove 70 80 click 1");
    // Takes the focus before the key goes down, so that the press goes to the dialog and only the
    // release to the view.
    const Host dialog({700, 500});
    dialog.TakeFocus();
    ASSERT_TRUE(Becomes([&] { return !view->HasKeys(); }));
    Do("keydown Escape");
    {
        const std::lock_guard main(MainLock::Get());
        view->TakeKeys();
    }
    ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
    // The a is there to wait for. Input arrives in order, so once its release has come, that of
    // Escape would have been noted too.
    Do("keyup Escape key a");
    EXPECT_TRUE(HearsLast(Kind::KeyUp, u'a'));
    EXPECT_EQ(std::ranges::count(client.inputs, KeyCharacters::Escape, &Input::character), 0);
}

TEST_F(HostedViewTest, HearsNoReleaseOfAKeyThatHasClosedAnotherView) {
    for (const bool hasKeys : {true, false}) { // or the mouse alone brings it the keys
        Client other;
        std::unique_ptr<View> closing;
        GiveHostTheKeys();
        {
            const std::lock_guard main(MainLock::Get());
            // Lies over the left half of the view, below the mouse at 70, 80. Without TakeKeys,
            // the host's window keeps the focus, and the server gives the keys to the window below
            // the mouse inside it.
            closing = desktop->OpenChild(host.window, {10, 20, 100, 100}, other);
            if (hasKeys)
                closing->TakeKeys();
        }
        ASSERT_TRUE(Becomes([&] { return other.paints > 0; }));
        Do("mousemove 70 80 keydown Escape");
        ASSERT_TRUE(Becomes(
            [&] { return !other.inputs.empty() && other.inputs.back().character == KeyCharacters::Escape; }));
        // Escape is still down here. Its release then goes to the view that lay beneath, which has
        // never heard of the press.
        Close(closing);
        if (hasKeys) {
            const std::lock_guard main(MainLock::Get());
            view->TakeKeys();
        }
        Do("keyup Escape key a");
        EXPECT_TRUE(HearsLast(Kind::KeyUp, u'a'));
        EXPECT_EQ(std::ranges::count(client.inputs, KeyCharacters::Escape, &Input::character), 0) << hasKeys;
        client.inputs.clear();
    }
}

// Else a note that the host plays with the computer's keys would sound on.
TEST_F(HostedViewTest, GivesTheHostTheReleaseOfAKeyWhosePressItHad) {
    for (const bool isHandedOn : {false, true}) { // as hosts with GTK do
        client.takesKeys = isHandedOn;
        GiveHostTheKeys();
        // This place is in the host's window but outside the view, so the press goes to the host
        // alone.
        Do("mousemove 300 300 keydown a");
        const Event press = AwaitPressInHost();
        ASSERT_TRUE(press);
        // In this round the view has heard of the press as well, from the host, and has taken it.
        // The host still needs the release, as it had the press first.
        if (isHandedOn) {
            HandOn(press, XCB_KEY_PRESS);
            ASSERT_TRUE(HearsLast(Kind::KeyDown, u'a'));
        }
        // Moves the keys to the view while the a is held, so that the server sends the release
        // there. The view has to pass it on, and exactly once.
        Do("mousemove 70 80 click 1");
        ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
        Do("keyup a");
        EXPECT_TRUE(Becomes([&] { return std::ranges::count(host.TakeKeys(), XCB_KEY_RELEASE) == 1; }));
    }
}

TEST_F(HostedViewTest, GivesTheHostNoReleaseOfAKeyThatAListHasIgnored) {
    Do("mousemove 70 80 click 1");
    ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
    Client list;
    // The list declines the a, but it alone has heard the press. After it has closed, the release
    // comes to the view's side, and must not be passed to a host that knows nothing of the key.
    list.takesKeys = false;
    std::unique_ptr<View> popup;
    {
        const std::lock_guard main(MainLock::Get());
        popup = desktop->OpenWindow({.rect = {700, 500, 200, 100}, .borderless = true, .owner = view.get()},
                                    list);
        popup->MakePopup();
        popup->Show(true);
        popup->TakeKeys();
    }
    Do("keydown a");
    ASSERT_TRUE(Becomes([&] { return !list.inputs.empty(); }));
    Close(popup);
    Do("keyup a key b");
    // Once the b has arrived, a release of the a that went to the host would be in its queue too.
    EXPECT_TRUE(HearsLast(Kind::KeyUp, u'b'));
    EXPECT_TRUE(host.TakeKeys().empty());
}

// While the host's window has the keys, the view below the mouse hears of them.
TEST_F(HostedViewTest, HearsTheReleaseOfAKeyThatIsHeldDuringAClick) {
    host.TakeFocus();
    Do("mousemove 70 80 keydown a");
    ASSERT_TRUE(HearsLast(Kind::KeyDown, u'a'));
    // The click moves the keys from the host's window to the view's own while the a is down. The
    // change must neither end the held key nor lose its release.
    Do("click 1");
    ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
    Do("keyup a");
    EXPECT_TRUE(HearsLast(Kind::KeyUp, u'a'));
}

// Otherwise the next press would count as a repeat.
TEST_F(HostedViewTest, ForgetsAKeyThatIsReleasedBesideIt) {
    host.TakeFocus();
    Do("mousemove 70 80 keydown a");
    ASSERT_TRUE(HearsLast(Kind::KeyDown, u'a'));
    // The release happens where the view can't hear it. When it gets the keys with the click, it
    // has to find out that the a is up again.
    Do("mousemove 5 5 keyup a mousemove 70 80 click 1");
    ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
    client.inputs.clear();
    Do("key a");
    ASSERT_TRUE(HearsLast(Kind::KeyUp, u'a'));
    // Looks at the second press, since the notes were cleared before it.
    EXPECT_EQ(std::ranges::count(client.inputs, true, &Input::repeat), 0);
}

TEST_F(HostedViewTest, HearsTheReleaseOfAKeyThatIsHeldWhileTheMouseIsAway) {
    host.TakeFocus();
    Do("mousemove 70 80 keydown a");
    ASSERT_TRUE(HearsLast(Kind::KeyDown, u'a'));
    // The key stays down while the mouse leaves and comes back, so the view must still remember it
    // when the release arrives.
    Do("mousemove 5 5");
    ASSERT_TRUE(HearsLast(Kind::Leave));
    Do("mousemove 70 80 keyup a");
    EXPECT_TRUE(HearsLast(Kind::KeyUp, u'a'));
}

// Over a slow line, the user has let go of the modifier by the time that the view has the keys.
TEST_F(HostedViewTest, KnowsTheModifiersOfAPressThatTakesTheKeys) {
    std::future<void> pause;
    std::optional<std::uint32_t> modifiers;
    client.onInput = [&](const Input& input) {
        if (input.kind == Kind::KeyDown) {
            server.Pause();
            // Another thread has to resume the server, as this one may soon be waiting for an
            // answer from it. The future is kept in a variable outside, because that of std::async
            // waits for its thread when it is destroyed.
            pause = std::async(std::launch::async, [&] {
                std::this_thread::sleep_for(50ms);
                server.Resume();
            });
        } else if (input.kind == Kind::Down) {
            modifiers = desktop->GetModifiers();
        }
    };
    // Keeps the lock until all four events have happened. When the view hears of the press, Alt is
    // already up on the server, so only the event itself can tell that it was held.
    server.Do("mousemove 70 80 keydown alt mousedown 1 keyup alt");
    host.Sync();
    ASSERT_TRUE(Becomes([&] { return modifiers.has_value(); }));
    EXPECT_EQ(*modifiers, InputFlags::Option);
}

// Otherwise a held key goes on after its release, since it repeats faster than a slow line answers.
TEST_F(HostedViewTest, AsksTheServerOnceForManyKeys) {
    Do("mousemove 70 80 click 1 key a");
    ASSERT_TRUE(HearsLast(Kind::KeyUp, u'a'));
    // Sends a request just to learn its number. The connection numbers its requests one after
    // another, so the difference of two such numbers counts what was sent between them. The reply
    // isn't needed.
    const auto countRequests = [&] {
        const auto request = xcb_get_input_focus(desktop->GetConnection());
        xcb_discard_reply(desktop->GetConnection(), request.sequence);
        return request.sequence;
    };
    const unsigned before = countRequests();
    // Nine keys arrive together, as this keeps the lock until they have all been pressed. Fewer
    // than nine requests in all, including the one that counts, prove that the view doesn't ask
    // for each key.
    server.Do("key b key c key d key e key f key g key h key i key j");
    host.Sync();
    ASSERT_TRUE(HearsLast(Kind::KeyUp, u'j'));
    EXPECT_LT(countRequests() - before, 9u);
}

// Hosts with GTK send back what the view has left to them, perhaps only when the key is pressed again.
TEST_F(HostedViewTest, LeavesTheHostAReleaseAfterAnOlderOneHasComeBack) {
    client.takesKeys = false;
    Do("mousemove 70 80 click 1 keydown a");
    const Event press = AwaitPressInHost();
    ASSERT_TRUE(press);
    // A release comes back from the host although the key is still down. It must not use up what
    // the view remembers of the key, or the real release below would not get to the host.
    HandOn(press, XCB_KEY_RELEASE);
    ASSERT_TRUE(HearsLast(Kind::KeyUp, u'a'));
    Do("keyup a");
    EXPECT_TRUE(Becomes([&] { return std::ranges::count(host.TakeKeys(), XCB_KEY_RELEASE) == 1; }));
}

// The window manager requests the keys for the panel with the click's time.
TEST_F(HostedViewTest, LeavesTheKeysToAPanelThatAClickOpens) {
    const Host panel({700, 500});
    for (const std::string before : {"", "click 1 "}) { // whether the view has the keys already
        host.TakeFocus();
        client.inputs.clear();
        Do("mousemove 70 80 " + before + "mousedown 1");
        // The click before it adds a press of its own.
        const int presses = before.empty() ? 1 : 2;
        ASSERT_TRUE(Becomes([&] { return std::ranges::count(client.GetKinds(), Kind::Down) == presses; }));
        EXPECT_TRUE(view->HasKeys());
        // The server refuses this time if the focus has changed at a later one. The view may
        // therefore not take the keys with a time after the press, or the panel would go without
        // them.
        panel.TakeFocus(desktop->GetPointer().GetTime());
        EXPECT_TRUE(Becomes([&] { return !view->HasKeys(); })) << presses;
        Do("mouseup 1");
    }
}

// Otherwise the view would hold the whole desktop's keys once the host's window gets them.
TEST_F(HostedViewTest, LeavesTheHostItsKeysWhenAListHides) {
    Client list;
    std::unique_ptr<View> popup;
    Do("mousemove 70 80");
    {
        const std::lock_guard main(MainLock::Get());
        popup = desktop->OpenWindow({.rect = {700, 500, 200, 100}, .borderless = true, .owner = view.get()},
                                    list);
        popup->MakePopup();
        popup->Show(true);
        popup->TakeKeys();
    }
    ASSERT_TRUE(Shows({701, 501}, list.color));
    // The list answers this by grabbing the keyboard. Hiding it must end that grab and may not
    // start a new one.
    host.TakeFocus();
    ASSERT_TRUE(Becomes([&] { return host.AreKeysGrabbed(); }));
    popup->Show(false);
    EXPECT_TRUE(Becomes([&] { return !host.AreKeysGrabbed(); }));
    EXPECT_FALSE(popup->HasKeys());
    Close(popup);
}

// The user may switch to it right after the click that opens the list.
TEST_F(HostedViewTest, LeavesAnotherProgramTheKeysThatItTakesBeforeAListShows) {
    const Host other({700, 100});
    Client list;
    std::unique_ptr<View> popup =
        desktop->OpenWindow({.rect = {700, 500, 200, 100}, .borderless = true, .owner = view.get()}, list);
    popup->MakePopup();
    popup->Show(true);
    popup->TakeKeys();
    // Comes before the run loop's thread has had a chance to finish showing the list. The list has
    // asked for the keys earlier and must not take them when it appears.
    other.TakeFocus();
    ASSERT_TRUE(Shows({701, 501}, list.color));
    EXPECT_TRUE(Becomes([&] { return !popup->HasKeys(); }));
    EXPECT_EQ(desktop->GetFocus(), other.window);
    Close(popup);
}

// For instance while a file panel has the keys.
TEST_F(HostedViewTest, AlertsAboveTheWindowThatWasUsedLast) {
    const TemporaryFolder folder;
    const std::string program = folder / "dialog", trace = folder / "trace";
    // The script stands in for the dialogs. It reads the request's line, cuts out the number after
    // owner, writes it to the trace, and answers through its standard input that the first button
    // was pressed.
    std::ofstream(program) << "#!/bin/sh\nread -r alert\nowner=${alert#*owner\\\":}\n"
                           << "echo ${owner%%,*} >" << trace << "\necho '{\"button\":0}' >&0\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    const auto getOwner = [&] {
        DialogProcess::SetProgram(program);
        const auto answer = AskLater([&] { return desktop->AskAlert(nullptr, {.text = "It failed."}); });
        EXPECT_TRUE(IsReady(answer));
        DialogProcess::SetProgram({}); // the real one again
        // Differs from 0, which means that the alert has no owner. It stays if the script has
        // written nothing.
        WindowID owner = ~0u;
        std::ifstream(trace) >> owner;
        return owner;
    };

    // The view in lastHost is opened after the fixture's, and has the list with the keys. The tool
    // tip and the list are opened later still, but neither counts as a window that an alert could
    // stand above.
    const Host lastHost({700, 100}), other({700, 500});
    Client lastClient;
    std::unique_ptr<View> last = desktop->OpenChild(lastHost.window, {10, 20, 200, 100}, lastClient);
    std::unique_ptr<View> toolTip =
        desktop->OpenWindow({.borderless = true, .ignoresInput = true}, lastClient);
    toolTip->Show(true);
    ASSERT_TRUE(Shows({711, 121}, lastClient.color));
    std::unique_ptr<View> list = desktop->OpenWindow({.borderless = true, .owner = last.get()}, lastClient);
    list->MakePopup();
    list->Show(true);
    list->TakeKeys();
    // Takes the keys from the desktop altogether, so the owner can't be found through the view
    // that has them.
    other.TakeFocus();
    ASSERT_TRUE(Becomes([&] { return !desktop->GetKeyView(); }));
    Close(list);
    // As its view is hidden, each host drops out: first the one used last, then the fixture's, and
    // then nobody is left.
    EXPECT_EQ(getOwner(), lastHost.window);
    last->Show(false);
    EXPECT_EQ(getOwner(), host.window);
    view->Show(false);
    EXPECT_EQ(getOwner(), 0u);
    Close(toolTip);
    Close(last);
}

// Some hosts put the view into a window of their own, which they remove later.
TEST_F(X11DesktopTest, TakesKeysWhereTheHostHasMovedIt) {
    const Host host, first({600, 400});
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(first.window, {10, 20, 200, 100}, client);
    ASSERT_TRUE(Shows({611, 421}, client.color));
    // Moves the view's window before the first host is destroyed, since it would be destroyed with
    // it otherwise. The offset stays the same, so the view is at 60, 60 now.
    xcb_reparent_window(*host.connection, WindowID(view->GetNativeHandle()), host.window, 10, 20);
    host.Sync();
    first.Close();
    host.TakeFocus();
    // The mouse leaves before the key, so that the a can arrive only if the view really has the
    // keys, not because the mouse is over it.
    Do("mousemove 70 80 click 1 mousemove 5 5 key a");
    EXPECT_TRUE(Becomes([&] { return client.GetTyped().second == "a"; }));
    EXPECT_TRUE(view->HasKeys());
    Close(view);
}

// Some desktops give the keys to the host's window a moment after the press.
TEST_F(HostedViewTest, TakesItsKeysBackAfterAPress) {
    EXPECT_TRUE(Becomes([&] { // a busy machine may need more than the half second that counts
        Do("mousemove 70 80 click 1");
        if (!Becomes([&] { return view->HasKeys(); }))
            return false;
        const WindowID ours = desktop->GetFocus();
        host.TakeFocus();
        // Either the focus returns to our window or the view has lost the keys. In the second case
        // the whole attempt, including the click, is made again.
        return Becomes([&] { return desktop->GetFocus() == ours || !view->HasKeys(); }) && view->HasKeys();
    }));
    EXPECT_TRUE(Becomes([&] { // but not forever
        host.TakeFocus();
        return !view->HasKeys();
    }));
}

TEST_F(X11DesktopTest, GivesTheHostItsKeysWhenThatHidesTheView) {
    const Host host;
    // A window between the host's and the view, as hosts have them for an editor's place. Hiding
    // it hides the view, which isn't told directly.
    const WindowID place = xcb_generate_id(*host.connection);
    xcb_create_window(*host.connection, XCB_COPY_FROM_PARENT, place, host.window, 0, 0, 300, 200, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
    const auto show = [&](WindowID window, bool shown) {
        shown ? xcb_map_window(*host.connection, window) : xcb_unmap_window(*host.connection, window);
        host.Sync();
    };
    show(place, true);
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(place, {10, 20, 200, 100}, client);
    ASSERT_TRUE(Shows({61, 61}, client.color));
    const auto click = [&] {
        Do("mousemove 70 80 click 1");
        ASSERT_TRUE(Becomes([&] { return view->HasKeys(); }));
    };
    click();
    // The view's window has the focus at this moment and can't keep it when it is no longer
    // visible. The host's window must get it, which the keys below prove.
    show(place, false);
    Do("key a");
    std::vector<int> keys;
    EXPECT_TRUE(Becomes([&] {
        std::ranges::copy(host.TakeKeys(), std::back_inserter(keys));
        return keys.size() >= 2;
    }));
    EXPECT_EQ(keys, (std::vector{XCB_KEY_PRESS, XCB_KEY_RELEASE}));
    EXPECT_FALSE(view->HasKeys());

    // With none of the host's windows left nobody would have the keys, and some managers leave it at that.
    show(place, true);
    click();
    show(place, false);
    show(host.window, false);
    // 0 means that no window has the focus, and then the server throws all keys away.
    EXPECT_NE(desktop->GetFocus(), 0u);
    Close(view);
}

TEST_F(HostedViewTest, FindsShortcutsOnAKeyboardWithoutLatinLetters) {
    ASSERT_EQ(std::system("setxkbmap ru,us"), 0);
    // The first a comes without a modifier and types its Cyrillic letter. With Ctrl, the character
    // is taken from the second layout, so that shortcuts match, and nothing is typed.
    Do("mousemove 70 80 click 1 key 38 ctrl+38"); // the number of the key A
    // The key twice, and Ctrl once.
    EXPECT_TRUE(Becomes([&] { return std::ranges::count(client.GetKinds(), Kind::KeyUp) == 3; }));
    const auto [characters, text] = client.GetTyped();
    EXPECT_EQ(characters, u"фa");
    EXPECT_EQ(text, "ф");
}

// The server hides the keyboard from programs that come through "ssh -X".
TEST_F(X11DesktopTest, TakesKeysWhereTheServerDoesNotTrustIt) {
    const TemporaryFolder folder;
    const std::string keys = folder / "keys";
    ASSERT_EQ(std::system(("xauth -q -f " + keys + " generate $DISPLAY . untrusted 2>/dev/null").c_str()), 0);
    setenv("XAUTHORITY", keys.c_str(), 1);
    // The fixture's desktop has connected with full rights. It closes first, and the new one
    // connects with the untrusted key.
    desktop = nullptr;
    desktop = X11Desktop::Open();
    // Also opened while the variable is set, since the server keeps windows of trusted programs
    // from untrusted ones.
    const Host host;
    unsetenv("XAUTHORITY"); // the user's own programs are trusted
    Client client;
    std::unique_ptr<View> view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    ASSERT_TRUE(Becomes([&] { return client.paints > 0; }));
    // Key 29 types y on the layout at the start and z on the German one, so the result shows that
    // the change is noticed. AltGr with Q gives the @.
    Do("mousemove 70 80 click 1 key 29");
    ASSERT_EQ(std::system("setxkbmap de"), 0);
    Do("key 29 21 26 keydown 108 key 24 keyup 108"); // dead acute and E, AltGr and Q
    EXPECT_TRUE(Becomes([&] { return std::ranges::count(client.GetKinds(), Kind::KeyUp) == 6; }));
    EXPECT_EQ(client.GetTyped().second, "yzé@");

    auto answer = AskLater([&] { return desktop->AskMenu(*view, {100, 100}, {{.label = "Copy", .id = 3}}); });
    // Keys that come before the menu is open are lost on it, so they are sent until there is an
    // answer.
    EXPECT_TRUE(Becomes([&] {
        Do("key Down Return");
        return answer.wait_for(0s) == std::future_status::ready;
    }));
    EXPECT_EQ(answer.get(), 3u);

    // The server also leaves the keys where the window manager gave them. The mouse needn't stay on the view.
    Do("windowfocus --sync " + std::to_string(host.window) + " mousemove 70 80 click 1");
    auto text = AskLater([&] { return desktop->AskText(*view, {.text = "1", .centre = {100, 50}}); });
    // The focus stays with the host's window, so the text field holds the keyboard instead. The
    // keys then reach it wherever the mouse is.
    ASSERT_TRUE(Becomes([&] { return host.AreKeysGrabbed(); }));
    Do("mousemove 600 500 key 7 key Return");
    ASSERT_TRUE(IsReady(text));
    EXPECT_EQ(text.get(), "7");
    EXPECT_TRUE(Becomes([&] { return !host.AreKeysGrabbed(); }));
    Close(view);
}

TEST_F(HostedViewTest, FollowsTheUsersScale) {
    // Set before the dpi, so that the first picture at the new scale already has the right number
    // of pixels.
    client.scale = QuarterScale(8);
    host.WriteDPI(192);
    // Points are two pixels now, so the view begins at (50 + 2 * 10) / 2.
    EXPECT_TRUE(
        Becomes([&] { return view->GetScale() == 2 && view->GetRectOnScreen() == Rect{35, 40, 200, 100}; }));
    EXPECT_TRUE(Shows({35 + 189, 40 + 99}, 0xFF204060));
    EXPECT_EQ(client.changes, std::vector{Change::Scale});
    EXPECT_EQ(
        host.connection->GetWords(WindowID(view->GetNativeHandle()), XCB_ATOM_RESOLUTION, XCB_ATOM_CARDINAL),
        std::vector{8u}); // in quarters, for whoever places it in the host's window
    Do("mousemove 100 100");
    // The pixel 100, 100 is the point 50, 50, and the view begins at 35, 40.
    EXPECT_TRUE(Becomes([&] { return !client.inputs.empty() && client.inputs.back().at == Point{15, 10}; }));
}

// Otherwise a held knob would jump.
TEST_F(HostedViewTest, LosesWhatIsHeldWhileTheScaleChanges) {
    // Waits for exactly this many. A check for 0 passes at once, so it comes after something else
    // that has been waited for.
    const auto hears = [&](Kind kind, int times) {
        return Becomes([&] { return std::ranges::count(client.GetKinds(), kind) == times; });
    };
    Do("mousemove 100 100 mousedown 1 mousedown 3");
    ASSERT_TRUE(hears(Kind::Down, 2));
    // 100 dpi still round down to 4 quarters, so nothing may be released.
    host.WriteDPI(100); // no other scale
    Do("mousemove 101 100");
    EXPECT_TRUE(Becomes([&] { return client.inputs.back().at == Point{41, 40}; }));
    EXPECT_TRUE(hears(Kind::Up, 0));

    host.WriteDPI(192);
    // One for each of the two buttons that are held.
    EXPECT_TRUE(hears(Kind::Up, 2));
    // The releases of both old presses go unheard, as the view has ended them already. The left
    // button's new press between them counts, and its own release is the third.
    Do("mouseup 1 mousedown 1 mousemove 120 110 mouseup 3");
    EXPECT_TRUE(hears(Kind::Down, 3));
    EXPECT_TRUE(HearsLast(Kind::Move));
    EXPECT_TRUE(hears(Kind::Up, 2));
    Do("mouseup 1");
    EXPECT_TRUE(hears(Kind::Up, 3));
    // 120 / 2 - 35 is 25, and 110 / 2 - 40 is 15.
    EXPECT_EQ(client.inputs.back().at, (Point{25, 15}));
}

TEST_F(HostedViewTest, FollowsTheMonitors) {
    const auto use = [](const std::string& mode) {
        return std::system(("xrandr --output screen " + mode).c_str()) == 0;
    };
    const auto hasScale = [&](float scale) { return Becomes([&] { return view->GetScale() == scale; }); };
    // A mode of 1280 by 800 pixels, which the server's screen doesn't have by itself.
    ASSERT_EQ(std::system("xrandr --newmode laptop 60 1280 1281 1282 1283 800 801 802 803 && "
                          "xrandr --addmode screen laptop"),
              0);
    host.WriteDPI(192);
    EXPECT_TRUE(hasScale(2));

    // On a laptop's screen the editor would reach below the edge.
    ASSERT_TRUE(use("--mode laptop"));
    EXPECT_TRUE(hasScale(1));
    EXPECT_EQ(GetMainScreenSize().height, 800u);
    ASSERT_TRUE(use("--off --fb 1280x1000"));
    // Without any monitor the scale must stay as it was. Only the passing of time can show that,
    // hence the short patience.
    EXPECT_FALSE(Becomes([&] { return view->GetScale() != 1; }, 200ms));
    ASSERT_TRUE(use("--mode 1600x1300"));
    EXPECT_TRUE(hasScale(2));
    // In points: 1300 pixels at a scale of 2.
    EXPECT_EQ(GetMainScreenSize().height, 650u);

    // An editor that opens on the laptop stays as it is on a larger screen. The next one is larger, also
    // when a list of this one is still there.
    ASSERT_TRUE(use("--mode laptop"));
    EXPECT_TRUE(hasScale(1));
    Client list;
    std::unique_ptr<View> popup;
    const auto openAnew = [&] {
        Close(view);
        const std::lock_guard main(MainLock::Get());
        // The list from the last time is still open at this moment, since popup gets its new value
        // only afterwards. It must not count as an open editor.
        view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
        popup = desktop->OpenWindow({.rect = {0, 0, 10, 10}, .borderless = true}, list);
    };
    openAnew();
    ASSERT_TRUE(use("--mode 1600x1300"));
    EXPECT_TRUE(Becomes([&] { return GetMainScreenSize().height == 1300u; }));
    // Opened at 1 on the small screen, it has never been larger. The fixture's first view had been
    // at 2 and could return to it.
    EXPECT_EQ(view->GetScale(), 1);
    openAnew();
    EXPECT_EQ(view->GetScale(), 2);
    Close(popup);
}

TEST_F(X11DesktopTest, KnowsWhatPanelsLeaveOfTheScreen) {
    const auto connection = Connection::Open();

    // The screen has 1600 by 1300 pixels. An area that leaves out a panel at the top is believed.
    // One that ends 400 rows early, or lies wholly beside the screen, is not, and the full screen
    // counts.
    const struct {
        Rect told, usable;
    } cases[] = {
        {{0, 30, 1600, 1270}, {0, 30, 1600, 1270}},
        {{0, 0, 1600, 900}, {0, 0, 1600, 1300}}, // of a lower monitor beside it
        {{1600, 0, 800, 1300}, {0, 0, 1600, 1300}},
    };

    for (const auto& [told, usable] : cases) {
        connection->SetWords(connection->GetRoot(), connection->GetAtom(Atom::NetWorkArea), XCB_ATOM_CARDINAL,
                             {std::uint32_t(told.x), std::uint32_t(told.y), std::uint32_t(told.width),
                              std::uint32_t(told.height)});
        // Waits until the server has the new property, because GetMonitors is asked at once.
        std::free(xcb_get_input_focus_reply(*connection, xcb_get_input_focus(*connection), nullptr));
        EXPECT_EQ(desktop->GetMonitors().front().usable, usable);
    }
}

// A point is one pixel or two, and the view begins between two points of the screen.
TEST_F(HostedViewTest, HearsOfItsFirstAndItsLastPixel) {
    for (const int quarters : {5, 6, 7}) {
        SCOPED_TRACE(quarters);
        const QuarterScale scale = client.scale = QuarterScale(quarters);
        host.WriteDPI(24 * quarters);
        ASSERT_TRUE(Becomes([&] { return view->GetScale() == scale.GetFactor(); }));
        // In pixels. At 5 quarters, 10 points are 12.5 pixels and round to 13, so the view begins
        // at 63, 65.
        const Point first{50 + scale.ToPixels(10), 40 + scale.ToPixels(20)};
        const Size pixels = scale.ToPixels(Size{200, 100});
        // Reads single pixels through the host's connection, as the desktop's GetPixel would take
        // points.
        const auto getPixel = [&](int x, int y) {
            return host.connection->GetPixel({first.x + x, first.y + y});
        };
        // Gives each step a colour of its own, so that an older picture can't pass for the new
        // one.
        client.color += 0x10;
        view->Invalidate({0, 0, 200, 100});
        EXPECT_TRUE(Becomes([&] { return getPixel(pixels.width - 1, pixels.height - 1) == client.color; }));
        // The first pixel to the right of the view must still be the host's.
        EXPECT_EQ(getPixel(pixels.width, 0), 0xFF808080);
        EXPECT_EQ(client.size, (Size{200, 100}));

        const auto checkMouse = [&](int x, int y, Point expected) {
            Do("mousemove " + std::to_string(first.x + x) + " " + std::to_string(first.y + y));
            EXPECT_TRUE(Becomes([&] {
                return !client.inputs.empty() && client.inputs.back().at == expected;
            })) << x
                << ", " << y;
            // Tool tips and drags work out the place in the view from the mouse and the rectangle
            // on the screen. It has to agree with what the client hears.
            const Rect rect = view->GetRectOnScreen();
            const Point mouse = desktop->GetMouse();
            EXPECT_EQ((Point{mouse.x - rect.x, mouse.y - rect.y}), expected);
            EXPECT_EQ(desktop->FindView(mouse), view.get());
        };
        checkMouse(pixels.width - 1, pixels.height - 1, {199, 99});
        checkMouse(scale.ToPixels(102), scale.ToPixels(51), {102, 51});
        // At 5 quarters, the point 102 begins at pixel 128, as 127.5 is rounded up. Pixel 127
        // still belongs to the point 101.
        checkMouse(scale.ToPixels(102) - 1, scale.ToPixels(51) - 1, {101, 50});
        checkMouse(0, 0, {});

        // Pixels that are only partly covered count too.
        client.color += 0x10;
        view->Invalidate({11, 21, 2, 2});
        // At 5 quarters, the two points reach from 13.75 to 16.25 pixels, so the pixels 13 to 16
        // are touched. The first and last of these must have changed, and their neighbours must
        // not.
        const Rect part = scale.ToTouchedPixels({11, 21, 2, 2});
        EXPECT_TRUE(Becomes([&] { return getPixel(part.x, part.y) == client.color; }));
        EXPECT_EQ(getPixel(part.x + part.width - 1, part.y + part.height - 1), client.color);
        EXPECT_NE(getPixel(part.x - 1, part.y), client.color);
        EXPECT_NE(getPixel(part.x + part.width, part.y), client.color);
    }
}

TEST_F(HostedViewTest, PicksWhatAMenuShowsAtEachPixel) {
    // Where the second item begins, in points below the menu's top. A click there picks it, and
    // one pixel above picks the first.
    constexpr int secondRow = 5 + 24;
    for (const int quarters : {5, 6, 7}) {
        const QuarterScale scale = client.scale = QuarterScale(quarters);
        host.WriteDPI(24 * quarters);
        ASSERT_TRUE(Becomes([&] { return view->GetScale() == scale.GetFactor(); }));
        for (const bool isSecond : {false, true}) {
            // Shifts with the scale, so that the menu begins at different fractions of a pixel.
            const Point at{301 + quarters, 202};
            auto answer = AskLater([&] {
                return desktop->AskMenu(*view, at, {{.label = "Copy", .id = 0}, {.label = "Paste", .id = 1}});
            });
            ASSERT_TRUE(Shows(at, 0xFF566068));
            // Subtracts one pixel for the first item. At 5 quarters, the menu's top is at 253 and
            // the second row at 36 pixels below it, so 289 picks Paste and 288 Copy.
            Do("mousemove " + std::to_string(scale.ToPixels(at.x) + 20) + " " +
               std::to_string(scale.ToPixels(at.y) + scale.ToPixels(secondRow) - !isSecond) + " click 1");
            ASSERT_TRUE(IsReady(answer));
            EXPECT_EQ(answer.get(), isSecond) << quarters;
        }
    }
}

TEST_F(HostedViewTest, AsksWithAMenu) {
    const Menu menu{{.label = "Copy", .id = 1, .keyText = "Ctrl+C"},
                    {.label = "Paste", .id = 2, .enabled = false},
                    {.separator = true},
                    {.label = "Size",
                     .submenu = {{.label = "Small", .id = 3}, {.label = "Large", .id = 4, .checked = true}}}};
    std::optional<std::future<std::optional<unsigned>>> answer;
    client.onInput = [&](const Input& input) {
        // Only the first press asks, so that a later one can't open a second menu.
        if (input.kind == Kind::Down && !answer)
            answer = AskLater([&] { return desktop->AskMenu(*view, desktop->GetMouse(), menu); });
    };
    Do("mousemove 80 80 mousedown 1");
    ASSERT_TRUE(Becomes([&] { return desktop->GetPixel({80, 90}) == 0xFF566068; }));
    // The release belongs to the press that opened the menu and must not pick anything. Then the
    // mouse rests on the item with the submenu.
    Do("mouseup 1 mousemove 100 150 sleep 0.3");
    Picture("menu");
    // Right enters the submenu at its first item and Down goes to the second. Moving the mouse
    // away from the menu must not change that choice.
    Do("key Right Down mousemove 500 400 key Return");
    ASSERT_TRUE(IsReady(*answer));
    EXPECT_EQ(answer->get(), 4u);
    EXPECT_TRUE(HearsLast(Kind::Leave));
    // The view gets the end of its own press once, but nothing of what happens in the menu.
    EXPECT_EQ(std::ranges::count(client.GetKinds(), Kind::Up), 1);
}

TEST_F(HostedViewTest, AsksForAText) {
    const auto ask = [&] {
        return desktop->AskText(*view, {.text = "12 dB", .centre = {100, 50}, .refusedCharacters = "x"});
    };
    auto answer = AskLater(ask);
    // The view begins at 60, 60, so this is 50 points to the left of the field's centre, where its
    // edge shows.
    ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
    Do("mousemove 70 70 click 4 click 2 mousemove 160 110 type 7.5x"); // only a press ends it
    Picture("text-field");
    Do("key Return");
    ASSERT_TRUE(IsReady(answer));
    EXPECT_EQ(answer.get(), "7.5");
    // Turning the wheel beside the field goes to the view and doesn't end the field. The typed
    // keys stay with the field, including the release of the Return that closes it.
    EXPECT_EQ(std::ranges::count(client.GetKinds(), Kind::Wheel), 1);
    EXPECT_EQ(std::ranges::count(client.GetKinds(), Kind::KeyUp), 0);
    Do("mousemove 5 5");
    EXPECT_TRUE(HearsLast(Kind::Leave));

    // What was typed counts when another window gets the keys. The mouse doesn't have to stay.
    Do("mousemove 70 70");
    // The mouse stands over the view, so the client hears that it leaves even while the field is
    // open.
    answer = AskLater(ask);
    ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
    Do("mousemove 160 110 mousemove 5 5 type 3");
    EXPECT_TRUE(HearsLast(Kind::Leave));
    const Host other;
    other.TakeFocus();
    ASSERT_TRUE(IsReady(answer));
    EXPECT_EQ(answer.get(), "3");
}

// Or it would lie over something else.
TEST_F(HostedViewTest, EndsATextFieldWhenTheHostResizesTheView) {
    auto answer = AskLater([&] { return desktop->AskText(*view, {.text = "1", .centre = {100, 50}}); });
    ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
    Do("mousemove 70 70 type 4");
    // The host changes the width of the view's window itself, without telling the view.
    const std::uint32_t width = 220;
    xcb_configure_window(*host.connection, WindowID(view->GetNativeHandle()), XCB_CONFIG_WINDOW_WIDTH,
                         &width);
    host.Sync();
    ASSERT_TRUE(IsReady(answer));
    EXPECT_EQ(answer.get(), "4"); // what was typed counts
}

// Sway leaves the keys with the host's window, and also knows the embedded windows of some toolkits.
TEST_F(HostedViewTest, TakesATextWhenTheKeysStayWithTheHostsWindow) {
    host.connection->SetWords(WindowID(view->GetNativeHandle()), host.connection->GetAtom(Atom::WMState),
                              host.connection->GetAtom(Atom::WMState), {1, 0});
    host.Sync();
    // Both windows have the mark now, and the outer one is what counts. Taking the view for a
    // top-level window would make it wait for a focus that goes to the host.
    EXPECT_EQ(desktop->GetConnection().FindTopLevel(WindowID(view->GetNativeHandle())), host.window);

    for (const bool isReturn : {true, false}) {
        auto answer = AskLater([&] { return desktop->AskText(*view, {.text = "1", .centre = {100, 50}}); });
        ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
        // The field must hold the keyboard from here on. The test goes on only when it does, or
        // the 7 would go to the host.
        host.TakeFocus();
        ASSERT_TRUE(Becomes([&] { return host.AreKeysGrabbed(); }));
        Do("key 7");
        Do(isReturn ? "key Return" : "mousemove 400 300 click 1");
        ASSERT_TRUE(IsReady(answer));
        EXPECT_EQ(answer.get(), "7");
        EXPECT_TRUE(Becomes([&] { return !host.AreKeysGrabbed(); }));
        // Neither the text nor the Return may reach the host. Releases don't count here.
        EXPECT_EQ(std::ranges::count(host.TakeKeys(), XCB_KEY_PRESS), 0);
    }
}

// Otherwise the desktop's shortcuts are dead meanwhile. Some managers give the host's window the keys before
// a click.
TEST_F(HostedViewTest, HoldsAllKeysOnlyWhileATextFieldLacksThem) {
    auto answer = AskLater([&] { return desktop->AskText(*view, {.text = "1", .centre = {100, 50}}); });
    ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
    const auto areHeld = [&](bool held) { return Becomes([&] { return host.AreKeysGrabbed() == held; }); };
    // Takes the focus from the field, which then needs the grab. A click into it brings the focus
    // back and ends the need.
    host.TakeFocus();
    EXPECT_TRUE(areHeld(true));
    Do("mousemove 160 110 click 1");
    EXPECT_TRUE(areHeld(false));

    // Another program has the keys for a moment, and then a menu.
    const Host other;
    // The field can't grab the keyboard while another connection has it. It must try again later,
    // without any further event to remind it.
    ASSERT_TRUE(other.GrabKeys());
    host.TakeFocus();
    Do("sleep 0.1");
    other.UngrabKeys();
    EXPECT_TRUE(areHeld(true));
    // The menu takes over the input while the field is still open. Its Escape may close only the
    // menu, and the field must get the keys again afterwards.
    auto picked = AskLater([&] { return desktop->AskMenu(*view, {100, 100}, {{.label = "Copy", .id = 3}}); });
    ASSERT_TRUE(Becomes([&] { return desktop->IsInputGrabbed(); }));
    Do("key Escape");
    ASSERT_TRUE(IsReady(picked));
    Do("key 7 Return");
    ASSERT_TRUE(IsReady(answer));
    // The click into the field has undone the selection, so the 7 follows the 1 instead of
    // replacing it.
    EXPECT_EQ(answer.get(), "17");
    EXPECT_TRUE(areHeld(false));
}

// The release of that press comes to the view only when the field has gone.
TEST_F(HostedViewTest, LetsTheMouseIntoATextFieldThatAPressOpens) {
    std::optional<std::future<std::optional<std::string>>> answer;
    client.onInput = [&](const Input& input) {
        if (input.kind == Kind::Down && !answer)
            answer =
                AskLater([&] { return desktop->AskText(*view, {.text = "12 dB", .centre = {100, 50}}); });
    };
    // The field opens with the mouse in the middle of it and the button still down.
    Do("mousemove 160 110 mousedown 1");
    ASSERT_TRUE(Shows({60 + 50, 60 + 50}, 0xFF566068));
    // The release must free the mouse for the field. The click near the left edge then puts the
    // cursor before the text, which is why the 7 comes first.
    Do("mouseup 1 mousemove 112 110 click 1 type 7");
    Do("mousemove 5 5 key Return");
    ASSERT_TRUE(IsReady(*answer));
    EXPECT_EQ(answer->get(), "712 dB");
    EXPECT_TRUE(HearsLast(Kind::Leave));
    EXPECT_EQ(std::ranges::count(client.GetKinds(), Kind::Up), 1);
}

TEST_F(X11DesktopTest, SharesTheClipboardWithOtherPrograms) {
    const auto other = X11Desktop::Open(); // with a connection of its own, and the pasteboard
    const auto copy = [this](X11Desktop& from, const Pasteboard::Contents& contents) {
        const auto copied = AskLater([&] {
            // Runs as an item of the run loop, under the main lock, like the requests for the
            // contents below.
            from.GetSelections().Own(Atom::Clipboard, contents);
            return 0;
        });
        ASSERT_TRUE(IsReady(copied));
    };
    const auto paste = [this](const std::string& type) {
        auto pasted = AskLater([&] { return desktop->GetSelections().Get(Atom::Clipboard, type); });
        return IsReady(pasted) ? pasted.get() : std::nullopt;
    };
    const std::string name = "Größe";
    const Pasteboard::Bytes text(name.begin(), name.end());
    // More than the 262140 bytes that a plain request of the protocol can hold, so it may have to
    // come in pieces.
    const Pasteboard::Bytes picture(300000, 7);
    // Our own desktop owns the clipboard first. It has to forget this when the other takes over,
    // or paste would go on giving the old text.
    copy(*desktop, {{Pasteboard::plainText, {'o', 'l', 'd'}}});
    copy(*other, {{Pasteboard::plainText, text}, {"image/png", picture}});
    // Repeated, since the news of the other owner may not have arrived at the first attempt.
    EXPECT_TRUE(Becomes([&] { return paste(Pasteboard::plainText) == text; }));
    EXPECT_EQ(paste("image/png"), picture);
    EXPECT_EQ(paste("17"), std::nullopt);
}

TEST_F(HostedViewTest, DragsIntoOtherPrograms) {
    struct Target : Client, DropTarget {
        std::vector<std::string> types;
        std::vector<std::string> files;

        DropTarget* GetDropTarget() override { return this; }

        std::uint32_t OnDragOver(Point at, const DraggedData& data) override {
            types = data.GetTypes();
            // Accepts only the left half of its window, so that the drag can pass over a place
            // that refuses it.
            return at.x < 100 ? DragOperations::Copy : DragOperations::None;
        }

        void OnDragLeft() override { types.clear(); }

        bool OnDropped(Point, const DraggedData& data) override {
            files = data.GetFiles();
            return true;
        }
    } target;

    // Has a connection of its own and so plays the other program, although it shares the process
    // and the run loop.
    auto other = X11Desktop::Open();
    std::unique_ptr<View> window;
    {
        const std::lock_guard main(MainLock::Get());
        window = other->OpenWindow({.rect = {500, 100, 200, 100}}, target);
        window->Show(true);
    }
    ASSERT_TRUE(Shows({501, 101}, 0xFF204060));

    const std::string list = GetURIOfPath("/a b.wav");
    std::optional<DragResult> result;
    int moves = 0;
    client.onInput = [&](const Input& input) {
        // Drag returns only after the drop, so the result stays empty until then.
        if (input.kind == Kind::Down)
            result = view->Drag(
                {.contents = {{fileListType, {list.begin(), list.end()}}}, .moved = [&](Point) { ++moves; }});
    };
    Do("mousemove 80 80 mousedown 1 mousemove 400 100 mousemove 550 120");
    EXPECT_TRUE(Becomes([&] { return target.types == std::vector<std::string>{fileListType}; }));
    // This is 150 in the target and refused, the next place is 40 and accepted. The last answer
    // decides.
    Do("mousemove 650 120");
    Do("mousemove 540 120 mouseup 1");
    EXPECT_TRUE(Becomes([&] { return result.has_value(); }));
    EXPECT_EQ(result->operation, DragOperations::Copy);
    EXPECT_EQ(result->at, (Point{540, 120}));
    EXPECT_EQ(target.files, std::vector<std::string>{"/a b.wav"});
    EXPECT_GE(moves, 3);

    // Another program exits in the middle of its drag, and the next one begins.
    const auto tell = [&](Atom message, std::initializer_list<std::uint32_t> words) {
        host.connection->SendMessage(WindowID(window->GetNativeHandle()), host.connection->GetAtom(message),
                                     words);
        host.Sync();
    };
    const AtomID text = host.connection->GetAtom(Atom::UTF8String);
    target.types.clear();
    // The highest byte of the second word is the protocol's version. A set lowest bit, as used
    // further down, says that the types are in a property because there are too many for the
    // message.
    tell(Atom::XdndEnter, {host.window, 5u << 24, text});
    // The place on the screen is packed into one word, with x in the upper 16 bits.
    tell(Atom::XdndPosition,
         {host.window, 0, 540u << 16 | 120, 0, host.connection->GetAtom(Atom::XdndActionCopy)});
    EXPECT_TRUE(Becomes([&] { return !target.types.empty(); }));
    // Comes from another window, without a word that the first drag has left. The target must be
    // told so, which empties its types.
    tell(Atom::XdndEnter, {host.window + 1, 5u << 24, text});
    EXPECT_TRUE(Becomes([&] { return target.types.empty(); }));

    // Each of the drag's types would cost a question to the server.
    std::vector<AtomID> types;
    for (int number = 0; number < 1000; ++number)
        types.push_back(host.connection->GetAtom("type/" + std::to_string(number)));
    host.connection->SetWords(host.window, host.connection->GetAtom(Atom::XdndTypeList), XCB_ATOM_ATOM,
                              types);
    tell(Atom::XdndEnter, {host.window, 5u << 24 | 1});
    tell(Atom::XdndPosition, {host.window, 0, 540u << 16 | 120, 0});
    EXPECT_TRUE(Becomes([&] { return !target.types.empty(); }));
    // The list is cut somewhere, though the drag still works with the types that are left.
    EXPECT_LT(target.types.size(), 500u);
    // The window has to go before the desktop that it belongs to.
    Close(window);
    const std::lock_guard main(MainLock::Get());
    other.reset();
}

// Xwayland may exit and start again.
TEST(X11DesktopLifeTest, ComesBackWithItsServer) {
    Client clients[2];
    std::unique_ptr<View> views[2];
    for (int life = 0; life < 2; ++life) {
        // Ends with each round, while the views and clients live on. The second round starts with
        // a view whose server has gone.
        const TestSupport::XServer server;
        {
            const std::lock_guard main(MainLock::Get());
            views[life] =
                Desktop::Get()->OpenWindow({.rect = {10, 10, 200, 100}, .borderless = true}, clients[life]);
            views[life]->Show(true);
        }
        EXPECT_TRUE(TestSupport::ShowsOnScreen({11, 11}, clients[life].color)) << life;
    }
    // The last server has ended by now, and its view must have heard of that and of nothing else.
    EXPECT_TRUE(TestSupport::BecomesUnderMainLock(
        [&] { return clients[1].changes == std::vector{Change::Destroyed}; }));
    const std::lock_guard main(MainLock::Get());
    // The views go before the desktop, and all of it under the lock.
    std::ranges::fill(views, nullptr);
    Desktop::Replace(nullptr);
}

// Graphics workstations, VNC and older computers have such screens.
TEST(X11DesktopLifeTest, ShowsItsColorsOnScreensWithOthers) {
    // These screens have fewer or more bits for each colour than the client's pictures. Full red
    // can be shown exactly in all three, so it must read back unchanged.
    for (const int bitsPerPixel : {15, 16, 30}) {
        const TestSupport::XServer server(false, bitsPerPixel);
        Client client;
        client.color = 0xFFFF0000;
        std::unique_ptr<View> view;
        {
            const std::lock_guard main(MainLock::Get());
            view = Desktop::Get()->OpenWindow({.rect = {10, 10, 200, 100}, .borderless = true}, client);
            view->Show(true);
        }
        EXPECT_TRUE(TestSupport::ShowsOnScreen({11, 11}, 0xFFFF0000)) << bitsPerPixel;
        const std::lock_guard main(MainLock::Get());
        view = nullptr;
        // Takes the desktop away with its server, so that the next round opens one on the next
        // screen.
        Desktop::Replace(nullptr);
    }
}

class ManagedX11DesktopTest : public X11DesktopTest {
protected:
    // Alerts and file panels come from a separate program, which is set anew for each test, since
    // some tests replace it.
    ManagedX11DesktopTest() : X11DesktopTest(true) { DialogProcess::SetProgram(DIALOG_HELPER); }
};

TEST_F(ManagedX11DesktopTest, OpensWindowsWhereAsked) {
    Client client;
    std::unique_ptr<View> view;
    {
        const std::lock_guard main(MainLock::Get());
        view = desktop->OpenWindow({.rect = {300, 200, 200, 100}, .title = "Ünit", .smallest = Size{150, 80}},
                                   client);
        view->Show(true);
        view->TakeKeys();
    }
    ASSERT_TRUE(Shows({301, 201}, 0xFF204060));
    Picture("window");
    EXPECT_TRUE(Becomes([&] { return Do("getactivewindow getwindowname") == "Ünit"; }));
    EXPECT_EQ(client.changes, std::vector{Change::GainedKeys});
    // The client already knows the size that it asked for and isn't told of it.
    EXPECT_TRUE(client.sizes.empty());

    const std::string window = std::to_string(view->GetNativeHandle());
    // 100 is narrower than the smallest width, so the window manager must stop at 150.
    Do("windowsize " + window + " 100 200 windowmove " + window + " 100 150");
    EXPECT_TRUE(Becomes([&] { return view->GetRectOnScreen().width == 150; }));
    {
        const std::lock_guard main(MainLock::Get());
        view->Maximize(true);
    }
    EXPECT_TRUE(Becomes([&] { return view->IsMaximized() && client.size.width > 1200; }));
    Close(view);
}

// Window managers keep the size within the limits that they know, which are in pixels.
TEST_F(ManagedX11DesktopTest, ShowsAllOfItsWindowsAtEachScale) {
    const Host host;
    const auto& connection = *host.connection;
    for (const bool isResizable : {true, false}) {
        Client client;
        std::unique_ptr<View> view;
        {
            const std::lock_guard main(MainLock::Get());
            view = desktop->OpenWindow({.rect = {300, 200, 200, 100},
                                        .resizable = isResizable,
                                        .smallest = Size{150, 80},
                                        .largest = Size{220, 120}},
                                       client);
            view->Show(true);
        }
        ASSERT_TRUE(Shows({301, 201}, client.color));
        const auto window = WindowID(view->GetNativeHandle());
        // Odd numbers, which don't fall on a whole point at the larger scales.
        Do("windowmove " + std::to_string(window) + " 301 203"); // for so small a step --sync doesn't wait
        ASSERT_TRUE(Becomes([&] { return view->GetRectOnScreen() == Rect{301, 203, 200, 100}; }));
        // Goes up and down again. At 8 quarters the window needs 400 by 200 pixels, more than its
        // limit of 220 by 120 points was in pixels before, so the limits have to change along with
        // the size.
        for (const int quarters : {7, 8, 5, 4}) {
            host.WriteDPI(24 * quarters);
            const QuarterScale scale(quarters);
            const Size pixels = scale.ToPixels(Size{200, 100});
            // The window keeps its pixel, so its place in points changes. At 8 quarters, 301, 203
            // becomes 150, 101.
            const Point place = scale.ToPoints(Point{301, 203});
            EXPECT_TRUE(Becomes([&] {
                // The size and the place come from the server itself, not from what the view
                // believes.
                const ReplyPointer<xcb_get_geometry_reply_t> size(
                    xcb_get_geometry_reply(connection, xcb_get_geometry(connection, window), nullptr));
                const ReplyPointer<xcb_translate_coordinates_reply_t> origin(xcb_translate_coordinates_reply(
                    connection, xcb_translate_coordinates(connection, window, connection.GetRoot(), 0, 0),
                    nullptr));
                return Point{origin->dst_x, origin->dst_y} == Point{301, 203} &&
                       Size{size->width, size->height} == pixels &&
                       view->GetRectOnScreen() == Rect{place.x, place.y, 200, 100};
            })) << isResizable
                << ", " << quarters;
        }
        Close(view);
    }
}

TEST_F(ManagedX11DesktopTest, GivesAListTheKeysUntilTheUserGoesOn) { CheckList(); }

TEST_F(ManagedX11DesktopTest, AsksWithAnAlert) {
    const Host host;
    Client client;
    std::unique_ptr<View> view;
    {
        const std::lock_guard main(MainLock::Get());
        view = desktop->OpenChild(host.window, {10, 20, 200, 100}, client);
    }
    ASSERT_TRUE(Becomes([&] { return client.paints > 0; }));
    auto answer = AskLater([&] {
        return desktop->AskAlert(
            view.get(),
            {.text = "Delete the preset?", .style = AlertSpec::Style::Warning, .buttons = {"No", "Yes"}});
    });
    // Waits until the program's window is there, and gives its number.
    const std::string alert = Do("search --sync --onlyvisible --class DialogHelper");
    EXPECT_EQ(
        host.connection->GetWords(WindowID(std::stoul(alert)), XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW),
        std::vector<std::uint32_t>{host.window}); // and so stays above it
    Do("windowfocus --sync " + alert);
    Picture("alert");
    // Tab goes from the first button to the second, whose index is 1.
    Do("key Tab Return");
    ASSERT_TRUE(IsReady(answer));
    EXPECT_EQ(answer.get(), 1u);

    answer = AskLater([&] { return desktop->AskAlert(view.get(), {.text = "Still there?"}); });
    Do("search --sync --onlyvisible --class DialogHelper windowfocus --sync");
    // The dialog belongs to another process, so closing the view has to end the question. No
    // button was pressed, hence no answer.
    Close(view);
    ASSERT_TRUE(IsReady(answer));
    EXPECT_EQ(answer.get(), std::nullopt);
}

// A window manager may put a window above alerts that it has known for longer.
TEST_F(ManagedX11DesktopTest, AlertsOnceTheWindowIsOpen) {
    const TemporaryFolder folder;
    const std::string program = folder / "dialog", trace = folder / "trace";
    // Leaves the file behind as soon as it is started, so the file's presence tells that an alert
    // was begun.
    std::ofstream(program) << "#!/bin/sh\ntouch " << trace;
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    DialogProcess::SetProgram(program);

    struct SlowClient : Client {
        Pixels Paint(std::span<const Rect> rects) override {
            std::this_thread::sleep_for(300ms);
            // The delay gives an alert that was started too soon the time to leave its trace
            // before the first picture.
            isTooEarly |= paints == 0 && std::filesystem::exists(trace);
            return Client::Paint(rects);
        }

        std::string trace;
        bool isTooEarly = false;
    } client;

    client.trace = trace;
    std::unique_ptr<View> view;
    {
        const std::lock_guard main(MainLock::Get());
        view = desktop->OpenWindow({.rect = {300, 200, 500, 300}}, client);
    }
    auto answer = AskLater([&] {
        // Shows the window and asks within the same item, so the window can't be open yet when the
        // alert is requested.
        view->Show(true);
        return desktop->AskAlert(view.get(), {.text = "Something is missing."});
    });
    EXPECT_TRUE(Becomes([&] { return std::filesystem::exists(trace); }));
    EXPECT_FALSE(client.isTooEarly);
    // The program has ended without an answer, and the question must not outlast the view.
    Close(view);
    ASSERT_TRUE(IsReady(answer));
}

TEST_F(ManagedX11DesktopTest, AsksWithMenusWhereDialogsDontRun) {
    Client client;
    client.size = {500, 300};
    std::unique_ptr<View> view;
    {
        const std::lock_guard main(MainLock::Get());
        view = desktop->OpenWindow({.rect = {300, 200, 500, 300}}, client);
        view->Show(true);
    }
    ASSERT_TRUE(Shows({301, 201}, client.color)); // where its manager leaves it
    // Needs both signs, since the grab and the picture come and go at different moments. The place
    // is in the middle of the view, where the menu's upper edge is.
    const auto isMenuOpen = [&](bool open) {
        return Becomes([&] {
            return desktop->IsInputGrabbed() == open &&
                   desktop->GetPixel({550, 300}) == (open ? 0xFF566068 : client.color); // its border
        });
    };
    // The first can't be started, and the second ends at once without an answer. Both must lead to
    // the menu.
    for (const char* const program : {"/no/such/program", "/bin/true"}) {
        DialogProcess::SetProgram(program);
        auto answer = AskLater([&] {
            return desktop->AskAlert(view.get(),
                                     {.text = "Delete the preset?\nIt is the only one of its kind, "
                                              "and nobody will ever be able to make it anew.",
                                      .buttons = {"No", "Yes"}});
        });
        ASSERT_TRUE(isMenuOpen(true));
        Picture("alert-menu");
        // The second Down reaches the second button, so the lines of the question don't count as
        // items.
        Do("key Down Down Return");
        ASSERT_TRUE(IsReady(answer));
        EXPECT_EQ(answer.get(), 1u);
        ASSERT_TRUE(isMenuOpen(false)); // or its picture would pass for the next one

        std::optional<std::vector<std::string>> files;
        // Returns a number only to fit the type of answer. What matters goes into files, and stays
        // empty as there is no panel to pick from.
        answer = AskLater([&] {
            files = desktop->AskFiles(view.get(), {.title = "Open"});
            return std::optional(0u);
        });
        ASSERT_TRUE(isMenuOpen(true));
        Picture("no-panel");
        Do("key Escape");
        ASSERT_TRUE(IsReady(answer));
        EXPECT_FALSE(files);
        ASSERT_TRUE(isMenuOpen(false));
    }
    Close(view);
}

// The host's toolkit shares the process with our connection.
TEST_F(ManagedX11DesktopTest, LivesInAHostWithAnOlderToolkit) {
    if (!CAN_GTK_HOST_EMBED)
        GTEST_SKIP() << "Debian 13 can't embed editors in GTK 2 any more: its suil has no module for that";
    PeerProcess host(std::vector<std::string>{GTK_HOST, HOSTED_VIEW});
    // The host runs in a process of its own, so its window has to be found by its name.
    const std::string window = Do("search --sync --onlyvisible --name ^Host$");
    Do("windowmove --sync " + window + " 100 100 windowactivate --sync " + window);
    ASSERT_TRUE(Shows({200, 250}, 0xFF204060));
    Picture("gtk-host");
    // Opens the menu of the hosted view and picks an item, which turns the view green.
    Do("mousemove 200 250 click 1 sleep 0.3 key Down Down Return");
    EXPECT_TRUE(Shows({200, 250}, 0xFF00FF00));
    host.Ask("keys");
    Do("key a space b");
    std::string keys;
    EXPECT_TRUE(Becomes([&] { return (keys = host.Ask("keys")) != "none"; }));
    // Of the three keys, the host gets only the one that the view has left to it.
    EXPECT_EQ(keys, "space");

    // A menu is open when the editor closes.
    Do("mousemove 200 250 click 1 sleep 0.3");
    // The menu must not keep the host from closing the editor. The next one starts afresh, in its
    // first colour again.
    EXPECT_EQ(host.Ask("close"), "done");
    EXPECT_EQ(host.Ask("open"), "done");
    EXPECT_TRUE(Shows({200, 250}, 0xFF204060));
}

} // namespace
} // namespace Platform::X11
