// All widgets in one picture, to look at: WRITE_PICTURES=1.
#include "Kelvane/Button.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Knob.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"
#include "Kelvane/ScrollView.h"
#include "Kelvane/ScrubText.h"
#include "Kelvane/Slider.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

std::shared_ptr<Pane> MakeRow() {
    auto row = MakeView<Pane>();
    row->GetFlex().SetAlignItems(FlexAlignment::Center);
    row->GetFlex().SetJustifyContent(JustifyContent::SpaceAround);
    row->GetFlex().SetMargin(FlexEdge::All, 4);
    row->GetFlex().SetFlexGrow(1);
    SetProperty<PaneProperties::BorderColor>(*row, Color::FromRGB(0x566068));
    return row;
}

template <typename T>
std::shared_ptr<T> Add(View& parent, float width, float height) {
    auto view = MakeView<T>();
    view->GetFlex().SetWidth(width);
    view->GetFlex().SetHeight(height);
    parent.AddChild(view);
    return view;
}

void AddButtons(View& row) {
    for (const char* const text : {"Idle", "Hovered", "Pressed", "Active", "A text that is too long"}) {
        const auto button = Add<Button>(row, 90, 34);
        SetProperty<ButtonProperties::Text>(*button, text);
        SetProperty<ButtonProperties::TextTruncation>(*button, TextTruncationMode::EllipsizeEnd);
        auto& drawn = button->GetDrawnButton();
        if (*text == 'H' || *text == 'P')
            drawn.MouseEntered(MouseInput({}, {}));
        if (*text == 'P')
            drawn.MouseDown(MouseInput({}, {}));
        drawn.SetActive(*text == 'A' && text[1] == 'c');
    }
    const auto bordered = Add<Button>(row, 60, 34);
    bordered->SetBorderColor(Color::FromRGB(0x1BAED8), Button::Mode::Normal, Button::State::Inactive);
    SetProperty<ButtonProperties::BorderWidth>(*bordered, 3);
    SetProperty<ButtonProperties::CornerRadius>(*bordered, 17.f);
}

void AddTexts(View& row) {
    const auto label = MakeView<Label>();
    SetProperty<LabelProperties::LabelText>(*label, "Room Size");
    SetProperty<LabelProperties::BackgroundColor>(*label, Color::FromRGB(0x2A3238));
    SetProperty<LabelProperties::BorderColor>(*label, Color::FromRGB(0xF0A030));
    row.AddChild(label);
    const auto scrub = MakeView<ScrubText>();
    SetProperty<ScrubTextProperties::TextColor>(*scrub, Color::FromRGB(0xEBEBEB));
    SetProperty<ScrubTextProperties::BorderColor>(*scrub, Color::FromRGB(0x1BAED8));
    row.AddChild(scrub);
    const auto scroll = Add<ScrollView>(row, 120, 60);
    const auto content = MakeView<Pane>();
    SetProperty<PaneProperties::BackgroundColor>(*content, Color::FromRGB(0x3A6048));
    content->GetFlex().SetWidth(110);
    content->GetFlex().SetHeight(180);
    scroll->SetContentView(content);
}

void AddSliders(View& row) {
    for (const auto orientation : {Orientation::horizontal, Orientation::vertical}) {
        const bool isUpright = orientation == Orientation::vertical;
        const auto slider = isUpright ? Add<Slider>(row, 80, 110) : Add<Slider>(row, 200, 60);
        SetProperty<SliderProperties::Orientation>(*slider, orientation);
        SetProperty<SliderProperties::NormalTrack>(*slider, ImageOrColor(Color::FromRGB(0x2A3238)));
        SetProperty<SliderProperties::ActiveTrack>(*slider, ImageOrColor(Color::FromRGB(0x1BAED8)));
        SetProperty<SliderProperties::LabelText>(*slider, "Dry/Wet");
        SetProperty<SliderProperties::LabelTextColor>(*slider, Color::FromRGB(0xEBEBEB));
        SetProperty<SliderProperties::FillDirection>(*slider, isUpright);
        SetTypedValue(slider->GetController(), 70.f);
    }
}

TEST(WidgetPictureTest, DrawsEveryWidget) {
    const auto root = MakeView<Pane>(Rect{0, 0, 620, 300});
    SetProperty<PaneProperties::BackgroundColor>(*root, Color::FromRGB(0x14181C));
    root->GetFlex().SetFlexDirection(FlexDirection::Column);
    for (const auto fill : {AddButtons, AddTexts, AddSliders}) {
        const auto row = MakeRow();
        fill(*row);
        root->AddChild(row);
    }
    for (const int scale : {1, 2}) {
        const ViewPicture picture(*root, scale);
        picture.Write("widgets-" + std::to_string(scale));
        EXPECT_EQ(picture.At(2, 2), 0x14181Cu);
    }
}

} // namespace

} // namespace Kelvane
