// All widgets in one picture, to look at: WRITE_PICTURES=1.
#include "Kelvane/Button.h"
#include "Kelvane/Grid.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Knob.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"
#include "Kelvane/ScrollView.h"
#include "Kelvane/ScrubText.h"
#include "Kelvane/SelectionOverlay.h"
#include "Kelvane/Slider.h"
#include "Kelvane/ViewPicture.h"

#include <cairo.h>
#include <gtest/gtest.h>

#include <vector>

namespace Kelvane {

namespace {

// The row sets no background, so that places where a widget paints nothing keep the colour of the
// root. IsDrawn relies on that.
std::shared_ptr<Pane> MakeRow() {
    auto row = MakeView<Pane>();
    row->GetFlex().SetAlignItems(FlexAlignment::Center);
    row->GetFlex().SetJustifyContent(JustifyContent::SpaceAround);
    row->GetFlex().SetMargin(FlexEdge::All, 4);
    row->GetFlex().SetFlexGrow(1);
    SetProperty<PaneProperties::BorderColor>(*row, Color::FromRGB(0x566068));
    return row;
}

// Gives the view a fixed size through its flex settings, since the row's layout decides the frame.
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
        // The first letter picks the state. A pressed button must be entered first, as with a real
        // mouse, and it stays pressed because no release follows.
        if (*text == 'H' || *text == 'P')
            drawn.MouseEntered(MouseInput({}, {}));
        if (*text == 'P')
            drawn.MouseDown(MouseInput({}, {}));
        // The second letter tells "Active" from the long text, which also begins with an A.
        drawn.SetActive(*text == 'A' && text[1] == 'c');
    }
    const auto bordered = Add<Button>(row, 60, 34);
    bordered->SetBorderColor(Color::FromRGB(0x1BAED8), Button::Mode::Normal, Button::State::Inactive);
    SetProperty<ButtonProperties::BorderWidth>(*bordered, 3);
    // Half the height of 34, which makes the ends round.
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
    // The content is narrower than the 120 of this view but three times its height, so it
    // overflows only downwards.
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
        // The upright slider needs height where the other one needs width.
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

// Frames with a border and a hand that turns.
Image MakeImage(int frames) {
    // Frames stand side by side, so five of them make an image of 160 by 32.
    constexpr int size = 32;
    static std::vector<std::vector<std::uint8_t>> files; // stay, as resources do
    // When the outer vector grows, the inner ones are moved and keep their buffers, so the bytes
    // of earlier images stay where they are.
    auto& bytes = files.emplace_back();
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size * frames, size);
    cairo_t* context = cairo_create(surface);
    for (int frame = 0; frame < frames; ++frame) {
        // Over five frames the hand makes half a turn: it points left at frame 0, up at frame 2
        // and right at frame 4.
        const double left = size * frame, angle = 3.14 * frame / 4;
        cairo_set_source_rgb(context, 0.9, 0.9, 0.9);
        cairo_set_line_width(context, 4);
        // The line is 4 wide and centred on its path, so an inset of 2 lets it reach the edge of
        // the frame without running into the next one.
        cairo_rectangle(context, left + 2, 2, size - 4, size - 4);
        cairo_move_to(context, left + 16, 16);
        cairo_line_to(context, left + 16 - 12 * std::cos(angle), 16 - 12 * std::sin(angle));
        cairo_stroke(context);
    }
    cairo_surface_write_to_png_stream(
        surface,
        [](void* target, const unsigned char* data, unsigned length) {
            // Cairo delivers the file in pieces, so each one is appended. The function can't
            // capture anything, as Cairo takes a plain function pointer; the vector comes in
            // through the closure argument.
            auto& file = *static_cast<std::vector<std::uint8_t>*>(target);
            file.insert(file.end(), data, data + length);
            return CAIRO_STATUS_SUCCESS;
        },
        &bytes);
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    // The frame count keeps the names of the two images apart.
    const auto name = "picture" + std::to_string(frames) + ".png";
    return Image::Load(name, ImageLoadMode::Immediate,
                       [&](const std::string& path) {
                           // The loader may be asked for other paths too; an empty span says that
                           // there is nothing under them.
                           return path == name ? std::span<const std::uint8_t>(bytes)
                                               : std::span<const std::uint8_t>();
                       })
        .GetValue();
}

void AddPictures(View& row) {
    const Image image = MakeImage(1);
    // The picture is shown once as it is and once tinted and stretched. Insets of 6 keep the
    // border, which is 4 wide, out of the part that is stretched.
    for (const bool isStretched : {false, true}) {
        Image shown = image;
        shown.SetTint(isStretched ? std::optional(Color::FromRGB(0xF0A030)) : std::nullopt);
        if (isStretched)
            shown.SetStretchInsets(Image::Insets{6, 6, 6, 6});
        SetProperty<ImageViewProperties::Image>(*Add<ImageView>(row, 70, 44), shown);
    }
    const auto button = Add<Button>(row, 90, 44);
    button->SetImage(image, Button::Mode::Normal, Button::State::Inactive);
    SetProperty<ButtonProperties::Text>(*button, "Left");
    SetProperty<ButtonProperties::TextPosition>(*button, ButtonTextPosition::Left);
    const auto knob = Add<Knob>(row, 50, 60);
    // Count and size must match what MakeImage draws: five frames of 32 by 32.
    SetProperty<KnobProperties::SpriteSheet>(*knob, SpriteSheet{5, 32, 32, MakeImage(5)});
    SetTypedValue(knob->GetController(), 75.f);
    const auto grid = Add<Grid>(row, 120, 60);
    // On a scale of equal octaves, 50 to 100 takes as much room as 5000 to 10000.
    SetProperty<GridProperties::XAxisScale>(*grid, FloatScale::EqualOctaveScale());
    SetProperty<GridProperties::XAxisScaleRange>(*grid,
                                                 {DirectionalFloatInterval::Direction::Ascending, 20, 20000});
    SetProperty<GridProperties::XAxisValues>(*grid, {50, 100, 200, 500, 1000, 2000, 5000, 10000});
    SetProperty<GridProperties::YAxisValues>(*grid, {250, 500, 750});
    const auto selection = MakeView<SelectionOverlay>(Rect{0, 0, 120, 60});
    // The negative size stands for a drag up and to the left; the area runs from 40 to 100 and
    // from 15 to 45.
    selection->SetSelection(Rect{100, 45, -60, -30});
    grid->AddChild(selection);
    selection->GetFlex().SetFlexGrow(1);
}

// Both the colour of the root and the value that IsDrawn takes for empty. A widget painted wholly
// in this colour would count as not drawn.
constexpr std::uint32_t background = 0x14181C;

// One differing pixel is enough. The origin in the window is also the place in the picture,
// because the picture starts at the root's own corner. At applies the scale, so the loops count in
// view units.
bool IsDrawn(const View& view, const ViewPicture& picture) {
    const Point origin = view.GetOriginInWindow();
    const Rect& bounds = view.GetBounds();
    for (int y = 0; y < int(bounds.height); ++y)
        for (int x = 0; x < int(bounds.width); ++x)
            if (picture.At(int(origin.x) + x, int(origin.y) + y) != background)
                return true;
    return false;
}

// Stacks the four rows in a column and paints the same tree at both scales. The test finds widgets
// that paint nothing; whether they look right is left to the written pictures.
TEST(WidgetPictureTest, DrawsEveryWidget) {
    const auto root = MakeView<Pane>(Rect{0, 0, 620, 380});
    SetProperty<PaneProperties::BackgroundColor>(*root, Color::FromRGB(background));
    root->GetFlex().SetFlexDirection(FlexDirection::Column);
    for (const auto fill : {AddButtons, AddTexts, AddSliders, AddPictures}) {
        const auto row = MakeRow();
        fill(*row);
        root->AddChild(row);
    }
    for (const int scale : {1, 2}) {
        const ViewPicture picture(*root, scale);
        picture.Write("widgets-" + std::to_string(scale));
        // The rows have a margin of 4, so this point shows the bare root.
        EXPECT_EQ(picture.At(2, 2), background);
        for (const auto& row : root->GetChildren())
            for (const auto& widget : row->GetChildren()) {
                const Point origin = widget->GetOriginInWindow();
                // The widgets have no identifiers, so the message gives the place to look at.
                EXPECT_TRUE(IsDrawn(*widget, picture)) << "the widget at " << origin.x << ", " << origin.y;
            }
    }
}

} // namespace

} // namespace Kelvane
