// What the assistant's body shows: the choices, and the learners at work.
#include "Kelvane/Audio/ScrollGauge.h"
#include "Product/Views/Assistant/ReverbAssistantView.h"
#include "Product/Views/Assistant/ReverbAssistantViewController.h"
#include "Product/Views/GaugeStyle.h"
#include "Product/Views/Placement.h"
#include "Product/Views/Slider/OrvelReverbSlider.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using namespace Kelvane;
using UIStyle::DefaultViewFrame, UIStyle::MakeLabel;

namespace {

std::shared_ptr<Label> MakeTitle(const char* text, const Color& color = UIStyle::Silver) {
    return MakeLabel(text, color, UIStyle::DefaultFont18);
}

std::shared_ptr<View> MakeContainer(FlexDirection direction) {
    auto view = MakeView<View>(DefaultViewFrame);
    view->GetFlex().SetFlexDirection(direction);
    return view;
}

// An image that couldn't be loaded arrives as an empty optional and leaves the view without a
// picture, but still in the layout.
std::shared_ptr<ImageView> MakePicture(const std::optional<Image>& image) {
    auto view = MakeView<ImageView>(DefaultViewFrame);
    SetProperty<ImageViewProperties::Image>(*view, image);
    return view;
}

// A slider that shows no text. Without its pictures it keeps its drawn look.
std::shared_ptr<OrvelReverbSlider> MakeSlider(const std::string& track, const std::string& fill,
                                              const std::string& handle, float length) {
    using namespace OrvelReverbSliderProperties;
    auto slider = std::make_shared<OrvelReverbSlider>(DefaultViewFrame);
    // Set between construction and Init, so that Init already finds the readout switched off for
    // the idle state.
    slider->readoutShownWhenIdle = false;
    slider->Init();
    const auto trackImage = UIStyle::LoadImage(track), fillImage = UIStyle::LoadImage(fill);
    // Track and fill are used together or not at all: if either is missing, the drawn track stays.
    // The handle is decided on its own.
    if (trackImage && fillImage)
        SetProperty<Track>(*slider, ImageTrack{*trackImage, *fillImage});
    if (const auto image = UIStyle::LoadImage(handle))
        SetProperty<Handle>(*slider, ImageHandle{*image, *image});
    SetProperty<Length>(*slider, length);
    SetProperty<ShowUnits>(*slider, false);
    SetProperty<DisplayLabelAndReadout>(*slider, false);
    SetProperty<TextImageSpacing>(*slider, 0);
    return slider;
}

std::shared_ptr<View> makeSizeTickLabel(const char* text) {
    auto wrapper = MakeContainer(FlexDirection::Column);
    wrapper->GetFlex().SetAlignItems(FlexAlignment::Center);
    wrapper->AddChild(MakeLabel(text, UIStyle::Light));
    return wrapper;
}

// Sets only what the tone buttons share; setupToneSection gives each its corners, margin and
// interaction.
void styleToneButton(Button& button, const char* caption) {
    UIStyle::StyleAssistantButton(button);
    SetProperty<ButtonProperties::BorderWidth>(button, 1);
    SetSize(button, 75, 100);
    UIStyle::SetText(button, caption);
    SetProperty<ButtonProperties::TextPosition>(button, ButtonTextPosition::Bottom);
}

} // namespace

// The methods for style, size and tone each append a section to bodyContentContainer, so the order
// in which they're called is the order from top to bottom.
void ReverbAssistantView::setupStyleSection() {
    const auto section = MakeContainer(FlexDirection::Column);
    section->GetFlex().SetHeight(85);
    // Track and fill are the same picture, so the part before the handle looks no different from
    // the part behind it.
    const auto slider = MakeSlider("UI/png/assistant/sliders/style-slider-track.png",
                                   "UI/png/assistant/sliders/style-slider-track.png",
                                   "UI/png/assistant/sliders/style-slider-handle.png", 300);
    // Without a controller the slider is shown all the same, but isn't tied to a parameter here.
    if (controller->space)
        SetProperty<OrvelReverbSliderProperties::Controller>(*slider, controller->space);
    slider->GetFlex().SetMargin(FlexEdge::Top, 11);
    slider->SetToolTip("Sets the style of the reverb from realistic to dramatic.");

    const auto ends = MakeContainer(FlexDirection::Row);
    // This is what drives the two labels to the left and right ends. In a row, the SetAlignSelf
    // calls below act on the vertical axis only.
    ends->GetFlex().SetJustifyContent(JustifyContent::SpaceBetween);
    ends->GetFlex().SetPadding(FlexEdge::Left, 20);
    ends->GetFlex().SetPadding(FlexEdge::Right, 20);
    const auto realistic = MakeLabel("Realistic", UIStyle::Light);
    const auto dramatic = MakeLabel("Dramatic", UIStyle::Light);
    realistic->GetFlex().SetAlignSelf(FlexAlignment::FlexStart);
    dramatic->GetFlex().SetAlignSelf(FlexAlignment::FlexEnd);
    ends->AddChild(realistic);
    ends->AddChild(dramatic);

    section->AddChild(MakeTitle("Style"));
    section->AddChild(slider);
    section->AddChild(ends);
    bodyContentContainer->AddChild(section);
}

// Puts the size slider, a thin vertical line and the dry/wet gauge side by side in one row. The
// gauge's place starts at 233 + 15 + 1 + 8.25 = 257.25 from the left.
void ReverbAssistantView::setupSizeAndDryWetSection() {
    const auto section = MakeContainer(FlexDirection::Column);
    section->GetFlex().SetHeight(85);
    section->GetFlex().SetJustifyContent(JustifyContent::Center);
    section->GetFlex().SetMargin(FlexEdge::Top, 8);

    const auto title = MakeTitle("Size");
    // Out of the flow, the title takes up no width in the row; it stands over the size column,
    // whose top margin of 36 leaves room for it.
    title->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    title->GetFlex().SetPosition(FlexEdge::Top, 0);
    title->GetFlex().SetPosition(FlexEdge::Left, 103);

    const auto separator = MakeView<Pane>(DefaultViewFrame);
    SetSize(*separator, 1, 60);
    SetProperty<PaneProperties::BackgroundColor>(*separator, UIStyle::Slate);
    separator->GetFlex().SetMargin(FlexEdge::Top, 13);
    separator->GetFlex().SetMargin(FlexEdge::Left, 15);
    separator->GetFlex().SetMargin(FlexEdge::Right, 8.25f);

    const auto row = MakeView<View>(DefaultViewFrame);
    row->AddChild(title);
    row->AddChild(MakeSizeColumn());
    row->AddChild(separator);
    // The gauge is a member that has to exist by now; here it's only styled and put in its place.
    StyleDryWetGauge();
    row->AddChild(dryWetGauge);
    section->AddChild(row);
    bodyContentContainer->AddChild(section);
}

// Stacks the slider and its tick labels. Both start from the left with fixed margins and widths, 2
// + 210 and 5 + 225, so the labels fit the slider only as long as these numbers are changed
// together.
std::shared_ptr<View> ReverbAssistantView::MakeSizeColumn() {
    auto column = MakeContainer(FlexDirection::Column);
    column->GetFlex().SetJustifyContent(JustifyContent::Center);
    column->GetFlex().SetAlignItems(FlexAlignment::Center);
    column->GetFlex().SetAlignSelf(FlexAlignment::FlexStart);
    column->GetFlex().SetWidth(233);
    column->GetFlex().SetMargin(FlexEdge::Top, 36);
    column->GetFlex().SetPadding(FlexEdge::Left, 3);

    const auto slider =
        MakeSlider("UI/png/assistant/sliders/size-slider-track.png",
                   "UI/png/assistant/sliders/size-slider-fill.png", "UI/png/common/slider-handle.png", 210);
    if (controller->size)
        SetProperty<OrvelReverbSliderProperties::Controller>(*slider, controller->size);
    slider->GetFlex().SetAlignSelf(FlexAlignment::FlexStart);
    slider->GetFlex().SetMargin(FlexEdge::Left, 2);
    slider->SetToolTip("Selects between different sizes for your reverb.");
    column->AddChild(slider);

    struct Tick {
        const char* text;
        std::optional<FlexEdge> edge; // the one in the middle is centred
        float distance;
    };

    // In the row of 225, XS begins at 2 and S at 56.5, while L ends at 225 - 57.5 = 167.5 and XL
    // at 223. M is centred at 112.5.
    constexpr Tick ticks[] = {{"XS", FlexEdge::Left, 2},
                              {"S", FlexEdge::Left, 56.5f},
                              {"M", {}, 0},
                              {"L", FlexEdge::Right, 57.5f},
                              {"XL", FlexEdge::Right, 2}};
    const auto tickRow = MakeContainer(FlexDirection::Row);
    tickRow->GetFlex().SetWidth(225);
    tickRow->GetFlex().SetJustifyContent(JustifyContent::Center);
    tickRow->GetFlex().SetAlignSelf(FlexAlignment::FlexStart);
    tickRow->GetFlex().SetMargin(FlexEdge::Left, 5);
    for (const auto& [text, edge, distance] : ticks) {
        const auto label = makeSizeTickLabel(text);
        // Labels with an edge leave the flow, so M is the only one that the row still lays out,
        // and the widths of the others can't push it off the centre.
        if (edge) {
            label->GetFlex().SetFlexPosition(FlexPosition::Absolute);
            label->GetFlex().SetPosition(*edge, distance);
        }
        tickRow->AddChild(label);
    }
    column->AddChild(tickRow);
    return column;
}

void ReverbAssistantView::StyleDryWetGauge() {
    using namespace KnobProperties;
    SetGaugePictures(*dryWetGauge, "neutral");
    SetProperty<ScrollGaugeProperties::ReadoutFont>(*dryWetGauge, UIStyle::DefaultFont12);
    SetProperty<LabelText>(*dryWetGauge, " Dry/Wet");
    SetProperty<LabelTextColor>(*dryWetGauge, UIStyle::Silver);
    SetProperty<LabelFont>(*dryWetGauge, UIStyle::DefaultFont12);
    SetProperty<ReadoutPrecision>(*dryWetGauge, 0);
    dryWetGauge->SetToolTip("Controls the mix of wet and dry signals.");
    // As with the sliders, a missing controller leaves the gauge visible but unbound.
    if (controller->dryWet)
        SetProperty<KnobProperties::Controller>(*dryWetGauge, controller->dryWet);
    dryWetGauge->GetFlex().SetMargin(FlexEdge::Top, 8);
    dryWetGauge->GetFlex().SetWidth(49); // whatever its texts need
}

// Builds a row of four buttons of which one can be chosen. The position in choices is also the
// index into the controller's toneChoices, so both have to keep the same order, with an entry for
// each button.
void ReverbAssistantView::setupToneSection() {
    struct Choice {
        const char* caption;
        const char* image;
        // One number for all corners or four separate ones. Only the outer buttons are rounded,
        // and only on their outer side.
        Float4Dim cornerRadius;
        float margin; // lets neighbours' borders overlap
        const char* toolTip;
    };

    const Choice choices[] = {
        {"Clean", "UI/png/assistant/tone/clean.png", std::array{5.f, 0.f, 0.f, 5.f}, 0,
         "Selects a neutral sounding tone."},
        {"Dark", "UI/png/assistant/tone/dark.png", 0.f, -1, "Selects a warmer, darker tone."},
        {"Bright", "UI/png/assistant/tone/bright.png", 0.f, -1, "Selects a more apparent, bright tone."},
        {"Airy", "UI/png/assistant/tone/airy.png", std::array{0.f, 5.f, 5.f, 0.f}, 0,
         "Selects a more airy tone."}};
    const auto section = MakeContainer(FlexDirection::Column);
    section->GetFlex().SetMargin(FlexEdge::Top, 2);
    const auto title = MakeTitle("Tone");
    title->GetFlex().SetMargin(FlexEdge::Bottom, 12);
    title->GetFlex().SetMargin(FlexEdge::Top, 9);

    const auto row = MakeView<View>(DefaultViewFrame);
    // Four buttons of 75 make 300, and the negative margins of the two in the middle take off 4,
    // so 296 of the 301 are used and centred.
    SetSize(*row, 301, 112);
    row->GetFlex().SetJustifyContent(JustifyContent::Center);
    for (std::size_t i = 0; i < std::size(choices); ++i) {
        const Choice& choice = choices[i];
        const auto button = UIStyle::MakeFilledTextButton(choice.image);
        styleToneButton(*button, choice.caption);
        SetProperty<ButtonProperties::CornerRadius>(*button, choice.cornerRadius);
        // Dark and Bright reach 1 beyond each side. That lays their borders over those of Clean
        // and Airy, while between the two it adds up to 2.
        if (choice.margin != 0)
            button->GetFlex().SetMargin(FlexEdge::Horizontal, choice.margin);
        // An entry may be empty; its button is then shown without a radio interaction.
        if (controller->toneChoices[i])
            SetProperty<ButtonProperties::Interaction>(*button,
                                                       ButtonInteractions::Radio{controller->toneChoices[i]});
        button->SetToolTip(choice.toolTip);
        row->AddChild(button);
    }
    section->AddChild(title);
    section->AddChild(row);
    bodyContentContainer->AddChild(section);
}

// Fills learningSection rather than bodyContentContainer: Auto Cut above, Unmask below, and
// between them a line that takes up 35 + 1 + 35 = 71 in height.
void ReverbAssistantView::setupLearningSection() {
    SetUpLearner(autoCut, "Auto Cut", "UI/png/assistant/auto-cut.png", 8,
                 "Cleaning up input signal by creating custom Pre EQ curve");
    const auto divider = MakeView<Pane>(DefaultViewFrame);
    SetSize(*divider, 361, 1);
    divider->GetFlex().SetMargin(FlexEdge::Vertical, 35);
    SetProperty<PaneProperties::BackgroundColor>(*divider, UIStyle::DarkGrey);
    learningSection->AddChild(divider);
    SetUpLearner(unmask, "Unmask", "UI/png/assistant/unmask.png", 5,
                 "Comparing wet and dry signal to create custom Post EQ curve");
}

// Adds a heading and a status line to learningSection, and stores the indicator, check picture and
// description in the learner, so that they can be reached afterwards. A second call for the same
// learner would add two more lines and replace the stored views by the new ones.
void ReverbAssistantView::SetUpLearner(Learner& learner, const char* title, const char* icon,
                                       float iconMargin, const char* description) {
    const auto titleLine = MakeView<View>(DefaultViewFrame);
    titleLine->GetFlex().SetJustifyContent(JustifyContent::Center);
    titleLine->GetFlex().SetMargin(FlexEdge::Bottom, 20);
    const auto picture = MakePicture(UIStyle::LoadImage(icon));
    picture->GetFlex().SetMargin(FlexEdge::Right, iconMargin);
    titleLine->AddChild(picture);
    titleLine->AddChild(MakeTitle(title, UIStyle::Light));
    learningSection->AddChild(titleLine);

    const auto statusLine = MakeView<View>(DefaultViewFrame);
    statusLine->GetFlex().SetJustifyContent(JustifyContent::FlexStart);
    learner.indicator = MakeView<View>(DefaultViewFrame);
    // The box has a fixed size, so the description begins at 5 + 16 + 5 = 26, whatever the state
    // of the picture in it.
    SetSize(*learner.indicator, 16, 16);
    learner.indicator->GetFlex().SetMargin(FlexEdge::Left, 5);
    learner.indicator->GetFlex().SetMargin(FlexEdge::Right, 5);
    learner.checkImage = MakePicture(UIStyle::LoadImage("UI/png/assistant/check.png"));
    learner.indicator->AddChild(learner.checkImage);
    learner.description = MakeLabel(description, UIStyle::Light);
    statusLine->AddChild(learner.indicator);
    statusLine->AddChild(learner.description);
    learningSection->AddChild(statusLine);
}

} // namespace OrvelReverb
