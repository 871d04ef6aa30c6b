/*
 * Checks a button that turns mouse and key presses into three calls, logged as one text: ( for the
 * start, ! for the action and ) for the end. A press that is lost or released outside still gets
 * its end, but no action. The other tests cover how colours fall back between modes, and in which
 * order text and picture become children.
 */
#include "Kelvane/Primitive/Button.h"

#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane::Primitive {

namespace {

class PrimitiveButtonTest : public testing::Test {
protected:
    PrimitiveButtonTest() {
        button->SetHandlers({[this] { log += "("; }, [this] { log += "!"; }, [this] { log += ")"; }});
    }

    void Press() { button->MouseDown(MouseInput({{5, 5}}, {})); }

    void Release(Point point) { button->MouseUp(MouseInput({point}, {})); }

    std::uint32_t GetBackground() { return ViewPicture(*button).At(20, 2); }

    const std::shared_ptr<Button> button = MakeView<Button>(Rect{0, 0, 40, 20});
    std::string log;
};

TEST_F(PrimitiveButtonTest, ActsWhenReleasedInside) {
    // The corner (40, 20) still counts as inside, so the first round gives (!) and the second ().
    // The repeated presses and releases add nothing.
    for (const Point point : {Point{40, 20}, {41, 20}}) {
        Press();
        Press();
        Release(point);
        Release(point);
    }
    EXPECT_EQ(log, "(!)()");
}

TEST_F(PrimitiveButtonTest, EveryPressEnds) {
    Press();
    button->MouseUp(LostPress({}));
    EXPECT_TRUE(button->KeyDown(KeyInput({4096})));
    EXPECT_TRUE(button->KeyDown(KeyInput({4096}))); // held
    // The key started this press, so a mouse release doesn't end it, and neither does the release
    // of another key.
    Release({5, 5});
    EXPECT_FALSE(button->KeyUp(KeyInput({13})));
    EXPECT_TRUE(button->KeyUp(KeyInput({4096})));
    button->KeyDown(KeyInput({4096}));
    button->OnFocusLost();
    button->KeyDown(KeyInput({4096}));
    button->ViewWillMoveToWindow(nullptr);
    EXPECT_EQ(log, "()(!)()()");
    Press();
    EXPECT_EQ(log, "()(!)()()(");

    // The action may take away the focus or the handlers.
    button->SetHandlers({{},
                         [this] {
                             // Losing the focus ends the press inside its own action, and
                             // SetHandlers then replaces the very handler that is running.
                             button->OnFocusLost();
                             button->SetHandlers({});
                         },
                         [this] { log = "ended"; }});
    // The press began under the old handlers but ends with the new ones.
    button->MouseUp(LostPress({}));
    button->KeyDown(KeyInput({4096}));
    button->KeyUp(KeyInput({4096}));
    EXPECT_EQ(log, "ended");
}

TEST_F(PrimitiveButtonTest, LooksBySimplerModesButNotByTheOtherState) {
    EXPECT_EQ(GetBackground(), 0x566068u);
    button->MouseEntered(MouseInput({}, {}));
    EXPECT_EQ(GetBackground(), 0x6C7882u);
    Press();
    EXPECT_EQ(GetBackground(), 0x1BAED8u);
    // With HoverPressed and Pressed both cleared, the look falls back to Hover, not all the way to
    // Normal.
    button->SetBackgroundColor({}, Button::Mode::HoverPressed, Button::State::Inactive);
    button->SetBackgroundColor({}, Button::Mode::Pressed, Button::State::Inactive);
    EXPECT_EQ(GetBackground(), 0x6C7882u);
    button->SetActive(true);
    // An active button without colours of its own draws no background, rather than borrowing the
    // Inactive ones.
    for (const auto mode :
         {Button::Mode::Normal, Button::Mode::Hover, Button::Mode::Pressed, Button::Mode::HoverPressed})
        button->SetBackgroundColor({}, mode, Button::State::Active);
    EXPECT_EQ(GetBackground(), 0u);
}

TEST_F(PrimitiveButtonTest, ArrangesTextAndPicture) {
    const std::shared_ptr<View> label = button->GetLabel().shared_from_this();
    const std::shared_ptr<View> picture = button->GetImageView().shared_from_this();
    using Views = std::vector<std::shared_ptr<View>>;
    EXPECT_EQ(button->GetChildren(), Views());
    // An empty text still counts as a text and brings in the label; only having none, as at the
    // end, takes it out. An empty image brings in the picture likewise.
    button->SetText("");
    EXPECT_EQ(button->GetChildren(), Views{label});
    button->SetImage(Image(), Button::Mode::Normal, Button::State::Inactive);
    EXPECT_EQ(button->GetChildren(), (Views{label, picture}));
    button->SetTextPosition(ButtonTextPosition::Bottom);
    EXPECT_EQ(button->GetChildren(), (Views{picture, label}));
    button->SetText({});
    EXPECT_EQ(button->GetChildren(), Views{picture});
}

} // namespace

} // namespace Kelvane::Primitive
