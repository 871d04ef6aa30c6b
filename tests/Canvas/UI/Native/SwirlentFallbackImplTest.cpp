/*
 * Checks the engine that blends layers into a host window's own memory picture. Most tests change
 * something, take the picture and compare it with one painted from scratch, so that traces of old
 * layers or layers blended twice show up as differences. The fixture owns the clock and calls the
 * engine's ticks itself, which makes animation frames predictable. Every test runs at two scale
 * factors; windows are placed in logical units, while pictures and layer updates count device
 * pixels.
 */
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/MemoryHostWindow.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/SmoothAnimationWindow.h"
#include "Canvas/UI/Swirlent/LayerPixels.h"
#include "Platform/Base/Clock.h"

#include <gtest/gtest.h>

namespace UI::Native {

namespace {

using Picture = std::vector<std::uint32_t>;

// Translucent, with a line through it, on the window itself or on a child of it.
class Mark : public Window {
public:
    explicit Mark(Window* windowParent) : Window(windowParent->GetFrame(), windowParent, "Mark") {}

    void Draw(DrawContext& context) override {
        // Lets a test prove that a window was not drawn again.
        ++draws;
        context.DrawRoundRect(GetClientRect(), 4, ShapeStyle::Filled, colour, 128);
        context.DrawLine({0, 0}, {GetWidth() - 1, GetHeight() - 1}, 0xFFFFFF, true, 200, 3);
    }

    std::uint32_t colour = 0x40A0FF;
    int draws = 0;
};

class Overlay : public OverlayWindow {
public:
    // The mark already exists here, since members are initialized before the body runs, so MoveTo
    // may size it.
    Overlay(Frame* windowFrame, const Rect& place) : OverlayWindow(windowFrame, nullptr, "Overlay") {
        MoveTo(place);
    }

    // The mark has to follow every change of size, as it does all the drawing for the overlay.
    void MoveTo(const Rect& place) {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
        mark.SetWindowRect(0, 0, place.GetWidth(), place.GetHeight());
    }

    Mark& mark = *new Mark(this);
};

// Scrolls by one column per frame.
class Scroller : public SmoothAnimationWindow {
public:
    Scroller(Frame* windowFrame, const Rect& place)
        : SmoothAnimationWindow(windowFrame, nullptr, "Scroller") {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }

    // Treats the layer as a ring: frame n fills column n % width with colour n + 1, and the origin
    // moves just past it, so that the newest column is shown last. In a width of 10, frame 12
    // fills column 2 and the origin becomes 3.
    FrameUpdate DrawAnimationFrame(OffscreenMemoryDrawContext& context, float seconds,
                                   SkipFrameHint) override {
        elapsed = seconds;
        const int column = frames++ % GetWidth();
        context.DrawRect(Rect::At(column, 0, 1, GetHeight()), ShapeStyle::Filled,
                         static_cast<unsigned>(frames), 255);
        // Drawing takes logical units but the update takes device pixels: at scale 2, column 3 is
        // reported at (6,0), two pixels wide, with the origin at (8,0).
        const auto scale = context.GetScaleFactor();
        const Point place = Point{column, 0}.Scaled(scale);
        FrameUpdate update;
        update.regions.push_back({place, Size{1, GetHeight()}.Scaled(scale), place});
        update.origin = Point{column + 1, 0}.Scaled(scale);
        return update;
    }

    void OnLayerCleared() override { ++emptyPictures; }

    int frames = 0, emptyPictures = 0;
    float elapsed = 0;
};

// Leaves the ticks to the test.
struct IdleRunLoop : Platform::RunLoop {
    IdleRunLoop() { Step(); }
};

class SwirlentFallbackTest : public testing::TestWithParam<float> {
protected:
    SwirlentFallbackTest() {
        frame.backgroundColor = 0xFF808080;
        host.Open(&engine);
        // The bare background, taken before a test adds windows, to compare with once they are
        // hidden or gone.
        empty = host.GetPicture();
    }

    // What a view shows that is painted from scratch.
    Picture GetFreshPicture() {
        frame.InvalidateRect(nullptr, frame.GetFrameRect(), true);
        return host.GetPicture();
    }

    // Paints first, so that pending changes are included, and then turns logical into device
    // coordinates: at scale 2, (12,40) is read at (24,80).
    std::uint32_t GetPixel(int x, int y) {
        host.Paint();
        const float scale = GetParam();
        return host.GetContext().GetPixelBuffer()->GetRow(
            static_cast<int>(y * scale))[static_cast<int>(x * scale)];
    }

    // One step of the clock by 34 ms, which an animation is told as 0.034 seconds. The order
    // matters: the tick produces the new layer content and the paint puts it into the picture.
    void NextFrame() {
        clock.Advance(34);
        engine.Tick();
        host.Paint();
    }

    // The clock and the loop are declared before the engine, so they exist when it is built and
    // are destroyed after it.
    Platform::Clock::Manual clock;
    IdleRunLoop loop;
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    MemoryHostWindow& host = *new MemoryHostWindow(canvas.get(), {120, 80}, GetParam());
    SwirlentFallbackImpl engine{host.GetContext(), host, 30, loop};
    std::unique_ptr<MemoryHostWindow> owner{&host}; // destroyed before the engine, which it uses
    Frame& frame = *host.GetFrame();
    Picture empty;
};

TEST_P(SwirlentFallbackTest, OverlaysKeepTheirLookWhateverIsRepainted) {
    // The two overlap in columns 30 to 59 and rows 20 to 49, where translucent layers would show
    // any mistake in blending or order.
    Overlay below(&frame, Rect::At(10, 10, 50, 40)), above(&frame, Rect::At(30, 20, 60, 50));
    const Picture first = host.GetPicture();
    EXPECT_NE(first, empty);
    for (const Rect& area :
         {Rect{0, 119, 0, 79}, Rect{20, 40, 15, 35}, Rect{33, 33, 0, 79}, Rect{0, 5, 0, 5}})
        for (int i = 0; i < 3; ++i) {
            // Repeated for each area, because a translucent layer blended onto its own earlier
            // result would grow denser each time. The areas are the whole frame, a part across
            // both overlays, a single column and a corner without layers.
            frame.InvalidateRect(nullptr, area, true);
            ASSERT_EQ(host.GetPicture(), first) << area.ToString().GetCString();
        }
    // A part of the overlay itself.
    below.mark.Invalidate({5, 9, 5, 9});
    EXPECT_EQ(host.GetPicture(), first);
    // Half of a colour over grey, whatever the scale.
    EXPECT_NEAR(GetPixel(12, 40) >> 8 & 0xFF, (0xA0 + 0x80) / 2, 1);
}

TEST_P(SwirlentFallbackTest, OverlaysLeaveNothingBehind) {
    auto overlay = std::make_unique<Overlay>(&frame, Rect::At(10, 10, 50, 40));
    const Picture start = host.GetPicture();
    const auto expectFresh = [this](const char* change) {
        // Must be taken before the fresh one, which repaints everything and would wipe out the
        // traces looked for.
        const Picture picture = host.GetPicture();
        EXPECT_EQ(picture, GetFreshPicture()) << change;
        return picture;
    };
    overlay->MoveTo(Rect::At(40, 30, 50, 40));
    EXPECT_NE(expectFresh("moved"), start);
    overlay->MoveTo(Rect::At(40, 30, 20, 10));
    expectFresh("made smaller");
    overlay->mark.colour = 0xFF0000;
    overlay->mark.Invalidate();
    expectFresh("repainted");
    overlay->Hide();
    EXPECT_EQ(host.GetPicture(), empty);
    // Changes to a hidden overlay must not show, yet they have to be in effect once it is shown
    // again: place and colour are then back to what they were at the start.
    overlay->MoveTo(Rect::At(10, 10, 50, 40));
    EXPECT_EQ(host.GetPicture(), empty);
    overlay->mark.colour = 0x40A0FF;
    overlay->Show();
    EXPECT_EQ(host.GetPicture(), start);
    overlay = nullptr;
    EXPECT_EQ(host.GetPicture(), empty);
}

TEST_P(SwirlentFallbackTest, FollowsAParentThatMoves) {
    Window parent(&frame, nullptr, "Parent");
    parent.SetWindowRect(0, 0, 100, 70);
    auto* overlay = new Overlay(&frame, Rect::At(10, 10, 30, 20));
    // From here on the overlay's place counts from the parent. When that moves by (15,5), the
    // pixel at (12,25) is found at (27,30).
    overlay->SetParent(&parent);
    const std::uint32_t colour = GetPixel(12, 25);
    EXPECT_NE(colour, 0xFF808080);
    parent.SetWindowRect(15, 5, 100, 70);
    EXPECT_EQ(GetPixel(27, 30), colour);
    EXPECT_EQ(GetPixel(12, 25), 0xFF808080);
    // A small repaint after the move shows the rest, too.
    overlay->mark.Invalidate({0, 1, 0, 1});
    EXPECT_EQ(GetPixel(27, 30), colour);
    // Hiding the parent has to hide the overlay, although its layer is composed separately.
    parent.Hide();
    EXPECT_EQ(host.GetPicture(), empty);
}

TEST_P(SwirlentFallbackTest, StacksLayersByTheirValue) {
    const auto makeLayer = [](std::uint32_t colour) {
        DIBSection pixels;
        pixels.Create({2, 2}, 1);
        std::fill_n(pixels.GetPixels(), pixels.GetStride() * 2, colour);
        return Swirlent::LayerUpdate{.content = Swirlent::MakePixelBuffer(std::move(pixels))};
    };
    // Both overlays start with the same z-order, so the one created later lies on top.
    const auto first = engine.CreateOverlay(), second = engine.CreateOverlay();
    const auto animation = engine.CreateAnimation();
    EXPECT_EQ(animation->GetId(), 0u);
    animation->Update(makeLayer(0xFF000003));
    first->Update(makeLayer(0xFF000001));
    EXPECT_EQ(GetPixel(0, 0), 0xFF000001); // animations lie below
    second->Update(makeLayer(0xFF000002));
    EXPECT_EQ(GetPixel(0, 0), 0xFF000002);
    // An update without content changes only the order; the pixels set before stay.
    first->Update({.zOrder = 1});
    EXPECT_EQ(GetPixel(0, 0), 0xFF000001);
    // At -5 a layer two pixels wide would lie wholly outside, so its colour at (0,0) proves that
    // it was moved.
    animation->Update({.position = {{-5, 0}}, .zOrder = 2}); // moved to the edge, not cut
    GetFreshPicture();
    EXPECT_EQ(GetPixel(0, 0), 0xFF000003);
}

TEST_P(SwirlentFallbackTest, NothingIsRepaintedBelowWhatMoves) {
    Window ground(&frame, nullptr, "Ground");
    ground.SetWindowRect(0, 0, 120, 80);
    Mark mark(&ground);
    mark.SetWindowRect(0, 0, 120, 80);
    Overlay overlay(&frame, Rect::At(10, 10, 50, 40));
    Scroller scroller(&frame, Rect::At(20, 10, 10, 10));
    host.Paint();
    // Counts from after the first paint. Five animation frames and a repainted overlay must then
    // manage without drawing the window that fills the frame below them.
    mark.draws = 0;
    for (int i = 0; i < 5; ++i)
        NextFrame();
    overlay.mark.Invalidate();
    host.Paint();
    EXPECT_EQ(mark.draws, 0);
    // Comes after the check of the counter, because painting from scratch does draw the mark.
    EXPECT_EQ(host.GetPicture(), GetFreshPicture());
}

TEST_P(SwirlentFallbackTest, OverlaysMayMoveWhileWhatLiesBelowIsDrawn) {
    struct Ground final : Window {
        using Window::Window;

        // Moves a layer in the middle of a paint. The new place is set before Invalidate, so the
        // overlay gets there only during that paint, and both its old and its new area must still
        // come out right.
        void Draw(DrawContext&) override { overlay.MoveTo(place); }

        // Declared before the overlay, whose initializer reads it.
        Rect place = Rect::At(10, 10, 50, 40);
        Overlay overlay{GetFrame(), place};
    } ground(&frame, nullptr, "Ground");

    ground.SetWindowRect(0, 0, 120, 80);
    host.Paint();
    ground.place = Rect::At(40, 30, 50, 40);
    ground.Invalidate();
    const Picture picture = host.GetPicture();
    EXPECT_EQ(picture, GetFreshPicture());
}

TEST_P(SwirlentFallbackTest, AnimatesWindowsThatCanBeSeen) {
    Scroller window(&frame, Rect::At(20, 10, 10, 10));
    host.Paint();
    NextFrame(); // an empty picture comes first
    EXPECT_EQ(window.frames, 0);
    // After frames 0 to 12 the origin is column 3, which holds colour 4, and the last column shown
    // is column 2 with colour 13.
    for (int i = 0; i < 13; ++i)
        NextFrame();
    EXPECT_NEAR(window.elapsed, 0.034f, 1e-6f);
    // The newest column is the last one.
    for (int x = 0; x < 10; ++x)
        EXPECT_EQ(GetPixel(20 + x, 15), 0xFF000004u + static_cast<unsigned>(x)) << x;
    window.Hide();
    EXPECT_EQ(host.GetPicture(), empty);
    const int frames = window.frames;
    NextFrame();
    NextFrame();
    // A hidden window gets no frames, so its count stands still.
    EXPECT_EQ(window.frames, frames);
    window.Show();
    EXPECT_EQ(host.GetPicture(), empty);
    NextFrame();
    // The first frame after showing has the next colour, in the last column, on a layer that was
    // emptied before.
    EXPECT_EQ(GetPixel(29, 15), 0xFF000000u + static_cast<unsigned>(frames) + 1);
    EXPECT_EQ(window.emptyPictures, 2);
    // Taking the frame off its host and opening it again must give the animation a new, empty
    // layer, and so must the change of width further down.
    frame.SetHostWindow(nullptr, nullptr);
    host.Open(&engine);
    NextFrame();
    EXPECT_EQ(window.emptyPictures, 3);
    window.SetWindowRect(20, 10, 12, 10);
    NextFrame();
    EXPECT_EQ(window.emptyPictures, 4);
}

INSTANTIATE_TEST_SUITE_P(Scales, SwirlentFallbackTest, testing::Values(1.f, 2.f));

} // namespace

} // namespace UI::Native
