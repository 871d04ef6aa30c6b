/*
 * Checks how a HostWindow behaves on a desktop kept in memory, with the test playing both the
 * program and the user. The program's side goes through the window's methods, the user's or
 * system's side through the view that the desktop holds for it, and the results are read from the
 * view's spec, the window's rect or a list of signal names. The editor brings a first view of its
 * own, so a window opened here becomes the second. Closing by the program is finished only when
 * the editor's events run, whereas closing by the user takes effect at once.
 */
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"

#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace UI::Native {
namespace {

using Lines = std::vector<std::string>;

class HostWindowNativeTest : public testing::Test {
protected:
    void Open(const HostWindowStyle& style = {}) {
        window->Create(nullptr, "Tools", Rect::At(100, 50, 300, 200), false, true, style, false);
    }

    // The view opened last. It belongs to the tested window only while that window is open;
    // otherwise the editor's own view is the last one.
    Platform::MemoryView& GetView() { return *editor.GetDesktop().GetViews().back(); }

    void Log(Connectable<>& signal, const char* name) {
        signal.Connect(tracker, [this, name] { events.push_back(name); });
    }

    void Log(Connectable<HostWindow*>& signal, const char* name) {
        signal.Connect(tracker, [this, name](HostWindow*) { events.push_back(name); });
    }

    TestSupport::Editor editor;
    Util::ConfigFile settings{"com.quellmark.test"};
    // Declared after the editor and the settings because it is given pointers to the canvas and
    // the settings: members are destroyed in reverse order, so the window goes first.
    std::unique_ptr<HostWindow> window =
        GetPlatformSupportFactory().CreateHostWindow(&editor.GetCanvas(), "Tool Window", nullptr, &settings);
    Tracker tracker;
    Lines events;
};

TEST_F(HostWindowNativeTest, OpensWindowsAsTheirStyleSays) {
    window->SetMinimumWidth(200);
    Open({.utility = true, .maximizeButton = false});
    ASSERT_TRUE(window->OwnsTopLevelWindow());
    // A reference, so the checks below see what later calls change in the same spec.
    const auto& spec = GetView().GetSpec();
    EXPECT_EQ(spec.rect, (Platform::Rect{100, 50, 300, 200}));
    EXPECT_EQ(spec.title, "Tools");
    EXPECT_TRUE(spec.utility && spec.resizable && !spec.maximizeButton && !spec.borderless);
    EXPECT_FALSE(spec.smallest); // without a height
    window->SetMinimumHeight(100);
    EXPECT_EQ(spec.smallest, (Platform::Size{200, 100}));
    EXPECT_FALSE(spec.largest);
    EXPECT_TRUE(GetView().IsVisible());
    EXPECT_TRUE(window->IsMainWindow());
    EXPECT_EQ(window->GetFrame()->GetSize(), (Size{300, 200}));

    // A window that can't be resized gets its present size as both limits, here 300x200, in place
    // of the minimum of 200x100.
    window->SetResizable(false, false);
    EXPECT_EQ(spec.smallest, (Platform::Size{300, 200}));
    EXPECT_EQ(spec.largest, spec.smallest);
    Open(); // it is open already
    EXPECT_EQ(editor.GetDesktop().GetViews().size(), 2u);
    editor.GetHostWindow().Hide(); // does nothing inside a host
    EXPECT_TRUE(editor.GetView().IsVisible());
}

TEST_F(HostWindowNativeTest, KeepsItsSizeWithinLimitsAndScreen) {
    Open();
    // The screen is 1920 wide, so the width is cut from 5000 to 1920, and the left edge moves from
    // 10 to 0 to make that fit.
    window->SetWindowRect(10, 20, 5000, 250);
    EXPECT_EQ(window->GetWindowRect(), Rect::At(0, 20, 1920, 250));
    window->SetMinimumWidth(900);
    window->SetMaximumWidth(800); // wins
    // 100 is below the minimum of 900, which itself lies above the maximum, so the result is 800.
    window->SetWindowRect(10, 20, 100, 250);
    EXPECT_EQ(window->GetWindowRect(), Rect::At(10, 20, 800, 250));
    EXPECT_EQ(GetView().GetSpec().rect, (Platform::Rect{10, 20, 800, 250}));
    EXPECT_EQ(window->GetFrame()->GetSize(), (Size{800, 250}));

    Log(window->Moved, "moved");
    GetView().ChangeRect({30, 40, 800, 300});
    EXPECT_EQ(window->GetWindowRect(), Rect::At(30, 40, 800, 300));
    EXPECT_EQ(events, Lines{"moved"});

    // The host first asks for a size of its view, then changes the view itself.
    auto& inHost = editor.GetHostWindow();
    inHost.SetMinimumHeight(250);
    inHost.SetViewRect(Rect::At(5, 6, 500, 100));
    EXPECT_EQ(editor.GetView().GetSpec().rect, (Platform::Rect{5, 6, 500, 250}));
    inHost.SetMaximumWidth(700);
    editor.GetView().ChangeRect({5, 6, 800, 300});
    EXPECT_EQ(editor.GetView().GetSpec().rect, (Platform::Rect{5, 6, 700, 300}));
    editor.GetView().ChangeRect({50, 6, 700, 300});
    EXPECT_EQ(inHost.GetWindowRect(), Rect::At(50, 6, 700, 300));
    // A height of 200 is below the minimum of 250. The view keeps the host's 200, while the frame
    // takes the new width but stays 250 tall.
    editor.GetView().ChangeRect({5, 6, 600, 200}); // cuts the frame off
    EXPECT_EQ(editor.GetView().GetSpec().rect, (Platform::Rect{5, 6, 600, 200}));
    EXPECT_EQ(editor.GetFrame().GetSize(), (Size{600, 250}));
}

TEST_F(HostWindowNativeTest, AsksBeforeTheUserClosesIt) {
    Open();
    Log(window->CloseRequested, "requested");
    Log(window->Closing, "closing");
    Log(window->NativeWindowDestroying, "destroying");
    Log(window->Closed, "closed");
    bool refuses = true;
    window->CloseRequested.Connect(tracker, [&] {
        if (refuses)
            window->CancelClose();
    });
    EXPECT_FALSE(GetView().Close());
    EXPECT_EQ(events, Lines{"requested"});

    // Neither CloseRequested nor Closing is sent for this way of closing, and the second call adds
    // nothing to the first.
    window->Close(); // the program itself isn't refused, and has to wait
    window->Close();
    EXPECT_EQ(events, Lines{"requested"});
    editor.RunEvents();
    EXPECT_EQ(events, (Lines{"requested", "destroying", "closed"}));
    EXPECT_EQ(window->GetNativeView(), nullptr);

    events.clear();
    refuses = false;
    Open();
    EXPECT_TRUE(GetView().Close());
    EXPECT_EQ(events, (Lines{"requested", "closing", "destroying", "closed"}));
    EXPECT_EQ(editor.GetDesktop().GetViews().size(), 1u);
}

TEST_F(HostWindowNativeTest, RemembersItsPlace) {
    // Values from an earlier run would otherwise take the place of the default rect in the first
    // open().
    for (const char* key : {"Geometry", "FullScreen"})
        settings.Remove(String("HostWindowGeometry/Tool Window.") + key);
    const auto open = [&] {
        window->CreateRestoringGeometry(nullptr, "Tools", Rect::At(0, 0, 300, 200), false, true, {}, false,
                                        true);
    };
    open();
    EXPECT_EQ(window->GetWindowRect(), Rect::At(0, 0, 300, 200));
    window->SetWindowRect(100, 50, 800, 600);
    window->DetachNativeWindow();
    // The second corner is the last point inside: 100 + 800 - 1 = 899 and 50 + 600 - 1 = 649.
    EXPECT_EQ(settings.GetString("HostWindowGeometry/Tool Window.Geometry", ""),
              "[(100,50)-(899,649) 800x600]");
    open();
    EXPECT_EQ(window->GetWindowRect(), Rect::At(100, 50, 800, 600));

    // On a monitor that has gone since.
    window->DetachNativeWindow();
    settings.SetString("HostWindowGeometry/Tool Window.Geometry", "[(2500,900)-(3299,1499) 800x600]");
    open();
    // The rect is pushed back until it fits on the 1920x1080 screen: 1920 - 800 = 1120 and 1080 -
    // 600 = 480.
    EXPECT_EQ(window->GetWindowRect(), Rect::At(1120, 480, 800, 600));

    // In full screen only that state is remembered, and comes back when the window is shown.
    window->SetWindowRect(100, 50, 500, 400);
    window->DetachNativeWindow();
    open();
    // This place isn't saved, because the window is in full screen when it is detached. The 100,
    // 50 saved just before comes back instead.
    window->SetWindowRect(0, 0, 500, 400);
    Log(window->FullScreenChanged, "full screen");
    window->ToggleFullScreen();
    window->DetachNativeWindow();
    open();
    EXPECT_TRUE(window->IsFullScreen());
    EXPECT_EQ(window->GetWindowRect(), Rect::At(100, 50, 500, 400));
    // One for the toggle and one for the return to full screen on opening.
    EXPECT_EQ(events.size(), 2u);
}

TEST_F(HostWindowNativeTest, MayBeDeletedByEachOfItsSignals) {
    // Functions instead of plain references, because the window is a new one in each round.
    const std::vector<std::function<Connectable<HostWindow*>&()>> signals = {
        [&]() -> auto& { return window->Closing; }, [&]() -> auto& { return window->NativeWindowDestroying; },
        [&]() -> auto& { return window->Closed; }};
    for (const auto& signal : signals) {
        window = GetPlatformSupportFactory().CreateHostWindow(&editor.GetCanvas(), "Tool Window");
        Open();
        // release() empties the pointer before the delete, so neither the next round nor the
        // fixture deletes the window again.
        signal().Connect(tracker, [&](HostWindow*) { delete window.release(); });
        GetView().Close();
        EXPECT_EQ(editor.GetDesktop().GetViews().size(), 1u);
    }
}

TEST_F(HostWindowNativeTest, EndsWithTheHostsWindow) {
    Log(editor.GetHostWindow().NativeWindowDestroying, "destroying");
    editor.GetView().Destroy();
    EXPECT_EQ(events, Lines{"destroying"});
    EXPECT_EQ(editor.GetFrame().GetNativeView(), nullptr);
}

TEST_F(HostWindowNativeTest, HasAnEngineWhenItAnimates) {
    Open();
    EXPECT_EQ(window->GetSwirlentInterface(), nullptr);
    window->DetachNativeWindow();
    window->SetSmoothAnimationMode(SmoothAnimationMode::Timer);
    Open();
    ASSERT_NE(window->GetSwirlentInterface(), nullptr);
    EXPECT_EQ(window->GetSwirlentInterface()->GetAnimationFrameRate(), 30);
}

TEST_F(HostWindowNativeTest, PassesUnusedKeysOnToTheEditorsHost) {
    Open();
    window->SetKeyForwardView(editor.GetHostWindow().GetNativeView());
    EXPECT_FALSE(GetView().Press(u' '));
    EXPECT_TRUE(GetView().GetHostKeys().empty());
    // One press that nobody used gives two entries at the editor's view and none at the window's
    // own.
    EXPECT_EQ(editor.GetView().GetHostKeys().size(), 2u);
}

} // namespace
} // namespace UI::Native
