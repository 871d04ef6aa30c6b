/*
 * Draws the loupe into memory and compares single pixels to learn which part of a sampled frame it
 * shows, and feeds it mouse, wheel and settings. The sampled frames are painted by hand, red with
 * one blue square, so the colour tells the position. The loupe reads its settings when it is made,
 * so they are cleared before that, and a test that plants its own opens a new loupe. The loupe
 * also gives its grids to the DesignAid it was made with.
 */
#include "Canvas/UI/Design/PixelZoom.h"

#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "VyxBase/Util/Clipboard.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/Editor.h"

#include <limits>

namespace UI {

namespace {

constexpr std::uint32_t red = 0xFFFF0000, blue = 0xFF1020E0;

// Red except for a blue square of 10 points.
class PaintedFrame {
public:
    explicit PaintedFrame(Canvas& canvas, Size size = {200, 150})
        : frame(&canvas, Point(), Rect::At({}, size)) {
        Paint(size);
        frame.SetHostWindow(this, &context);
    }

    // Can be called again with another size to act as a frame that was resized. In one smaller
    // than 100 by 50 the square falls outside and all is red.
    void Paint(Size size) {
        context.SetSize(size, 1);
        context.SetClipRect(Rect::At({}, size));
        context.DrawRect(Rect::At({}, size), ShapeStyle::Filled, red, 255);
        context.DrawRect(Rect::At(100, 50, 10, 10), ShapeStyle::Filled, blue, 255);
    }

    // Declared before the frame, which is given its address and must be destroyed first.
    OffscreenMemoryDrawContext context{"Frame"};
    Frame frame;
};

class PixelZoomTest : public WidgetFixture {
protected:
    PixelZoomTest() {
        ForgetSettings();
        frame->SetFrameRectFromHost(Rect::At(0, 0, 400, 500));
        panel->SetWindowRect(0, 0, 400, 500);
        Open();
    }

    ~PixelZoomTest() override {
        // The loupe refers to aid, a member that is destroyed before the base class lets go of the
        // frame, so it has to be deleted here.
        delete loupe;
        ForgetSettings();
    }

    void ForgetSettings() const {
        auto& settings = *canvas->GetSettings();
        for (const String& key : settings.GetValueNames(""))
            if (key.Find("PixelZoom") || key.Find("Design"))
                settings.Remove(key);
    }

    // Replaces the loupe, as closing and reopening the tool would, so that it takes up the present
    // settings.
    void Open() {
        delete loupe;
        loupe = new PixelZoom(*panel, aid);
        loupe->SetWindowRect(0, 0, 400, 500);
    }

    std::uint32_t Draw(Point point) {
        context.SetSize({400, 500}, 1);
        context.SetClipRect(Rect::At(0, 0, 400, 500));
        loupe->Draw(context);
        // The scale is 1, so points are pixels. The alpha is forced to opaque because the tests
        // compare only the colour.
        return context.GetPixelBuffer()->GetRow(point.m_y)[point.m_x] | 0xFF000000;
    }

    template <typename T>
    T* Find(const char* name) const {
        for (Window* child : loupe->GetChildren())
            if (child->GetName() == name)
                return dynamic_cast<T*>(child);
        return nullptr;
    }

    DesignAid aid{*canvas};
    Window* panel = new Window(frame.get(), nullptr, "Panel");
    PixelZoom* loupe = nullptr;
    OffscreenMemoryDrawContext context{"Loupe"};
    // The centre of the cell for the pixel under the mouse at zoom 8: that cell starts at {196,
    // 131}, and half a cell is 4.
    static constexpr Point middle{200, 135};
};

} // namespace

TEST_F(PixelZoomTest, MagnifiesWhatIsUnderTheMouse) {
    constexpr std::uint32_t ground = 0xFFEEEEEE;
    EXPECT_EQ(Draw(middle), ground);
    auto sampled = std::make_unique<PaintedFrame>(*canvas);
    loupe->SetSampledFrame(sampled->frame);
    platform.mouse = {105, 55};
    // With the mouse at {105, 55}, 10 points on is the next cell, pixel {106, 56}, inside the
    // square. 80 points to the right is pixel 115, beyond its last column 109.
    EXPECT_EQ(Draw(middle + Point{10, 10}), blue);
    EXPECT_EQ(Draw(middle + Point{80, 0}), red);
    EXPECT_EQ(Draw({10, 500 - 222 + 7}), blue); // the swatch
    DrawPictures("PixelZoom", {400, 500});
    // The loupe must forget a frame that is destroyed and go back to its empty ground.
    sampled.reset();
    EXPECT_EQ(Draw(middle), ground);
}

TEST_F(PixelZoomTest, MeasuresWhileItIsFrozen) {
    PaintedFrame sampled(*canvas), other(*canvas);
    loupe->SetSampledFrame(sampled.frame);
    platform.mouse = {105, 55};
    Draw({});
    loupe->ToggleFreeze();
    // The mouse moves to a red pixel, but the frozen loupe goes on showing the blue one.
    platform.mouse = {0, 0};
    EXPECT_EQ(Draw(middle + Point{10, 10}), blue);
    Send(MouseMessage::LeftDown, middle, InputFlag::LeftButton);
    EXPECT_EQ(frame->GetCaptureWindow(), loupe);
    Send(MouseMessage::Move, middle + Point{4 * 8, 2 * 8}, InputFlag::LeftButton);
    // Four cells on, the outline is 5 cells wide: it starts at 196 and ends at 196 + 5 * 8 - 1 =
    // 235.
    EXPECT_EQ(Draw({235, 140}), 0xFFFFFFFF); // the outline's right edge
    DrawPictures("PixelZoomMeasuring", {400, 500});
    Send(MouseMessage::LeftUp, middle + Point{4 * 8, 2 * 8});
    EXPECT_EQ(frame->GetCaptureWindow(), nullptr);

    // Another frame waits, and the shown one may become smaller.
    loupe->SetSampledFrame(other.frame);
    sampled.Paint({20, 20});
    EXPECT_EQ(Draw(middle + Point{30, 30}), red);
    // The frozen loupe switches to the waiting frame only when it is released. That frame has no
    // pixels by then, so the ground appears.
    other.Paint({0, 0});
    loupe->ToggleFreeze();
    EXPECT_EQ(Draw(middle), 0xFFEEEEEE);
}

TEST_F(PixelZoomTest, ZoomsWithTheWheel) {
    PaintedFrame sampled(*canvas);
    loupe->SetSampledFrame(sampled.frame);
    Draw({});
    EXPECT_TRUE(loupe->OnScrollSteps(middle, 40, 0));
    // 40 steps raise the zoom by one, from 8 to 9, and the far larger turn stops at the upper
    // limit of 32.
    EXPECT_EQ(canvas->GetSettings()->GetFloat("PixelZoomFactor", 0), 9);
    EXPECT_TRUE(loupe->OnScrollSteps(middle, 4000, 0));
    EXPECT_EQ(canvas->GetSettings()->GetFloat("PixelZoomFactor", 0), 32);
    // This point lies below the magnified picture, so the wheel is left to others.
    EXPECT_FALSE(loupe->OnScrollSteps({10, 400}, 4, 0));
}

TEST_F(PixelZoomTest, GivesTheOverlayItsGrids) {
    EXPECT_TRUE(aid.GetOverlayGrids().empty());
    loupe->showGridsOnWindow.Set(true);
    ASSERT_EQ(aid.GetOverlayGrids().size(), 2u);
    // Hiding the first grid takes it out of the aid's list, so the second one moves to index 0.
    loupe->grids[0]->isShown.Set(false);
    loupe->grids[1]->link.GetLinkedParam(0)->Set(16);
    loupe->gridOpacity.Set(100);
    ASSERT_EQ(aid.GetOverlayGrids().size(), 1u);
    const auto& grid = aid.GetOverlayGrids()[0];
    EXPECT_EQ(grid.color, 0xFFFFFFFF);
    EXPECT_EQ(grid.columnStep, 16);
    EXPECT_EQ(grid.rowStep, 16); // linked
    EXPECT_EQ(aid.GetGridOpacity(), 100);
}

TEST_F(PixelZoomTest, BringsDamagedSettingsIntoRange) {
    auto& settings = *canvas->GetSettings();
    for (const char* key : {"PixelZoomFactor", "PixelZoomRulerSize 0-0", "DesignGridOpacity"})
        settings.SetFloat(key, -100);
    // NaN needs a check of its own, since its comparisons are false and a plain clamp would let it
    // through. This height comes back as 10, whereas the negative width rises to its minimum of 4.
    settings.SetFloat("PixelZoomRulerSize 1-1", std::numeric_limits<float>::quiet_NaN());
    Open();
    PaintedFrame sampled(*canvas);
    loupe->SetSampledFrame(sampled.frame);
    EXPECT_EQ(Draw(middle), red);
    EXPECT_EQ(loupe->grids[0]->width.GetValue(), 4);
    EXPECT_EQ(loupe->grids[1]->height.GetValue(), 10);
    EXPECT_EQ(loupe->gridOpacity.GetValue(), 0);
}

TEST_F(PixelZoomTest, HasItsOwnPlaceInTheTabOrder) {
    std::vector<Window*> order;
    loupe->AppendTabOrder(order);
    ASSERT_EQ(order.size(), 10u);
    EXPECT_EQ(order[0]->GetName(), "Zoom Factor Slider");
}

TEST(PixelZoom, CopiesTheColorUnderTheMouse) {
    TestSupport::Editor editor({400, 500});
    DesignAid aid(editor.GetCanvas());
    auto* panel = new Window(&editor.GetFrame(), nullptr, "Panel");
    auto* loupe = new PixelZoom(*panel, aid);
    for (Window* window : std::initializer_list<Window*>{panel, loupe})
        window->SetWindowRect(0, 0, 400, 500);
    PaintedFrame sampled(editor.GetCanvas());
    loupe->SetSampledFrame(sampled.frame);
    // Freezing keeps the sampled pixel, so moving the mouse to the swatch for the click does not
    // change the colour to copy.
    loupe->ToggleFreeze();
    editor.GetPicture();
    for (const char* text :
         {"FF0000", "0xFF, 0x00, 0x00", "255, 0, 0", "MakePixel(0xFF, 0x00, 0x00)", "MakePixel(255, 0, 0)"}) {
        // The choice is announced before the right click, because the menu opens and is answered
        // within it.
        editor.GetDesktop().WillPick("Copy '" + std::string(text) + "'");
        editor.GetView().Click({10, 500 - 215}, Platform::InputFlags::RightButton);
        EXPECT_EQ(Util::Clipboard::GetString(), text);
    }
}

} // namespace UI
