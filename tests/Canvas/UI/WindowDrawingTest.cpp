/*
 * Paints boxes into a memory host window and checks single pixels, once for each scale in the list
 * at the end. The fixture opens the host, whose frame takes the boxes; GetPixel then paints
 * everything anew and reads one pixel, so each check sees the current state of the windows. Boxes
 * fill far more than their own area, which leaves it to the clipping to keep them in shape.
 */
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/MemoryHostWindow.h"
#include "Canvas/UI/Window.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

namespace UI {
namespace {

// Pixels are compared as 0xAARRGGBB. LightBlue is the color expected of the focus outline.
constexpr std::uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF, LightBlue = 0xFF80CDE7;

// A box that paints itself, then its children.
class Box : public Window {
public:
    Box(Frame* windowFrame, Window* windowParent, const Rect& place, std::uint32_t windowColor)
        : Window(windowFrame, windowParent, "box") {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
        SetColor(windowColor);
    }

    void Draw(DrawContext& context) override {
        // Emptied before the call, so the action runs in one paint only, though each GetPixel
        // paints again.
        if (const auto act = std::exchange(whileDrawing, {}))
            act();
        // Reaches beyond the box on purpose: without clipping it would cover its neighbors.
        context.DrawRect({-5, 500, -5, 500}, ShapeStyle::Filled, GetColor(), GetEffectiveAlpha());
        Window::Draw(context);
    }

    bool OnKeyDown(unsigned, unsigned, bool) override { return true; }

    std::function<void()> whileDrawing;
};

class WindowDrawingTest : public testing::TestWithParam<float> {
protected:
    WindowDrawingTest() { host.Open(); }

    // Takes unscaled coordinates: at scale 2, the point (9, 10) is read from column 18 of row 20.
    std::uint32_t GetPixel(int x, int y) {
        host.Paint();
        const auto pixels = host.GetContext().GetPixelBuffer();
        const float scale = GetParam();
        return pixels->GetRow(static_cast<int>(y * scale))[static_cast<int>(x * scale)];
    }

    FakeWindowSystem platform;
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    // Built from the canvas above and asked for the frame below, so these members must keep their
    // order.
    MemoryHostWindow host{canvas.get(), {200, 100}, GetParam()};
    Frame* frame = host.GetFrame();
};

TEST_P(WindowDrawingTest, KeepsChildrenWithinTheirParents) {
    auto* red = new Box(frame, nullptr, Rect::At(10, 10, 100, 50), Red);
    auto* green = new Box(frame, red, Rect::At(80, 30, 100, 50), Green);
    new Box(frame, green, Rect::At(-10, 5, 20, 100), Blue);
    // On the frame, red covers columns 10 to 109 and rows 10 to 59. Green starts at (90, 40) and
    // is cut off at red's right and bottom edges. Blue would start at column 80 but shows only
    // from 90 to 99, from row 45 on.
    EXPECT_EQ(GetPixel(9, 10), 0xFF000000);
    EXPECT_EQ(GetPixel(10, 10), Red);
    EXPECT_EQ(GetPixel(89, 50), Red);
    EXPECT_EQ(GetPixel(90, 44), Green);
    EXPECT_EQ(GetPixel(90, 45), Blue);
    EXPECT_EQ(GetPixel(100, 50), Green);
    EXPECT_EQ(GetPixel(110, 50), 0xFF000000);

    green->SetAlpha(0); // and its children aren't drawn either
    EXPECT_EQ(GetPixel(95, 50), Red);
    // Restored first, so that the next check depends on red's group alpha alone, which takes the
    // whole subtree away.
    green->SetAlpha(255);
    red->SetGroupAlpha(0);
    EXPECT_EQ(GetPixel(95, 50), 0xFF000000);
    red->SetGroupAlpha(255);
    green->Hide();
    EXPECT_EQ(GetPixel(95, 50), Red);
    // Whatever a paint pushes it must also pop, even when windows are skipped.
    EXPECT_TRUE(canvas->GetDrawingStack().empty());
}

TEST_P(WindowDrawingTest, BearsWindowsThatLeaveMeanwhile) {
    auto* parent = new Box(frame, nullptr, Rect::At(0, 0, 100, 100), Red);
    auto* first = new Box(frame, parent, Rect::At(0, 0, 50, 100), Green);
    auto* second = new Box(frame, parent, Rect::At(50, 0, 50, 100), Blue);
    // Deletes a sibling that is still to be drawn while the parent is going through its children.
    first->whileDrawing = [&] { delete std::exchange(second, nullptr); };
    EXPECT_EQ(GetPixel(60, 10), Red);
    EXPECT_EQ(GetPixel(10, 10), Green);
}

TEST_P(WindowDrawingTest, OutlinesTheFocusOfTheKeyboard) {
    auto* control = new Box(frame, nullptr, Rect::At(20, 20, 60, 30), Red);
    new Box(frame, nullptr, Rect::At(60, 10, 60, 60), Green);
    frame->SetFocus(control);
    // Focus alone shows no outline; it appears after a key message.
    EXPECT_EQ(GetPixel(17, 35), 0xFF000000);
    frame->deliverKeyMessage(false, 65, 'a', 0, false);
    EXPECT_EQ(GetPixel(17, 35), LightBlue);
    // The control ends at column 79, so this is three pixels outside it, as 17 is on the left, and
    // within the green box.
    EXPECT_EQ(GetPixel(82, 35), LightBlue); // above the other window
    EXPECT_EQ(GetPixel(20, 35), Red);
    EXPECT_EQ(GetPixel(40, 35), Red);
    const auto pixels = host.GetContext().GetPixelBuffer();
    TestSupport::WritePicture(
        "focus" + std::to_string(static_cast<int>(GetParam())),
        {pixels->GetRow(0), pixels->GetWidth(), pixels->GetHeight(), pixels->GetStride()});
    frame->SetFocus(nullptr);
    EXPECT_EQ(GetPixel(17, 35), 0xFF000000);
}

INSTANTIATE_TEST_SUITE_P(Scales, WindowDrawingTest, testing::Values(1.f, 2.f));

} // namespace
} // namespace UI
