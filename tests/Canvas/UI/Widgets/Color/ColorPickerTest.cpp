/*
 * Checks the colour picker and its conversion between ARGB and HSV. Colours enter through
 * SetColor, the hex fields, the swatch list and drags over the gradient areas, and the tests read
 * back the resulting ARGB value together with the signals it caused. Child controls are found by
 * name, so those names are part of what the tests rely on. Some tests also draw the picker and
 * look at single pixels.
 */
#include "Canvas/UI/Widgets/Color/ColorPicker.h"

#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowReference.h"

#include <cmath>

namespace UI {
namespace {

class ColorPickerTest : public WidgetFixture {
protected:
    ColorPickerTest() {
        frame->SetFrameRectFromHost(Rect::At(0, 0, 400, 340));
        picker = new ColorPicker(frame.get(), nullptr, "picker", {0xFF112233, 0x80FF8000});
        picker->SetWindowRect(0, 0, 400, 340);
        // Connected after construction, so the counter starts with the first change a test makes.
        picker->colorChanged.Connect(tracker, [this](std::uint32_t) { ++changes; });
    }

    // Looks at direct children only. An unknown name throws std::logic_error and a child of
    // another type std::bad_cast, so a renamed or replaced control fails the test by exception.
    template <typename T = Window>
    T& Find(const char* name) const {
        for (Window* child : picker->GetChildren())
            if (child->GetName() == name)
                return dynamic_cast<T&>(*child);
        throw std::logic_error(name);
    }

    // Sets the text and then emits the commit signal by hand, in place of the user's confirmation.
    void Type(const char* edit, const char* text) const {
        auto& field = Find<SimpleEdit>(edit);
        field.SetText(text);
        field.TextCommitted.Emit();
    }

    ColorPicker* picker;
    Tracker tracker;
    int changes = 0;
};

// All components, the hue included, run from 0 to 1. For 0xFF666699 the largest channel is 153 and
// the smallest 102, so the value is 153 / 255 = 0.6, the saturation 51 / 153 = 1/3, and the hue
// that of blue, 2/3. Greys have no hue of their own and get 0.
TEST(HSVColorTest, ConvertsToAndFro) {
    const std::pair<std::uint32_t, HSVColor> cases[] = {
        {0xFF000000, {{0, 0, 0}}},       {0xFFFFFFFF, {{0, 0, 1}}},
        {0xFFFF0000, {{0, 1, 1}}},       {0xFF00FF00, {{1 / 3.0, 1, 1}}},
        {0xFF0000FF, {{2 / 3.0, 1, 1}}}, {0xFFFF00FF, {{5 / 6.0, 1, 1}}},
        {0xFF330000, {{0, 1, 0.2}}},     {0xFF666699, {{2 / 3.0, 1 / 3.0, 0.6}}},
    };
    for (const auto& [argb, hsv] : cases) {
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(HSVColor::FromARGB(argb).components[i], hsv.components[i], 1e-9) << std::hex << argb;
        EXPECT_EQ(hsv.ToOpaqueARGB(), argb);
    }
}

TEST_F(ColorPickerTest, TakesColorsFromEverywhere) {
    EXPECT_EQ(picker->GetColor(), 0xFF000000);
    picker->SetColor(0xFF336699);
    // A single SetColor may emit colorChanged several times, here three, so slots must cope with
    // repeated calls.
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(Find<SimpleEdit>("Color Edit").GetText(), "336699");

    Type("Color Edit", "0a0B0c");
    EXPECT_EQ(picker->GetColor(), 0xFF0A0B0C);
    Type("Alpha Edit", "7f");
    EXPECT_EQ(picker->GetColor(), 0x7F0A0B0C);
    // Digits after the dot are the alpha, so one entry sets all four channels.
    Type("Color Edit", "010203.04");
    EXPECT_EQ(picker->GetColor(), 0x04010203);
    Type("Color Edit", "nonsense");
    EXPECT_EQ(picker->GetColor(), 0x04010203);
    // Text that cannot be read leaves the colour alone, and the field goes back to showing the
    // current one.
    EXPECT_EQ(Find<SimpleEdit>("Color Edit").GetText(), "010203");
    Type("Alpha Edit", "nonsense");
    EXPECT_EQ(picker->GetColor(), 0x04010203);

    auto& list = Find<ComboBox>("Swatches ComboBox");
    list.Select(1);
    EXPECT_EQ(picker->GetColor(), 0x80FF8000);
    EXPECT_EQ(list.GetSelectedIndex(), 1u);
    picker->SetColor(0x80FF8001);
    // One step away from the swatch's colour is enough for the list to drop its selection.
    EXPECT_EQ(list.GetSelectedIndex(), std::nullopt);
}

TEST_F(ColorPickerTest, TakesColorsFromTheMouse) {
    picker->SetColor(0xFFFF0000);
    const Rect field = Find("ColorPicker Gradient 2D").GetRect(),
               strip = Find("ColorPicker Gradient 1D").GetRect();
    // A pixel of the strip need not fall exactly on the hue of blue, so a little red is let
    // through.
    const auto expectBlue = [&] {
        EXPECT_EQ(picker->GetColor() & 0xFF0000FF, 0xFF0000FF);
        EXPECT_LT(picker->GetColor() & 0xFFFFFF, 0x050500 + 0xFF);
    };
    // The hue grows from the bottom to the top, so a third of the way down is 2/3, which is blue.
    Drag({{strip.left, strip.bottom}, {strip.left, strip.top + (strip.GetHeight() - 1) / 3}});
    expectBlue();
    Drag({{field.right, field.bottom}});
    EXPECT_EQ(picker->GetColor(), 0xFF000000);
    // The end point lies outside the picker and counts as the nearest point of the field, its top
    // right corner, with full saturation and value.
    Drag({{field.left, field.bottom}, {500, -100}}); // black and white have kept the hue
    expectBlue();

    // The slot deletes the picker in the middle of its own mouse handling. The pointer is cleared
    // first, so another emission would delete null, which does nothing.
    picker->colorChanged.Connect(tracker, [this](std::uint32_t) { delete std::exchange(picker, nullptr); });
    Drag({{field.left, field.top}});
    EXPECT_EQ(picker, nullptr);
}

TEST_F(ColorPickerTest, ShowsTheColorsThatCanBePicked) {
    const Rect field = Find("ColorPicker Gradient 2D").GetRect(),
               strip = Find("ColorPicker Gradient 1D").GetRect();
    picker->SetColor(0xC03080E0);
    const auto blue = DrawPictures("color-picker", {400, 340}, 0xFF000000);
    // The picture has two pixels to a unit, hence the doubled coordinates.
    EXPECT_EQ(blue->GetRow(2 * field.bottom)[2 * field.right], 0xFF000000);
    EXPECT_EQ(blue->GetRow(2 * strip.bottom)[2 * strip.left + 15], 0xFF7F0000);
    picker->SetColor(0xFF800000);
    // The picked red is dark, but the corner shows the full one: the field shows what can be
    // chosen for the hue.
    EXPECT_EQ(DrawPictures("color-picker-red", {400, 340})->GetRow(2 * field.top)[2 * field.right + 1],
              0xFFFF0000);
    Find<ComboBox>("Control Mode ComboBox").Select(1);
    DrawPictures("color-picker-sliders", {400, 340}, 0xFF000000);
}

TEST_F(ColorPickerTest, TellsOfEachColorItShows) {
    std::vector<std::uint32_t> shown;
    picker->colorUpdated.Connect(tracker, [&](std::uint32_t argb) { shown.push_back(argb); });
    picker->SetColor(0xFF000001);
    // colorUpdated may repeat the same colour, while colorChanged came just once for this call.
    EXPECT_EQ(shown, (std::vector<std::uint32_t>{0xFF000001, 0xFF000001}));
    EXPECT_EQ(changes, 1);
    // From one end of the hues to the other, which is the same red.
    const Rect strip = Find("ColorPicker Gradient 1D").GetRect();
    picker->SetColor(0xFFFF0000);
    changes = 0;
    Drag({{strip.left, strip.top}});
    EXPECT_EQ(changes, 0);
    Find<SimplePushButton>("Reject Button").SimulateClick();
    EXPECT_TRUE(picker->WasCancelled());
}

} // namespace
} // namespace UI
