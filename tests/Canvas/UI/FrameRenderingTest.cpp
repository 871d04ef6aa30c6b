/*
 * Paints a frame into a window held in memory and checks the pixels, the areas flushed and how
 * often windows have drawn. A test changes windows or invalidates areas, lets the host paint and
 * then reads the pixel buffer. The first paint covers the whole frame, so tests that look at a
 * small area paint once beforehand.
 */
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/Window.h"
#include "FrameFixture.h"
#include "MemoryHostWindow.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

namespace UI {

namespace {

constexpr std::uint32_t Red = 0xFFFF0000, Blue = 0xFF0000FF;

// Fills itself with one colour and counts its draws, so that a test can tell from a pixel who
// painted it last and with which state.
class ColouredWindow : public Window {
public:
    ColouredWindow(Frame* windowFrame, const Rect& place, std::uint32_t windowColour)
        : Window(windowFrame, nullptr, "Coloured"), colour(windowColour) {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }

    void Draw(DrawContext& context) override {
        context.DrawRect(GetClientRect(), ShapeStyle::Filled, colour, 255);
        ++draws;
        // The hook is emptied before it runs, so it runs once even if it throws or causes another
        // draw. It comes after the fill, so a colour it sets shows only when the window is drawn
        // again.
        if (whileDrawing)
            std::exchange(whileDrawing, {})();
    }

    void OnScaleFactorChanged() override { ++scaleChanges; }

    std::uint32_t colour;
    int draws = 0, scaleChanges = 0;
    std::function<void()> whileDrawing;
};

class FrameRenderingTest : public testing::Test {
protected:
    FrameRenderingTest() { host.Open(); }

    // Takes pixels, not points: at scale 2, a window 10 points wide ends at pixel 19.
    std::uint32_t GetPixel(int x, int y) { return host.GetContext().GetPixelBuffer()->GetRow(y)[x]; }

    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    // The order of these members matters: the host needs the canvas, and the reference below needs
    // the host's frame, which exists before the constructor opens the host.
    MemoryHostWindow host{canvas.get(), {200, 100}};
    Frame& frame = *host.GetFrame();
};

TEST_F(FrameRenderingTest, JoinsInvalidAreasUnlessThatRepaintsMuchMore) {
    // Rectangles list left, right, top and bottom, with both ends included. The first pair meets
    // at 9 and 10 and is joined; in the second, column 10 lies between. The two strips of the L
    // cover 199 pixels, but their common rectangle would have 10000, so they stay apart. Areas are
    // cut to the 200 by 100 frame, and those outside it or with right below left add nothing.
    const struct {
        std::vector<Rect> invalidated, painted;
    } cases[]{
        {{{0, 9, 0, 9}, {10, 19, 0, 9}}, {{0, 19, 0, 9}}},                       // touch
        {{{0, 9, 0, 9}, {11, 19, 0, 9}}, {{0, 9, 0, 9}, {11, 19, 0, 9}}},        // don't
        {{{0, 99, 0, 0}, {0, 0, 0, 99}}, {{0, 99, 0, 0}, {0, 0, 0, 99}}},        // an L
        {{{0, 9, 0, 9}, {20, 29, 0, 9}, {10, 19, 0, 9}}, {{0, 29, 0, 9}}},       // filled gap
        {{{5, 9, 5, 9}, {-10, 500, -10, 500}, {3, 4, 3, 4}}, {{0, 199, 0, 99}}}, // everything
        {{{5, 9, 5, 9}, {300, 400, 0, 9}, {7, 6, 0, 9}}, {{5, 9, 5, 9}}},        // nothing added
        {{{190, 250, 90, 150}}, {{190, 199, 90, 99}}},
    };

    // Uses up the area that is invalid from the start, which would otherwise swallow the first
    // case.
    host.Paint();
    for (const auto& [invalidated, painted] : cases) {
        for (const Rect& rect : invalidated)
            frame.InvalidateRect(nullptr, rect, false);
        host.Paint();
        EXPECT_EQ(host.GetContext().flushed, painted);
    }
}

TEST_F(FrameRenderingTest, PaintsOnlyWhatIsInvalidAndVisible) {
    ColouredWindow back(&frame, {0, 99, 0, 99}, Red), front(&frame, {50, 149, 0, 99}, Blue);
    host.Paint();
    EXPECT_EQ(GetPixel(0, 0), Red);
    EXPECT_EQ(GetPixel(99, 50), Blue);
    EXPECT_EQ(GetPixel(199, 99), 0xFF000000);
    back.draws = front.draws = 0;
    // Set without invalidating anything, so green appears only where something is repainted.
    back.colour = front.colour = 0xFF00FF00;
    frame.InvalidateRect(nullptr, {10, 19, 10, 19}, false);
    host.Paint();
    EXPECT_EQ(back.draws, 1);
    EXPECT_EQ(front.draws, 0);
    EXPECT_EQ(GetPixel(19, 19), 0xFF00FF00);
    // back fills its whole rectangle when it draws, but the clip keeps the paint within the
    // invalid columns 10 to 19.
    EXPECT_EQ(GetPixel(20, 19), Red);
    front.colour = Blue;
    // Changing the order or hiding a window must invalidate its area by itself; the test doesn't
    // ask for it.
    front.MoveBehind(&back);
    host.Paint();
    EXPECT_EQ(GetPixel(99, 50), 0xFF00FF00);
    front.draws = 0;
    front.Hide();
    host.Paint();
    EXPECT_EQ(front.draws, 0);
    EXPECT_EQ(GetPixel(120, 50), 0xFF000000);
}

TEST_F(FrameRenderingTest, TellsWindowsThatTheLayoutHasPutThemUnderTheMouse) {
    Names log;
    LoggingWindow window(&frame, nullptr, "window", log, Rect::At(100, 0, 50, 50));
    window.wantsMouseMoves = true;
    // Brings the window under {5, 5} during the paint, without the mouse moving.
    window.customAction = [&] { window.SetWindowRect(0, 0, 50, 50); };
    frame.deliverMouseEntered();
    host.Paint();
    EXPECT_EQ(log, Names()); // nobody has said where the mouse is
    // The last paint has left the window at 0, 0. It has to be away again when the move comes, or
    // the move itself would enter it.
    window.SetWindowRect(100, 0, 50, 50);
    frame.deliverMouseMessageToPoint(MouseMessage::Move, {5, 5}, 0);
    frame.SetCapture(&window); // a drag lights nothing
    host.Paint();
    EXPECT_EQ(log, Names());
    frame.ReleaseCapture();
    // Without an invalid area there would be nothing to paint, and so no new look at what lies
    // under the mouse.
    window.Invalidate();
    host.Paint();
    EXPECT_EQ(log, Names{"window enter"});
}

TEST_F(FrameRenderingTest, WhatIsInvalidatedWhileDrawingIsPaintedNext) {
    OverlayWindow overlay(&frame, nullptr, "Overlay");
    overlay.SetWindowRect(20, 0, 10, 10);
    // Declared after the overlay, so that onOverlay is destroyed before its parent.
    ColouredWindow window(&frame, {0, 9, 0, 9}, Red), onOverlay(&frame, {0, 9, 0, 9}, Red);
    onOverlay.SetParent(&overlay);
    window.whileDrawing = [&] {
        window.colour = Blue;
        window.Invalidate();
        onOverlay.Invalidate();
    };
    // A single call has to paint both rounds: red first, then blue for what the hook has
    // invalidated.
    host.Paint();
    EXPECT_EQ(GetPixel(5, 5), Blue);
    EXPECT_EQ(window.draws, 2);
    EXPECT_EQ(onOverlay.draws, 2);
}

TEST_F(FrameRenderingTest, WhatAFailureLeftUnpaintedIsPaintedNext) {
    ColouredWindow failing(&frame, {0, 9, 0, 9}, Red), window(&frame, {20, 29, 0, 9}, Blue);
    // failing lies behind window and is drawn first, so the exception comes before window has its
    // turn.
    failing.whileDrawing = [] { throw std::runtime_error("failed"); };
    EXPECT_THROW(host.Paint(), std::runtime_error);
    EXPECT_EQ(window.draws, 0);
    // An unrelated area: window at x 20 to 29 must still be painted from what the failed pass has
    // left over.
    frame.InvalidateRect(nullptr, {100, 109, 0, 9}, true);
    host.Paint();
    EXPECT_EQ(GetPixel(25, 5), Blue);
    // The exception must not leave a drawing context on the stack.
    EXPECT_TRUE(canvas->GetDrawingStack().empty());
}

TEST_F(FrameRenderingTest, OverlaysMayDeleteEachOtherAsTheyDraw) {
    struct Overlay final : OverlayWindow {
        Overlay(Frame* windowFrame, std::vector<WindowReference>& all)
            : OverlayWindow(windowFrame, nullptr, "Overlay"), overlays(all) {}

        void DrawOverlay(DrawContext&) override {
            // The first overlay to draw deletes all three, itself included. The exchange moves the
            // list into a temporary that lasts as long as the loop, so the loop doesn't touch the
            // member of an overlay that is already gone.
            for (const WindowReference& overlay : std::exchange(overlays, {}))
                delete overlay.Get();
        }

        std::vector<WindowReference>& overlays;
    };

    std::vector<WindowReference> overlays;
    for (int i = 0; i < 3; ++i)
        overlays.emplace_back(new Overlay(&frame, overlays));
    // Drawing empties the list, so a copy of the references is kept to see that they have turned
    // null.
    const auto made = overlays;
    host.Paint();
    for (const WindowReference& overlay : made)
        EXPECT_EQ(overlay.Get(), nullptr);
}

TEST_F(FrameRenderingTest, APassForOthersLeavesTheAreaToTheView) {
    ColouredWindow window(&frame, {0, 9, 0, 9}, Red);
    host.Paint();
    window.colour = Blue;
    window.Invalidate();
    host.wantsRedraw = false;
    // Paints at once, outside the host's own painting. The view hasn't shown the area yet, so a
    // redraw must still be requested.
    frame.RenderNow({0, 4, 0, 4});
    EXPECT_EQ(GetPixel(2, 2), Blue);
    EXPECT_TRUE(host.wantsRedraw);
}

TEST_F(FrameRenderingTest, RepaintsAllForANewScale) {
    ColouredWindow window(&frame, {0, 9, 0, 9}, Red);
    host.Paint();
    host.scale = 2;
    // A small area far from the window; the new scale alone has to cause the repaint of everything
    // else.
    frame.InvalidateRect(nullptr, {100, 109, 0, 9}, true);
    host.Paint();
    EXPECT_EQ(window.scaleChanges, 2); // the first scale counts, too
    EXPECT_EQ(host.GetContext().GetPixelBuffer()->GetSize(), (Size{400, 200}));
    EXPECT_EQ(GetPixel(19, 19), Red);
    EXPECT_EQ(GetPixel(20, 19), 0xFF000000);
}

TEST_F(FrameRenderingTest, WaitsForItsContent) {
    frame.contentReady = false;
    host.Paint();
    EXPECT_EQ(host.GetContext().GetPixelBuffer(), nullptr);
    frame.contentReady = true;
    host.wantsRedraw = true;
    host.Paint();
    EXPECT_NE(host.GetContext().GetPixelBuffer(), nullptr);
}

TEST_F(FrameRenderingTest, APassWithNothingToDoAllocatesNothing) {
    host.Paint();
    // Set up after the first paint, which may allocate.
    const TestSupport::RealtimeGuard guard;
    frame.RenderInvalidRegions(true);
    EXPECT_EQ(guard.Violation(), nullptr);
}

TEST_F(FrameRenderingTest, ShowsDevelopersWhatIsRedrawn) {
    host.Paint();
    RedrawDiagnostics::Get().mode = 3;
    frame.InvalidateRect(nullptr, {0, 9, 0, 9}, false);
    host.Paint();
    EXPECT_EQ(host.GetContext().flushed, (std::vector<Rect>{{0, 199, 0, 99}})); // switched: clean at first
    EXPECT_EQ(GetPixel(5, 5), 0xFF000000);
    frame.InvalidateRect(nullptr, {0, 9, 0, 9}, false);
    host.Paint();
    // Holds only for an opaque pixel with a red of at least 0x32, as alpha and red are the highest
    // bytes.
    EXPECT_GE(GetPixel(5, 5), 0xFF320000);
    EXPECT_EQ(GetPixel(10, 5), 0xFF000000);
    // The diagnostics are shared by the whole process and would show up in later tests.
    RedrawDiagnostics::Get().mode = 0;
}

} // namespace

} // namespace UI
