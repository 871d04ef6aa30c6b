/*
 * Checks which picture and label a gauge shows while the mouse is over it, pressed or away, and
 * which clicks it leaves to its knob. The sprite sheets have no image, only different widths, so
 * the measured width of the drawn knob tells which sheet is in use. Events go either directly to
 * the views or, for hovering, through a real window.
 */
#include "Kelvane/Audio/ScrollGauge.h"

#include "Controller/LoggedParam.h"
#include "Kelvane/ShownWindow.h"
#include "Kelvane/ViewPicture.h"
#include "Platform/Base/RunLoop.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

// Each sheet has a width of its own.
SpriteSheet MakeSheet(int width) { return {1, width, 80, Image()}; }

class ScrollGaugeTest : public ShownWindow {
protected:
    ScrollGaugeTest() {
        SetProperty<KnobProperties::SpriteSheet>(*gauge, MakeSheet(10));
        SetProperty<KnobProperties::LabelText>(*gauge, "Decay");
        SetProperty<KnobProperties::Controller>(*gauge, &param);
    }

    // Relies on the order of children: the knob is the first child of the gauge's first child. A
    // cast to a reference throws if that changes.
    Primitive::Knob& GetDrawn() const {
        return dynamic_cast<Primitive::Knob&>(*gauge->GetChildren().front()->GetChildren().front());
    }

    float GetShownWidth() const { return GetDrawn().MeasureContent().width; }

    std::string GetLabel() const {
        return dynamic_cast<Primitive::Label&>(*gauge->GetChildren().back()).GetText();
    }

    Controller::LoggedFloat param{"s", 5, value_range<float>{0, 10}};
    std::shared_ptr<ScrollGauge> gauge = MakeView<ScrollGauge>(Rect{0, 0, 90, 120});
};

TEST_F(ScrollGaugeTest, ShowsItsStateByPictureAndLabel) {
    gauge->MouseEntered(MouseInput({}, {}));
    // With no other sheet set, hovering keeps the normal one.
    EXPECT_EQ(GetShownWidth(), 10);
    SetProperty<ScrollGaugeProperties::ActiveSpriteSheet>(*gauge, MakeSheet(30));
    // While there is no hover sheet, the active one stands in for it.
    EXPECT_EQ(GetShownWidth(), 30);
    SetProperty<ScrollGaugeProperties::HoverSpriteSheet>(*gauge, MakeSheet(20));
    gauge->MouseExited(MouseInput({}, {}));
    EXPECT_EQ(GetShownWidth(), 10);
    // A move is enough to count as hovering, even without an enter event.
    gauge->MouseMoved(MouseInput({}, {}));
    EXPECT_EQ(GetShownWidth(), 20);

    GetDrawn().MouseDown(MouseInput({{0, 50}}, {}));
    EXPECT_EQ(GetShownWidth(), 30);
    EXPECT_EQ(GetLabel(), "s");
    // 25 points upwards raise the value from 5 to 6, a tenth of the range.
    GetDrawn().MouseMoved(MouseInput({{0, 25}}, {}));
    GetDrawn().MouseUp(MouseInput({}, {}));
    // The label returns to its text only once the run loop has made a step.
    Platform::RunLoop::Get().Step();
    EXPECT_EQ(GetLabel(), "Decay");
    EXPECT_EQ(param.TakeLog(), "[6 ]");
}

TEST_F(ScrollGaugeTest, KnowsWhereTheMouseIs) {
    SetProperty<ScrollGaugeProperties::HoverSpriteSheet>(*gauge, MakeSheet(20));
    window->GetContentView()->AddChild(gauge);
    // Drawing comes before the knob is asked for its place in the window.
    editor.GetPicture();
    auto& view = editor.GetView();
    const Point origin = GetDrawn().GetOriginInWindow();
    const Platform::Point inside{int(origin.x) + 5, int(origin.y) + 5}, outside{390, 290};
    using Kind = Platform::Input::Kind;
    using Platform::InputFlags::LeftButton;
    // Only a press carries a click count, which is 1.
    const auto send = [&view](Kind kind, Platform::Point at, std::uint32_t flags = 0) {
        view.Send({.kind = kind, .at = at, .flags = flags, .clicks = kind == Kind::Down});
    };
    send(Kind::Enter, outside);
    send(Kind::Move, inside);
    EXPECT_EQ(GetShownWidth(), 20);
    // A drag goes out and comes back.
    send(Kind::Down, inside, LeftButton);
    send(Kind::Move, outside, LeftButton);
    send(Kind::Move, inside, LeftButton);
    send(Kind::Up, inside);
    editor.RunEvents();
    // After the release a fresh move has to find the gauge hovered still.
    send(Kind::Move, {inside.x + 1, inside.y});
    EXPECT_EQ(GetShownWidth(), 20);
    // A view that has left the window doesn't hear where the mouse is.
    gauge->RemoveFromParent();
    // The gauge misses this move, so it must have given up its hovered state on removal to show
    // the normal sheet when it is back.
    send(Kind::Move, outside);
    window->GetContentView()->AddChild(gauge);
    EXPECT_EQ(GetShownWidth(), 10);
}

// Only a double click in the middle is for the text field.
TEST_F(ScrollGaugeTest, LeavesSingleClicksToTheKnob) {
    // Drawing lays the gauge out, so that the bounds read below are real.
    ViewPicture layout(*gauge);
    const auto container = gauge->GetChildren().front()->GetChildren().back();
    const Rect bounds = container->GetBounds();
    auto& mouse = dynamic_cast<MouseListener&>(*container);
    EXPECT_TRUE(mouse.HitTest({bounds.width / 2, bounds.height / 2}));
    EXPECT_FALSE(mouse.HitTest({bounds.width / 2, 1}));
    // The last number is the click count. The ignored flag on each event shows whether the click
    // was passed on.
    const MouseInput single({{}, 0, 0, 1}, {}), twice({{}, 0, 0, 2}, {});
    mouse.MouseDown(single);
    mouse.MouseDown(twice);
    EXPECT_TRUE(single.ignored);
    EXPECT_FALSE(twice.ignored);
}

} // namespace

} // namespace Kelvane
