/*
 * Checks how a slider group ties a slider, a label, a readout and a menu to one parameter. The
 * tests send mouse and key messages through the frame, then compare the parameter's log, the undo
 * texts and the readout. Reading either log also empties it, so a check sees just what has
 * happened since the one before, and the order of the checks matters. The shared group maps 100
 * positions to values from 0 to 10, so ten positions make one unit.
 */
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Menu/ContextMenu.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/LoggedParam.h"
#include "VyxBase/Util/Clipboard.h"

#include <cmath>

namespace UI {
namespace {

class SliderGroupTest : public WidgetFixture {
protected:
    SliderGroupTest() {
        // The thumb takes 15 pixels of the width, so 115 leaves positions 0 to 100.
        group.SetWindowRect(0, 20, 115, 21); // 100 positions
        group.SetProperty<String>("UndoPrefix", "Size");
        // The blank belongs to the unit: the undo text puts it straight behind the number, as in
        // "Size: 5.0 ms".
        group.SetProperty<String>("UndoUnits", " ms");
        group.GetUndoSignal().Connect(*canvas,
                                      [this](const String& text) { undo.push_back(text.GetBytes()); });
    }

    const String& GetReadout() const { return group.GetSlider()->GetReadout().GetText(); }

    Names TakeUndo() { return std::exchange(undo, {}); }

    Controller::LoggedFloat param{"", 0.f, value_range<float>{0, 10}};
    // Lives on the heap, because one test deletes the group itself. The reference must not be used
    // after that.
    SimpleSliderGroup& group =
        *new SimpleSliderGroup(frame.get(), nullptr, "Group", "Size", Orientation::Horizontal, &param);
    Names undo;
};

TEST_F(SliderGroupTest, EditsInOneGesture) {
    // At position 0 the thumb covers x 0 to 14, so the press at 7 grabs it without moving it and
    // logs no value. Fifty pixels further is position 50, hence 5.
    Drag({{7, 30}, {57, 30}});
    EXPECT_EQ(param.TakeLog(), "[5 ]");
    EXPECT_EQ(TakeUndo(), (Names{"Size: 5.0 ms"}));
    EXPECT_EQ(GetReadout(), "5.0");
    // The value goes to 6 and returns to 5. Both changes are logged, but a gesture that ends where
    // it began leaves no undo text.
    Drag({{57, 30}, {67, 30}, {57, 30}});
    EXPECT_EQ(param.TakeLog(), "[6 5 ]");
    EXPECT_EQ(TakeUndo(), Names());
    // A plain wheel notch adds 1 and a notch with Command takes off 0.1: 5, 6, 5.9. Either notch
    // is an undo step of its own.
    Send(MouseMessage::Wheel, {57, 30}, 0, 120);
    Send(MouseMessage::Wheel, {57, 30}, InputFlag::Command, -120);
    EXPECT_FLOAT_EQ(param.GetValue(), 5.9f);
    EXPECT_EQ(TakeUndo().size(), 2u);
    param.TakeLog();

    // The group passes the focus on to its slider, which is the window that handles the keys.
    frame->SetFocus(&group);
    EXPECT_EQ(frame->GetFocusWindow(), group.GetSlider());
    param.Set(1);
    param.TakeLog();
    PressKey(KeyCode::Up);
    PressKey(KeyCode::Up);
    // The two presses grab the parameter separately, yet give one undo text, "Size: 3.0 ms",
    // because the key was not released between them.
    ReleaseKey(KeyCode::Up);
    EXPECT_EQ(param.TakeLog(), "[2 ][3 ]");
    PressKey(KeyCode::End);
    // End has been pressed but not released. Losing the focus must finish the gesture instead, or
    // the parameter would stay grabbed and the step to 10 would have no undo text.
    frame->SetFocus(nullptr);
    EXPECT_FALSE(param.IsGrabbed());
    EXPECT_EQ(TakeUndo(), (Names{"Size: 3.0 ms", "Size: 10.0 ms"}));

    // With Option held, a press resets the value instead of moving the thumb. The value is 10
    // before, so 0 can't be a leftover.
    platform.modifiers = InputFlag::Option;
    SliderGroup* reset = nullptr;
    group.resetToDefault.Connect(*canvas, [&](SliderGroup* which) { reset = which; });
    Drag({{57, 30}});
    EXPECT_EQ(param.GetValue(), 0);
    EXPECT_EQ(reset, &group);
}

// Runs both directions for one setting at a time: the parameter's value to the shown text, then a
// typed text back to a value. Unreadable input ("x", "nan") leaves the value alone, and 99 is
// limited to the maximum of 50. With four digits in total, 123.456 keeps one decimal. Ratios below
// one appear as their reciprocal in parentheses, so 0.5 is "(2.0)", and both "(4)" and "-4" mean
// 0.25. In a range from -60 to 0 a typed 7 is taken as -7.
TEST_F(SliderGroupTest, ShowsAndReadsItsNumbers) {
    struct Case {
        std::function<void(SimpleSliderGroup&)> setUp;
        value_range<float> range;
        float value;
        const char* text;
        const char* typed;
        // The parameter's value after typing, in its own units: with a readout scale of 100,
        // typing "50" gives 0.5.
        float entered;
    };

    const auto setScale = [](SliderScaleType type) {
        return [type](SimpleSliderGroup& g) { g.SetProperty<SliderScaleType>("Scale Type", type); };
    };
    const Case cases[] = {
        {[](auto&) {}, {-1, 1}, -0.04f, "0.0", "x", -0.04f},
        {[](auto& g) { g.leadingPlus = true; }, {-1, 1}, 0.3f, "+0.3", " 0,5 ", 0.5f},
        {[](auto& g) { g.autoAdjustDecimals = true; }, {0, 50}, 0.5f, "0.50", "nan", 0.5f},
        {[](auto& g) { g.autoAdjustDecimals = true; }, {0, 50}, 20, "20.0", "99", 50},
        {[](auto& g) { g.readoutDecimals = 2, g.maxTotalDigits = 4; }, {0, 20000}, 123.456f, "123.5", "1", 1},
        {[](auto& g) { g.readoutDecimals = 0, g.readoutScale = 100; }, {0, 1}, 0.25f, "25", "50", 0.5f},
        {setScale(SliderScaleType::RatioLog), {0.1f, 10}, 0.5f, "(2.0)", "(4)", 0.25f},
        {setScale(SliderScaleType::RatioLinear), {0.1f, 10}, 4, "4.0", "-4", 0.25f},
        {[](auto&) {}, {-60, 0}, -12, "-12.0", "7", -7},
        {[](auto& g) { g.snapToInteger = g.snapTypedValues = true; }, {0, 10}, 3, "3.0", "4.6", 5},
        {[](auto& g) { g.maxEndValue = 99, g.maxEndText = "Off"; }, {0, 99}, 99, "Off", "3", 3},
        {[](auto& g) { g.maxEndValue = 99, g.maxEndText = "Off"; }, {0, 99}, 3, "3.0", " OFF", 99},
    };
    for (const auto& [setUp, range, value, text, typed, entered] : cases) {
        Controller::LoggedFloat number("", 0.f, range);
        // Declared after its parameter and so destroyed before it; the group holds a pointer to
        // the parameter.
        SimpleSliderGroup other(frame.get(), nullptr, "Other", "", Orientation::Horizontal, &number);
        setUp(other);
        number.Set(value);
        other.UpdateReadout();
        EXPECT_EQ(other.GetSlider()->GetReadout().GetText(), text);
        other.OnReadoutTextEntered(typed);
        EXPECT_FLOAT_EQ(number.GetValue(), entered) << typed;
    }
}

TEST_F(SliderGroupTest, MapsPositionsAsItsOwnerSays) {
    // Inverted, the far end is the minimum: 2.5 lies a quarter of the way from it, at 100 - 25 =
    // 75.
    group.inverted = true;
    EXPECT_EQ(group.PositionToValue(100), 0);
    EXPECT_EQ(group.ValueToPosition(2.5f), 75u);
    group.inverted = false;
    group.valueStep = 0.25;
    // The thumb is not under x 57, so the press brings it to 57 - 14 = 43. At x 60 the mouse
    // stands for position 46 or 4.6, and steps of 0.25 make that 4.5.
    Drag({{57, 30}, {60, 30}}); // 0.3 further
    EXPECT_FLOAT_EQ(param.GetValue(), 4.5f);
    EXPECT_EQ(group.GetSlider()->GetThumbPosition(), 45u);
    group.valueStep.reset();
    // The two curves have to be inverses of each other. Position 50 is the fraction 0.5, squared
    // 0.25, hence 2.5; the root leads back to 50.
    group.positionToValueCurve = [](float fraction) { return fraction * fraction; };
    group.valueToPositionCurve = [](float fraction) { return std::sqrt(fraction); };
    EXPECT_FLOAT_EQ(group.PositionToValue(50), 2.5f);
    EXPECT_EQ(group.ValueToPosition(2.5f), 50u);
}

TEST_F(SliderGroupTest, ShowsNamesInPlaceOfNumbers) {
    struct Modes final : Controller::EnumParamMemory {
        Modes() : EnumParamMemory(0u, value_range<unsigned>{0, 2}) {}

        // Just the value 1 has a name of its own, so typing that name can lead to one value only.
        String GetValueName(unsigned value) const override { return value == 1 ? "Wide" : "Other"; }
    } modes;

    // The property below refers to the object by this name, so the object is registered first.
    canvas->AddKVCObject("modes", Controller::MakeKVCAny(&modes));
    group.SetProperty<String>("Readout Enum Controller", "modes");
    param.Set(1);
    EXPECT_EQ(GetReadout(), "Wide");
    param.Set(0);
    // Names are matched without regard to case or a leading blank.
    group.OnReadoutTextEntered(" wide");
    EXPECT_EQ(param.GetValue(), 1);
    // With named values the parameter takes whole numbers, so 2.2 becomes 2.
    group.SetParamValue(2.2f);
    EXPECT_EQ(param.GetValue(), 2);
}

TEST_F(SliderGroupTest, DimsOnceAndHidesItsLabels) {
    group.SetEnabled(false);
    // The slider is dimmed once. Applying 120 of 255 a second time would leave about 56.
    EXPECT_EQ(group.GetSlider()->GetEffectiveAlpha(), 120);
    EXPECT_EQ(group.GetLabel()->GetEffectiveAlpha(), 90);
    // Stands in for the user's typing: if the readout opened its editor, the value would become 5.
    // A disabled group must not get that far, so it stays 0.
    platform.editText = [](String& text) {
        text = "5";
        return true;
    };
    group.GetSlider()->GetReadout().clicked();
    EXPECT_EQ(param.GetValue(), 0);
    group.SetEnabled(true);
    EXPECT_EQ(group.GetSlider()->GetEffectiveAlpha(), 255);
    group.Hide();
    EXPECT_FALSE(group.GetLabel()->IsVisible() || group.GetSlider()->GetReadout().IsVisible());
    group.Show();
    EXPECT_TRUE(group.GetLabel()->IsVisible() && group.GetSlider()->GetReadout().IsVisible());
    // The reference becomes null when its window is deleted, so the label can be checked without
    // touching freed memory.
    const WindowReference label(group.GetLabel());
    delete &group;
    EXPECT_EQ(label.Get(), nullptr);
}

TEST_F(SliderGroupTest, CopiesAndPastesFromItsMenu) {
    auto* menu = new ContextMenu(frame.get(), nullptr);
    frame->contextMenu = menu;
    // Opens the menu by a right click on the group, clicks the given row and returns how many
    // items the menu had. They are counted before the click, while the menu is still open. The
    // click goes 5 pixels into the row, whose full height includes a margin on both sides.
    const auto choose = [&](int row) {
        EXPECT_TRUE(Send(MouseMessage::RightDown, {20, 30}, InputFlag::RightButton));
        Send(MouseMessage::RightUp, {20, 30});
        EXPECT_TRUE(menu->IsOpen());
        const std::size_t count = menu->GetItemCount();
        const int rowHeight = menu->rowHeight + 2 * menu->rowMargin;
        Drag({menu->GetPosition() + Point{5, row * rowHeight + 5}});
        EXPECT_FALSE(menu->IsOpen());
        EXPECT_EQ(frame->GetCaptureWindow(), nullptr);
        return count;
    };
    // The text form is rounded to "1.23457", but pasting restores the exact float, so the paste
    // can't rest on that text alone.
    param.Set(1.23456789f);
    choose(0);
    EXPECT_EQ(Util::Clipboard::GetString(), "1.23457");
    param.Set(7);
    EXPECT_EQ(choose(1), 3u);
    EXPECT_EQ(param.GetValue(), 1.23456789f);
    // With this text in the clipboard the menu has one item fewer than after a copy.
    Util::Clipboard::Set("2.5x");
    EXPECT_EQ(choose(0), 2u);

    Util::Clipboard::Set({}, {}, "nothing");
    Send(MouseMessage::RightDown, {20, 30}, InputFlag::RightButton);
    Send(MouseMessage::LeftDown, {190, 5}, InputFlag::LeftButton); // beside the menu
    EXPECT_FALSE(menu->IsOpen());
    Send(MouseMessage::RightDown, {20, 30}, InputFlag::RightButton);
    PressKey(KeyCode::Escape);
    EXPECT_FALSE(menu->IsOpen());
    // The test does not reset the frame's pointer to the menu. The next right click has to find no
    // menu, not a deleted one.
    delete menu;
    EXPECT_FALSE(Send(MouseMessage::RightDown, {20, 30}));
}

TEST_F(SliderGroupTest, AChoiceMayClearItsMenu) {
    ContextMenu menu(frame.get(), nullptr);
    // The slot removes the very item whose signal is being sent. The menu must still close and let
    // go of the mouse afterwards.
    menu.AddItem("Clear").Connect(menu, [&] { menu.Clear(); });
    menu.PopUpAt({10, 10});
    Drag({menu.GetPosition() + Point{5, 5}});
    EXPECT_FALSE(menu.IsVisible());
    EXPECT_EQ(frame->GetCaptureWindow(), nullptr);
}

} // namespace
} // namespace UI
