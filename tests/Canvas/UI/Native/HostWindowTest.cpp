/*
 * Checks how a host window saves its geometry on closing, restores it on opening and keeps to its
 * size limits, using a fake native window. The fixture's windows share one settings store, so each
 * one that closes leaves its mark on the next.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gtest/gtest.h>

namespace {

using namespace UI;

class HostWindowTest : public testing::Test {
protected:
    // Without a store, a window neither finds nor leaves a geometry.
    std::unique_ptr<FakeHostWindow> Make(const char* name, Util::ConfigFile* store = nullptr) const {
        return std::make_unique<FakeHostWindow>(canvas.get(), name, nullptr, store);
    }

    // The window comes back open, and its destruction writes to the settings again, even for a
    // temporary one.
    std::unique_ptr<FakeHostWindow> Restore(const char* name, bool positionOnly = false) {
        auto window = Make(name, &settings);
        window->CreateRestoringGeometry(nullptr, "Title", {0, 399, 0, 299}, false, true, {}, positionOnly,
                                        false);
        return window;
    }

    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    Util::ConfigFile settings{"com.quellmark"};
};

TEST_F(HostWindowTest, OpensWhereItWasClosed) {
    {
        const auto window = Restore("Tool");
        // Holds only if the store has no geometry for this name yet, which is why the keys are
        // removed at the end.
        EXPECT_EQ(window->GetWindowRect(), (Rect{0, 399, 0, 299}));
        EXPECT_TRUE(window->IsVisible());
        window->SetWindowRect(100, 50, 800, 600);
    }
    EXPECT_EQ(settings.GetString("HostWindowGeometry/Tool.Geometry", ""), "[(100,50)-(899,649) 800x600]");
    EXPECT_EQ(Restore("Tool")->GetWindowRect(), (Rect{100, 899, 50, 649}));
    // Takes the corner (100,50) from the store but the size 400x300 from the default. On closing,
    // this smaller window is saved in turn.
    EXPECT_EQ(Restore("Tool", true)->GetWindowRect(), (Rect{100, 499, 50, 349}));
    {
        const auto window = Restore("Tool");
        window->SetWindowRect(0, 0, 1920, 1080);
        window->fullScreen = true; // keeps the place it had before
    }
    EXPECT_TRUE(settings.GetBool("HostWindowGeometry/Tool.FullScreen", false));
    // Neither 1920x1080 nor 800x600 comes back, but the 400x300 that the position-only window
    // saved.
    EXPECT_EQ(Restore("Tool")->GetWindowRect(), (Rect{100, 499, 50, 349}));

    // A size that contradicts its corners, corners in the wrong order, and no geometry at all:
    // each falls back to the default.
    for (const char* damaged : {"[(100,50)-(899,649) 700x600]", "[(9,9)-(5,5) -3x-3]", "here"}) {
        settings.SetString("HostWindowGeometry/Other.Geometry", damaged);
        EXPECT_EQ(Restore("Other")->GetWindowRect(), (Rect{0, 399, 0, 299})) << damaged;
    }
    for (const char* key : {"Tool.Geometry", "Tool.FullScreen", "Other.Geometry"})
        settings.Remove(String("HostWindowGeometry/") + key);
    const auto forgetful = Make("None");
    forgetful->CreateRestoringGeometry(nullptr, "", {0, 9, 0, 9}, false, true, {}, false, false);
    EXPECT_EQ(forgetful->GetNativeView(), nullptr);
}

TEST_F(HostWindowTest, KeepsItsLimitsAndItsFirstNativePart) {
    const auto window = Make("Limited");
    int host;
    window->Create(&host, "", {0, 699, 0, 99}, false, true, {}, true);
    EXPECT_TRUE(window->GetStyle().borderless);
    EXPECT_FALSE(window->IsVisible()); // the host shows it
    // A second Create changes nothing; the window keeps the 700x100 of the first.
    window->Create(nullptr, "", {0, 9, 0, 9}, false, true, {}, false);
    EXPECT_EQ(window->GetWindowRect(), (Rect{0, 699, 0, 99}));

    window->SetMinimumWidth(788);
    window->SetMaximumWidth(1000);
    EXPECT_EQ(window->ApplySizeLimits({700, 100}), (Size{788, 100}));
    // The maximum is now below the minimum of 788, and the maximum wins.
    window->SetMaximumWidth(750);
    EXPECT_EQ(window->ApplySizeLimits({900, 100}), (Size{750, 100}));
    // Limits apply to sizes that are asked for; the window itself stays 700 wide, below its
    // minimum.
    EXPECT_EQ(window->GetFrame()->GetSize(), (Size{700, 100}));
    window->DetachNativeWindow();
    EXPECT_EQ(window->GetFrame()->GetNativeView(), nullptr);
}

} // namespace
