/*
 * Checks how a ruler 100 points wide changes the visible range held by its zoom controller, and
 * which labels it draws at a given length. Wheel and drag events go straight to the ruler, and the
 * results are read from the controller that both share. Each step starts from the range the last
 * one left, so the order within a test matters.
 */
#include "Kelvane/Audio/RulerView.h"

#include "Controller/ParamMemoryStorage.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

namespace Properties = RulerViewProperties;

class RulerViewTest : public testing::Test {
protected:
    // Full width, from left to right.
    RulerViewTest() {
        SetProperty<Properties::Orientation>(*ruler, RulerViewOrientation::Bottom);
        ruler->SetZoomController(zoom);
    }

    // Serves for moves as well as presses; only x varies, as the ruler is horizontal.
    static auto MakePress(float x, unsigned button = 0, unsigned clicks = 1) {
        return MouseInput({.position = {x, 5}, .button = button, .clickCount = clicks}, {});
    }

    void Expect(float low, float high) const {
        EXPECT_NEAR(zoom->GetValue().minimum, low, 1e-5);
        EXPECT_NEAR(zoom->GetValue().maximum, high, 1e-5);
    }

    const std::shared_ptr<RulerView> ruler = MakeView<RulerView>(Rect{0, 0, 100, 20});
    const std::shared_ptr<RulerView::ZoomController> zoom = std::make_shared<RulerView::ZoomController>(
        std::make_unique<Controller::ParamMemoryStorage<value_range<float>>>(value_range<float>{0, 1}));
};

TEST_F(RulerViewTest, TheWheelZoomsAroundThePointer) {
    const auto scroll = [this](float x, float delta) {
        ruler->ScrollWheel(CompositeEvent<ScrollEvent, MouseEvent>({0, delta}, {.position = {x, 5}}));
    };
    // The pointer is at a quarter of the width, over the value 0.25. With the length halved, 0.125
    // + 0.25 * 0.5 is still 0.25.
    scroll(25, -1315.763f); // to half the length
    Expect(0.125f, 0.625f);
    scroll(25, -1e6f);
    Expect(0.25f, 0.35f); // a tenth is the least
    // Zooming out stops at the full range, however large the step.
    scroll(25, 1e6f);
    Expect(0, 1);
}

TEST_F(RulerViewTest, DragsMoveTheVisiblePartAndKeepItsLength) {
    zoom->Set({0.5f, 0.75f});
    ruler->MouseMoved(MakePress(90));
    // Neither a move without a press nor a drag with another button may shift the range.
    ruler->MouseDown(MakePress(50, 1));
    ruler->MouseMoved(MakePress(90));
    Expect(0.5f, 0.75f);
    // 40 of 100 points at a visible length of 0.25 shift the range by 0.1.
    ruler->MouseDown(MakePress(50));
    ruler->MouseMoved(MakePress(90));
    Expect(0.6f, 0.85f);
    // 240 points would shift it by 0.6 and past 1, so it stops at the end with its length of 0.25
    // intact.
    ruler->MouseMoved(MakePress(290));
    Expect(0.75f, 1);
    // A lost press ends the drag, so the move after it has no effect.
    ruler->MouseUp(LostPress({}));
    ruler->MouseMoved(MakePress(0));
    Expect(0.75f, 1);
    // A double click shows the whole range again.
    ruler->MouseDown(MakePress(50, 0, 2));
    Expect(0, 1);
}

TEST_F(RulerViewTest, WithoutZoomTheMouseIsForOthers) {
    ruler->SetZoomController(nullptr);
    // Kept in a variable because the ruler's answer is read from the event itself.
    const auto press = MakePress(50);
    ruler->MouseDown(press);
    EXPECT_TRUE(press.ignored);
}

TEST_F(RulerViewTest, WritesTheLabelsThatItsLengthAllows) {
    const auto sheet = MakeView<View>(Rect{0, 0, 420, 200});
    // Keeps the frames given below from being laid out anew.
    sheet->SetFlexEnabled(false);
    const auto add = [&](const Rect& frame, RulerViewOrientation orientation) {
        const auto view = MakeView<RulerView>(frame);
        SetProperty<Properties::Orientation>(*view, orientation);
        SetProperty<Properties::Background>(*view, RulerViewBackgroundMode::Gradient);
        SetProperty<Properties::BackgroundColor>(*view, {0, 0.6f, 0.8f, 0.6f});
        sheet->AddChild(view);
        return view;
    };
    const auto frequencies = add({40, 170, 340, 30}, RulerViewOrientation::Bottom);
    SetProperty<Properties::FloatScale>(*frequencies, FloatScale::EqualOctaveScale());
    SetProperty<Properties::DirectionalFloatInterval>(
        *frequencies, {DirectionalFloatInterval::Direction::Ascending, 20, 20000});
    SetProperty<Properties::Units>(*frequencies, "Hz");
    SetProperty<Properties::LabelOffset>(*frequencies, {0, -4});
    // Each set begins with the length from which it is drawn. At 340 points the sets for 0 and 300
    // appear, and the one for 400, with 20 Hz, does not.
    frequencies->SetLabelSets({{0, {100, 1000, 10000}}, {300, {30, 300, 3000}}, {400, {20}}});

    for (const auto orientation : {RulerViewOrientation::Left, RulerViewOrientation::Right}) {
        const auto levels =
            add({orientation == RulerViewOrientation::Left ? 0.f : 380.f, 0, 40, 170}, orientation);
        SetProperty<Properties::DirectionalFloatInterval>(
            *levels, {DirectionalFloatInterval::Direction::Ascending, -24, 12});
        SetProperty<Properties::Units>(*levels, "dB");
        SetProperty<Properties::UnitMode>(*levels, RulerViewUnitMode::Axis);
        SetProperty<Properties::UnitOffset>(*levels, {0, 12});
        SetProperty<Properties::UnitBackdropColor>(*levels, Color{0.7f, 0, 0, 1});
        SetProperty<Properties::LabelOffset>(*levels, {0, 4});
        levels->SetLabelSets({{0, {-18, -12, -6, 0, 6}}});
    }
    const ViewPicture picture(*sheet, 2);
    picture.Write("rulers");
    // Looks for a pixel with enough red in a strip 8 points wide. The ruler's background colour
    // has no red, so a hit means text.
    const auto isWritten = [&](int left) {
        for (int x = left; x < left + 8; ++x)
            for (int y = 185; y < 198; ++y)
                if (picture.At(x, y) >> 16 > 0x60)
                    return true;
        return false;
    };
    EXPECT_FALSE(isWritten(40)); // 20 Hz
    // 30 Hz: 40 + 340 * log(30 / 20) / log(1000) is about 60. In the same way 100 Hz falls at
    // about 119.
    EXPECT_TRUE(isWritten(60));
    EXPECT_TRUE(isWritten(119));
}

} // namespace

} // namespace Kelvane
