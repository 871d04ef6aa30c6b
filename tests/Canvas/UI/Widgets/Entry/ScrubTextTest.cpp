/*
 * Checks a number field that drives a parameter by dragging, clicks, wheel, keys and typing. The
 * parameter logs each gesture as a bracketed list of the values set in it, so [2 ] is a grab, one
 * change and a release. Undo texts arrive through a signal and pile up in undo until TakeUndo
 * empties it. Each test works on the same pair of param and scrub, so later expectations build on
 * the value left by earlier steps.
 */
#include "Canvas/UI/Widgets/Entry/ScrubText.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/LoggedParam.h"

namespace UI {
namespace {

class ScrubTextTest : public WidgetFixture {
protected:
    ScrubTextTest() {
        scrub.SetProperty<String>("UndoPrefix", "Gain");
        scrub.SetProperty<String>("UndoUnits", " dB");
        scrub.GetUndoSignal().Connect(*canvas,
                                      [this](const String& text) { undo.push_back(text.GetBytes()); });
    }

    Names TakeUndo() { return std::exchange(undo, {}); }

    // Must stay above scrub: members are initialized in order of declaration, and scrub's
    // constructor is given this address.
    Controller::LoggedFloat param{"", 0.f, value_range<float>{-24, 24}};
    ScrubText& scrub = *new ScrubText(frame.get(), nullptr, "Scrub", &param);
    Names undo;
};

TEST_F(ScrubTextTest, ChoosesDecimalsByItsRange) {
    struct {
        value_range<float> range;
        // The span decides: 1 gives two decimals, 48 and 100 give one and 20000 gives none, so
        // that 0.5 is shown as 0.
        const char* text;
    } const cases[] = {{{0, 1}, "0.50"}, {{0, 100}, "0.5"}, {{-24, 24}, "0.5"}, {{0, 20000}, "0"}};

    param.Set(0.5f);
    for (const auto& [range, text] : cases) {
        param.SetRange(range);
        scrub.OnControllerChanged();
        EXPECT_EQ(scrub.GetDisplayText(), text);
    }
    scrub.SetDecimalPrecision(2);
    scrub.SetProperty<bool>("Show Leading Zeros", false);
    EXPECT_EQ(scrub.GetDisplayText(), ".50");
    param.SetRange({-1, 10});
    param.Set(-0.5f);
    EXPECT_EQ(scrub.GetDisplayText(), "-.50");

    scrub.SetDecimalPrecision(0);
    scrub.SetProperty<bool>("Ratio Control", true);
    scrub.SetProperty<String>("Ratio Suffix", ":1");
    // A ratio below one is shown as its reciprocal in parentheses: 1 / 0.5 = 2 gives (2).
    for (const auto& [value, text] : {std::pair(4.f, "4:1"), {0.5f, "(2):1"}}) {
        param.Set(value);
        EXPECT_EQ(scrub.GetDisplayText(), text);
    }
}

TEST_F(ScrubTextTest, DragsInOneGesture) {
    // Moves to the right and upwards both raise the value, here by 2 for ten pixels each. Ten
    // right and ten down cancel out: the gesture is still logged, but there is nothing to undo.
    Drag({{5, 5}, {15, -5}});
    EXPECT_EQ(param.TakeLog(), "[2 ]");
    EXPECT_EQ(TakeUndo(), (Names{"Gain: 2.0 dB"}));
    Drag({{5, 5}, {15, 15}});
    EXPECT_EQ(param.TakeLog(), "[]");
    EXPECT_EQ(TakeUndo(), Names());

    // Another window takes the mouse away.
    Send(MouseMessage::LeftDown, {5, 5}, InputFlag::LeftButton);
    // Losing the capture has to end the gesture, or the parameter would stay grabbed with no
    // button release to come.
    frame->SetCapture(new Window(frame.get(), nullptr, "Thief"));
    EXPECT_FALSE(param.IsGrabbed());
    frame->ReleaseCapture();
    param.TakeLog();

    // A Shift-click swaps the value with the one before.
    param.Set(5);
    Drag({{5, 5}}, InputFlag::Shift);
    EXPECT_EQ(param.GetValue(), 2);
    Drag({{5, 5}}, InputFlag::Shift);
    EXPECT_EQ(param.GetValue(), 5);
    platform.modifiers = InputFlag::Option;
    Drag({{5, 5}});
    EXPECT_EQ(param.GetValue(), 0);
    // The direct call of param.Set(5) left no undo text; only the two Shift-clicks and the
    // Option-click did.
    EXPECT_EQ(TakeUndo(), (Names{"Gain: 2.0 dB", "Gain: 5.0 dB", "Gain: 0.0 dB"}));
}

TEST_F(ScrubTextTest, EndsAKeysGestureWithTheFocus) {
    frame->SetFocus(&scrub);
    PressKey(KeyCode::Up);
    PressKey(KeyCode::PageUp);
    ReleaseKey(KeyCode::PageUp);
    // Up was never released here, yet its gesture is closed before PageUp opens its own. It leaves
    // no undo text, as the list at the end shows.
    EXPECT_EQ(param.TakeLog(), "[1 ][11 ]");
    PressKey(KeyCode::End);
    EXPECT_TRUE(param.IsGrabbed());
    frame->SetFocus(nullptr);
    EXPECT_FALSE(param.IsGrabbed());
    EXPECT_EQ(param.GetValue(), 24);
    EXPECT_EQ(TakeUndo(), (Names{"Gain: 11.0 dB", "Gain: 24.0 dB"}));
    Send(MouseMessage::Wheel, {5, 5}, 0, -240);
    // -240 is two wheel notches of 120, each worth 0.1.
    EXPECT_FLOAT_EQ(param.GetValue(), 23.8f);
}

TEST_F(ScrubTextTest, UnderstandsWhatIsTyped) {
    param.SetRange({0, 20000});
    // The order matters: entries that are refused expect the 1.5 left by "1,5". A unit may follow
    // directly, but not after a space, and 1e9 is clamped to the maximum.
    const std::pair<const char*, float> cases[] = {{"2k", 2000},    {"440Hz", 440}, {"1,5", 1.5f},
                                                   {"90 Hz", 1.5f}, {"nan", 1.5f},  {"x", 1.5f},
                                                   {"3 khz", 1.5f}, {"1e9", 20000}};
    for (const auto& [typed, value] : cases) {
        scrub.ApplyTypedText(typed);
        EXPECT_EQ(param.GetValue(), value) << typed;
    }
    // A field that shows the value rounded doesn't round the value.
    param.Set(1.5f);
    // Accepts the shown text untouched. In this range it has no decimals, so applying it would
    // lose the .5.
    platform.editText = [](String&) { return true; };
    scrub.BeginTextEntry();
    EXPECT_EQ(param.GetValue(), 1.5f);
}

TEST_F(ScrubTextTest, MayBeDeletedByItsSlots) {
    for (const auto signal : {&ScrubText::ValueChangedByUser, &ScrubText::InteractionStarted,
                              &ScrubText::ScrubEnded, &ScrubText::ScrubStarted, &ScrubText::WheelAdjusted,
                              &ScrubText::KeyAdjustEnded, &ScrubText::FocusGained}) {
        auto* other = new ScrubText(frame.get(), nullptr, "Other", &param);
        const WindowReference reference(other);
        (other->*signal).Connect(*canvas, [&reference] { delete reference.Get(); });
        // Drag, wheel and key are tried in turn until one of them emits the signal under test,
        // whose slot deletes the field.
        Drag({{5, 5}, {9, 5}});
        if (reference.Get())
            Send(MouseMessage::Wheel, {5, 5}, 0, 120);
        if (reference.Get()) {
            PressKey(KeyCode::Down);
            ReleaseKey(KeyCode::Down);
        }
        EXPECT_EQ(reference.Get(), nullptr);
        // The parameter outlives the field, so a gesture cut short by the deletion must still
        // release it.
        EXPECT_FALSE(param.IsGrabbed());
    }
}

} // namespace
} // namespace UI
