/*
 * Checks a slider in two layers. The inner one turns positions of the mouse along a track of any
 * angle into a value from 0 to 1 and paints track and handle. The outer one ties that value to a
 * parameter, in both directions, and arranges a label and a readout around the track. The inner
 * layer is tested alone with a fixed geometry, the outer one through its first child, which is the
 * inner slider.
 */
#include "Product/Views/Slider/OrvelReverbSlider.h"

#include "Controller/FloatParamMemory.h"
#include "Kelvane/ViewPicture.h"
#include "Product/Views/UIStyle.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Kelvane {

namespace {

namespace Properties = OrvelReverbSliderProperties;
using Drawn = Primitive::OrvelReverbSlider;

constexpr float pi = std::numbers::pi_v<float>;

// Also used for moves and releases, where only the position matters to these tests.
MouseInput MakePress(float x, float y) { return MouseInput({.position = {x, y}, .clickCount = 1}, {}); }

class DrawnSliderTest : public testing::Test {
protected:
    DrawnSliderTest() {
        // The handle is 16 wide and the track 100 long, so the slider measures 116 by 16. The
        // handle's centre travels from 8 to 108, half a handle away from either end, and the
        // numbers in the tests follow from this.
        slider->SetHandle(DrawnHandle{{1, 1, 1, 1}, {}, 16});
        slider->SetTrack(DrawnTrack{{0, 0, 1, 1}, {1, 0, 0, 1}, 4});
        slider->SetLength(100);
    }

    const std::shared_ptr<Drawn> slider = MakeView<Drawn>(Rect{0, 0, 200, 200});
};

TEST_F(DrawnSliderTest, FollowsTheMouseAlongItsTrack) {
    // Angles turn anticlockwise on the screen: at 0 the value 1 is on the right, at pi / 2 at the
    // top, where y is 8, and at 3 pi / 2 at the bottom, where y is 108.
    const struct {
        float angle;
        Size size;
        Point end; // of the value 1
    } cases[] = {{0, {116, 16}, {108, 8}},
                 {pi / 2, {16, 116}, {8, 8}},
                 {pi, {116, 16}, {8, 8}},
                 {3 * pi / 2, {16, 116}, {8, 108}}};

    for (const auto& test : cases) {
        slider->SetAngle(test.angle);
        EXPECT_NEAR(slider->MeasureContent().width, test.size.width, 1e-3f);
        EXPECT_NEAR(slider->MeasureContent().height, test.size.height, 1e-3f);
        slider->MouseDown(MakePress(test.end.x, test.end.y));
        EXPECT_NEAR(slider->GetValue(), 1, 1e-5f);
        // 8 + 100 / 2 = 58 on both axes, so one position serves upright and level tracks.
        slider->MouseMoved(MakePress(58, 58)); // the middle of either
        EXPECT_NEAR(slider->GetValue(), 0.5f, 1e-5f);
        slider->MouseUp(MakePress(58, 58));
        // After the release, a move must leave the value at 0.5.
        slider->MouseMoved(MakePress(0, 0));
        EXPECT_NEAR(slider->GetValue(), 0.5f, 1e-5f);
    }
    slider->SetAngle(0);
    // The frame is 200 wide. A point at 150 is beyond the track's end but still hits, whereas
    // below the handle's height of 16 nothing does.
    EXPECT_TRUE(slider->HitTest({150, 15}));
    EXPECT_FALSE(slider->HitTest({50, 17}));
}

TEST_F(DrawnSliderTest, AnUpsideDownTrackFillsFromItsStart) {
    // Upright, the value 0 lies at y = 108, so 0.25 puts the handle's centre at 83. The row 105 is
    // between start and handle and filled, and 30 is beyond it. Filled from the middle at 58, the
    // colour runs from there to the handle: 65 is filled, and 105 no longer is.
    slider->SetAngle(pi / 2);
    slider->SetValue(0.25f);
    const ViewPicture picture(*slider);
    EXPECT_EQ(picture.At(8, 105), 0xFF0000u);
    EXPECT_EQ(picture.At(8, 30), 0x0000FFu);
    slider->SetFillDirection(Drawn::FillDirection::FromMiddle);
    EXPECT_EQ(ViewPicture(*slider).At(8, 105), 0x0000FFu);
    EXPECT_EQ(ViewPicture(*slider).At(8, 65), 0xFF0000u);
}

class OrvelReverbSliderTest : public testing::Test {
protected:
    OrvelReverbSliderTest() { SetProperty<Properties::Controller>(*slider, &param); }

    Controller::FloatParamMemory param{"%", 50, {0, 100}};
    const std::shared_ptr<OrvelReverbSlider> slider = MakeView<OrvelReverbSlider>(Rect{0, 0, 160, 80});
};

TEST_F(OrvelReverbSliderTest, MovesItsParameter) {
    slider->SetNeedsLayout();
    slider->LayoutIfNeeded();
    auto& drawn = dynamic_cast<Drawn&>(*slider->GetChildren().at(0));
    const Point origin = drawn.GetOriginInWindow();
    // Half a handle leads to the start of the track, and 25 of its 100 units more make 0.25, which
    // is 25 in the parameter's range of 0 to 100.
    drawn.MouseDown(MakePress(origin.x + 8 + 25, origin.y + 8));
    EXPECT_NEAR(param.GetValue(), 25, 0.01f);
    EXPECT_TRUE(param.IsGrabbed());
    // A press that is lost has to end the grab just as a release does, or the parameter would stay
    // grabbed.
    drawn.MouseUp(LostPress({}));
    EXPECT_FALSE(param.IsGrabbed());
    param.Set(75);
    EXPECT_NEAR(drawn.GetValue(), 0.75f, 1e-5f);
}

TEST_F(OrvelReverbSliderTest, LooksRight) {
    const auto sheet = MakeView<View>(Rect{0, 0, 640, 90});
    // Otherwise the layout could move the four sliders from the frames they are given.
    sheet->SetFlexEnabled(false);
    for (int position = 0; position < 4; ++position) {
        const auto view =
            std::make_shared<OrvelReverbSlider>(Rect{160.f * static_cast<float>(position), 0, 160, 90});
        // Set before Init, which is called by hand here for that reason.
        view->readoutShownWhenIdle = position % 2 == 0;
        view->Init();
        SetProperty<Properties::Controller>(*view, &param);
        SetProperty<Properties::LabelText>(*view, "Amount");
        SetProperty<Properties::LabelFont>(*view, OrvelReverb::UIStyle::DefaultFont12);
        SetProperty<Properties::LabelTextColor>(*view, OrvelReverb::UIStyle::Light);
        SetProperty<Properties::Length>(*view, position < 2 ? 100 : 60);
        SetProperty<Properties::LabelAndReadoutPosition>(*view, position);
        if (position == 3)
            SetProperty<Properties::Angle>(*view, pi / 2);
        sheet->AddChild(view);
        view->SetNeedsLayout();
        view->LayoutIfNeeded();
        const Point track = view->GetChildren().at(0)->GetFrame().GetOrigin(),
                    text = view->GetChildren().at(1)->GetFrame().GetOrigin();
        // Indexed by the position: text below the track, above it, to its left and to its right.
        const bool isThere[] = {text.y > track.y, track.y > text.y, track.x > text.x, text.x > track.x};
        EXPECT_TRUE(isThere[position]) << position;
    }
    ViewPicture(*sheet, 2).Write("sliders");
}

} // namespace

} // namespace Kelvane
