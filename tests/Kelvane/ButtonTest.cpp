/*
 * Checks what each kind of interaction does to its parameter, what the button reports when one
 * finishes, and how it looks and describes itself. Mouse events go to the inner drawn button, and
 * the effects are read from the parameter, from rendered pixels or from the log, where each report
 * ends in a semicolon.
 */
#include "Kelvane/Button.h"

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/EnumToBool.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

using namespace ButtonInteractions;

class ButtonTest : public testing::Test {
protected:
    ButtonTest() {
        SetProperty<UIControlProperties::InteractionName>(*button, "Bypass");
        // The callback refers to the fixture and not to the button, so it can still run when the
        // button is gone.
        button->SetInteractionFinishedWithDesc([this](const std::string& text) { log += text + ";"; });
    }

    void SetInteraction(ButtonInteraction interaction) {
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(SetProperty<ButtonProperties::Interaction>(*button, std::move(interaction)));
    }

    void Press() { button->GetDrawnButton().MouseDown(MouseInput({}, {})); }

    // The default point, (0, 0), counts as inside the button.
    void Release(Point point = {}) { button->GetDrawnButton().MouseUp(MouseInput({point}, {})); }

    void Click() {
        Press();
        Release();
    }

    std::shared_ptr<Button> button = MakeView<Button>(Rect{0, 0, 80, 30});
    Controller::BoolParamMemory param{false};
    std::string log;
};

TEST_F(ButtonTest, TogglesAndReports) {
    SetInteraction(Toggle{&param});
    Press();
    EXPECT_FALSE(param.GetValue());
    // One point left of the button: letting go outside cancels the click and reports nothing.
    Release({-1, 0});
    EXPECT_FALSE(param.GetValue());
    Click();
    EXPECT_TRUE(param.GetValue());
    // From here the press itself toggles, and the release must not toggle a second time.
    SetProperty<ButtonProperties::InteractionTime>(*button, ButtonInteractionTime::MouseDown);
    Press();
    EXPECT_FALSE(param.GetValue());
    Release();
    EXPECT_FALSE(param.GetValue());
    EXPECT_EQ(log, "Bypass : On;Bypass : Off;");
}

TEST_F(ButtonTest, TellsScreenReadersWhetherItIsOn) {
    button->SetToolTip("Bypasses the reverb.");
    EXPECT_FALSE(button->Describe().isChecked);
    SetInteraction(Toggle{&param});
    EXPECT_EQ(button->Describe().isChecked, false);
    button->Describe().press();
    EXPECT_EQ(button->Describe().isChecked, true);
    // The tool tip names the button only while there is nothing better: an accessible name goes
    // before it, and the button's text before both.
    EXPECT_EQ(button->Describe().name, "Bypasses the reverb.");
    button->accessibleName = "Bypass the reverb";
    EXPECT_EQ(button->Describe().name, "Bypass the reverb");
    SetProperty<ButtonProperties::Text>(*button, "Bypass");
    EXPECT_EQ(button->Describe().name, "Bypass");
}

TEST_F(ButtonTest, HoldsAParameterOnlyWhilePressed) {
    SetInteraction(Momentary{&param});
    Press();
    EXPECT_TRUE(param.GetValue());
    // Losing the press must switch the parameter off just as a release does, or it would stay on.
    button->GetDrawnButton().MouseUp(LostPress({}));
    EXPECT_FALSE(param.GetValue());
    EXPECT_EQ(log, "");
}

TEST_F(ButtonTest, SelectsOneOfAChoice) {
    Controller::EnumParamMemory choice(0, {"a", "b"});
    // The adapter is on while the choice is 1, so a click selects entry 1.
    SetInteraction(Radio{std::make_shared<Controller::EnumToBool>(&choice, 1)});
    button->SetBackgroundColor(Color{1, 0, 0, 1}, Button::Mode::Normal, Button::State::Active);
    EXPECT_EQ(ViewPicture(*button).At(40, 2), 0x566068u);
    Click();
    EXPECT_EQ(choice.GetValue(), 1u);
    EXPECT_EQ(ViewPicture(*button).At(40, 2), 0xFF0000u);
    // The look has to follow a change made elsewhere, which is not reported: the log holds the
    // click alone.
    choice.Set(0);
    EXPECT_EQ(ViewPicture(*button).At(40, 2), 0x566068u);
    EXPECT_EQ(log, "Bypass;");
}

TEST_F(ButtonTest, ItsActionMayCloseIt) {
    SetInteraction(PushButton{[this] { button.reset(); }});
    // The action destroys the button during MouseUp, so the test keeps the drawn button, whose
    // method is still running, alive.
    const auto drawn =
        std::static_pointer_cast<Primitive::Button>(button->GetDrawnButton().shared_from_this());
    drawn->MouseDown(MouseInput({}, {}));
    drawn->MouseUp(MouseInput({}, {}));
    EXPECT_FALSE(button);
    EXPECT_EQ(log, "Bypass;");
}

TEST_F(ButtonTest, HasANamedLookForEachState) {
    // A border of 4 points puts y = 1 on the border and y = 15 on the background. There is no text
    // to cover the middle.
    SetProperty<ButtonProperties::BorderWidth>(*button, 4);
    auto& drawn = button->GetDrawnButton();
    for (const auto& [enter, press, mode] : {std::tuple(false, false, "Normal"),
                                             {true, false, "Hover"},
                                             {false, true, "Pressed"},
                                             {true, true, "HoverPressed"}})
        for (const bool isActive : {false, true}) {
            // Gives names such as "HoverPressed Active Background Color"; setting a property
            // checks that the name exists.
            const std::string state = std::string(mode) + (isActive ? " Active " : " Inactive ");
            const auto set = [&](const char* part, const Color& color) {
                EXPECT_TRUE(
                    button->GetPropertyHolder().SetProperty<std::optional<Color>>(state + part, color));
            };
            set("Background Color", {1, 0, 0, 1});
            set("Border Color", {0, 1, 0, 1});
            enter ? drawn.MouseEntered(MouseInput({}, {})) : drawn.MouseExited(MouseInput({}, {}));
            press ? Press() : Release();
            // No interaction is set, so the active state is given to the drawn button by hand.
            drawn.SetActive(isActive);
            const ViewPicture picture(*button);
            EXPECT_EQ(picture.At(40, 15), 0xFF0000u) << state;
            EXPECT_EQ(picture.At(40, 1), 0x00FF00u) << state;
            set("Background Color", {0, 0, 1, 1}); // which no other state shows
        }
}

} // namespace

} // namespace Kelvane
