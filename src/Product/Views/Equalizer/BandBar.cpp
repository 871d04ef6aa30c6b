/*
 * Builds a row of controls for one equaliser band and points it at whichever band is selected.
 * Init makes the widgets and SetController ties them to parameters, so Init has to come first. A
 * change of selection then goes through OnSelectionChanged to BindBand, which swaps the parameters
 * behind the shared readouts, and a change of shape goes to ShowReadouts, which picks the readouts
 * that take up space. The shape buttons work differently: each band has its own set, bound once,
 * and only its visibility changes.
 */
#include "Product/Views/Equalizer/BandBar.h"

#include "Controller/EnumToBool.h"
#include "Controller/Equalizer/QScale.h"
#include "Controller/ReporterFunctions.h"
#include "DSP/Shared/EqualizerIIR/BandShape.h"
#include "Kelvane/Button.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"
#include "Kelvane/ScrubText.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

#include <algorithm>
#include <charconv>

namespace OrvelReverb {

namespace {

using Kelvane::FlexAlignment, Kelvane::JustifyContent;
using Kelvane::FlexEdge, Kelvane::FlexPosition, Kelvane::MakeView, Kelvane::ScrubText, Kelvane::SetProperty;
namespace Readout = Kelvane::ScrubTextProperties;

constexpr float Height = 30, ShapeWidth = 36, ShapeHeight = 20, RowWidth = 275;

std::shared_ptr<ScrubText> MakeReadout(float width, int decimalPlaces) {
    const auto readout = MakeView<ScrubText>();
    readout->GetFlex().SetWidth(width);
    SetProperty<Readout::TextColor>(*readout, UIStyle::Light);
    SetProperty<Readout::Font>(*readout, UIStyle::DefaultFont12);
    SetProperty<Readout::ReadoutDecimalPlaces>(*readout, decimalPlaces);
    return readout;
}

// The stored Q only serves to find an entry in the table of flat slopes, so the text is that
// entry's whole number and not the Q itself.
std::string GetSlopeText(float storedQ) {
    using namespace Controller::Equalizer;
    return std::to_string(flatSlopes[GetFlatSlopeIndex(storedQ)]);
}

std::shared_ptr<ScrubText> MakeSlopeReadout() {
    const auto readout = MakeReadout(80, 0);
    readout->SetReadoutFormatter(
        [](float value, const std::string&, int) { return GetSlopeText(value) + " dB/Octave"; });
    // Captures a plain reference, because a shared pointer inside the readout's own callback would
    // keep the readout alive for good. The parameter is looked up at each call, since BindBand
    // replaces it, and may still be null before the first binding.
    readout->SetInlineEditTextProvider([&view = *readout](int) {
        auto* const param = GetProperty<Readout::Controller>(view);
        return param ? GetSlopeText(param->GetValue()) : std::string();
    });
    readout->SetInlineEditInterpreter(ParseSlope);
    return readout;
}

std::shared_ptr<Kelvane::View> AddLabelled(Kelvane::View& row, const char* text,
                                           const std::shared_ptr<ScrubText>& readout) {
    auto group = MakeView<Kelvane::View>();
    const auto label = UIStyle::MakeLabel(text, UIStyle::Silver);
    label->GetFlex().SetMargin(FlexEdge::Left, 20);
    group->AddChild(label);
    group->AddChild(readout);
    row.AddChild(group);
    return group;
}

std::shared_ptr<Kelvane::Pane> MakeCover(float opacity) {
    auto cover = MakeView<Kelvane::Pane>();
    CoverParent(*cover);
    Kelvane::Color color = UIStyle::NearBlack;
    color.alpha = opacity;
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*cover, color);
    // Stays hidden until SetController knows the selection and the bypass state.
    cover->GetBackingWindow().Hide();
    return cover;
}

} // namespace

std::optional<float> ParseSlope(const std::string& text) {
    const char *begin = text.data(), *const end = begin + text.size();
    // The plus sign is skipped by hand, since from_chars doesn't accept one.
    if (begin != end && *begin == '+')
        ++begin;
    unsigned slope = 0;
    const auto [rest, error] = std::from_chars(begin, end, slope);
    // The whole text has to be a number: "+24" gives 24, while "24 dB" leaves a rest and "", "-6"
    // or a number too large for unsigned gives an error.
    if (error != std::errc() || rest != end)
        return std::nullopt;
    return Controller::Equalizer::GetStoredQOfSlope(slope);
}

BandBar::BandBar(const Kelvane::Rect& viewFrame) : View(viewFrame) {
    GetFlex().SetHeight(Height);
    GetFlex().SetWidthPercent(100);
    GetFlex().SetJustifyContent(JustifyContent::Center);
    GetFlex().SetAlignContent(FlexAlignment::Center);
}

BandBar::~BandBar() = default;

void BandBar::Init() {
    const auto shapes = MakeView<Kelvane::Pane>();
    std::size_t widest = 0;
    for (std::uint32_t band = 0; band < OrvelReverbEqualizer::userBandCount; ++band) {
        const auto& choice = shapeChoices.emplace_back(MakeShapeChoice(band));
        shapes->AddChild(choice.pane);
        widest = std::max(widest, choice.buttons.size());
    }
    // The panes are positioned absolutely and so add nothing to their parent's width, which is set
    // here for the longest row of buttons: four buttons need 4 * 36 = 144.
    shapes->GetFlex().SetWidth(static_cast<float>(widest) * ShapeWidth);
    AddChild(shapes);

    frequency = MakeReadout(56, 0);
    SetProperty<Readout::Scale>(*frequency, Kelvane::FloatScale::EqualOctaveScale());
    gain = MakeReadout(52, 1);
    q = MakeReadout(30, 1);
    slope = MakeSlopeReadout();
    const auto row = MakeView<Kelvane::View>();
    row->GetFlex().SetWidth(RowWidth);
    AddLabelled(*row, "Freq", frequency);
    gainGroup = AddLabelled(*row, "Gain", gain);
    qGroup = AddLabelled(*row, "Q", q);
    slopeGroup = AddLabelled(*row, "Slope", slope);
    AddChild(row);

    bypassCover = MakeCover(0.65f);
    AddChild(bypassCover);
    selectionCover = MakeCover(0.5f);
    AddChild(selectionCover);
}

BandBar::ShapeChoice BandBar::MakeShapeChoice(std::uint32_t band) {
    ShapeChoice choice{.pane = MakeView<Kelvane::Pane>(), .buttons = {}};
    auto& place = choice.pane->GetFlex();
    // The panes of all bands lie in the same place, and BindBand shows at most one of them.
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Top, 5);
    place.SetPosition(FlexEdge::Left, 0);
    place.SetJustifyContent(JustifyContent::Center);
    place.SetAlignItems(FlexAlignment::Center);
    const auto shapes = OrvelReverbEqualizer::GetUserBandShapes(band);
    SetSize(*choice.pane, static_cast<float>(shapes.size()) * ShapeWidth, ShapeHeight);
    // The empty pane is still returned, so that the position in shapeChoices remains the band's
    // number.
    if (shapes.size() == 1)
        return choice;

    std::vector<std::pair<UIStyle::ButtonPointer, std::string>> styled;
    for (const auto& shape : shapes) {
        const String name = String(shape.name).ToLower();
        const auto button = UIStyle::MakeToggleButton("", false, true);
        SetSize(*button, ShapeWidth, ShapeHeight);
        choice.pane->AddChild(button);
        choice.buttons.push_back(button);
        // A name such as "Low Cut" becomes "Low cut" for accessibility, and its picture is
        // low-cut.png.
        button->accessibleName = (String(shape.name).Left(1) + name.Mid(1)).GetBytes();
        styled.emplace_back(button, ("UI/png/eqs/" + name.Replace(' ', '-') + ".png").GetBytes());
    }
    UIStyle::StyleSegmentedButtons(styled);
    return choice;
}

void BandBar::SetController(const std::shared_ptr<EqualizerPanelController>& newController) {
    controller = newController;
    for (std::size_t band = 0; band < shapeChoices.size(); ++band)
        for (unsigned shape = 0; shape < shapeChoices[band].buttons.size(); ++shape)
            SetProperty<Kelvane::ButtonProperties::Interaction>(
                *shapeChoices[band].buttons[shape],
                Kelvane::ButtonInteractions::Radio{
                    std::make_shared<Controller::EnumToBool>(controller->userBandShapeParams[band], shape)});

    // Gives the readouts a parameter and hides the other bands' buttons even if no band, or more
    // than one, is selected at the start. The next call replaces this binding if exactly one is.
    BindBand(0);
    OnSelectionChanged();
    controller->viewController->selectedBandsController->GetSelectionChangedSignal().Connect(
        tracker, [this] { OnSelectionChanged(); });
    Controller::Follow(tracker, controller->bypass, [this](bool isBypassed) {
        bypassCover->GetBackingWindow().SetVisible(isBypassed);
        EnableShapeButtons();
    });
}

// The band that was bound last stays while none or several are selected.
void BandBar::OnSelectionChanged() {
    const auto& bands = controller->viewController->selectedBandsController->GetSelectedBands();
    selectionCover->GetBackingWindow().SetVisible(bands.size() != 1);
    if (bands.size() == 1)
        BindBand(bands.front());
    EnableShapeButtons();
}

// Called when either the selection or the bypass changes. Both are tested each time, so that one
// change can't enable buttons that the other condition still disables.
void BandBar::EnableShapeButtons() {
    const auto& bands = controller->viewController->selectedBandsController->GetSelectedBands();
    for (const auto& choice : shapeChoices)
        for (const auto& button : choice.buttons)
            button->SetEnabled(bands.size() == 1 && !controller->bypass->GetValue());
}

void BandBar::BindBand(int index) {
    // Dropping the old tracker ends the connection to the previous band's shape. Otherwise a
    // change of that shape would rearrange the readouts of the band shown now.
    bandTracker = std::make_unique<Tracker>();
    // An index beyond the user's bands matches no pane, so no shape buttons are shown for it.
    for (std::size_t band = 0; band < shapeChoices.size(); ++band)
        shapeChoices[band].pane->GetBackingWindow().SetVisible(static_cast<int>(band) == index);
    const auto& band = controller->viewController->eqController->GetBand(index).GetOptions();
    const auto bind = [](ScrubText& readout, const Drovel::EQBandControllerOptions::Float& value) {
        SetProperty<Readout::Controller>(readout, value.param);
    };
    bind(*frequency, band.frequency);
    bind(*gain, band.gain);
    bind(*q, band.q);
    // Q and slope are two readings of the same parameter, and ShowReadouts keeps just one of them
    // in the layout.
    bind(*slope, band.q);
    if (auto* const shape = band.shape.param)
        shape->GetValueSignal().Connect(*bandTracker, [this](const unsigned& value) { ShowReadouts(value); });
    // Sets the layout for the shape that the band has now, as the connection above serves later
    // changes. For a band without a shape parameter this is the only update.
    ShowReadouts(band.shape.GetValue());
}

void BandBar::ShowReadouts(unsigned shape) {
    using namespace DSP::Shared::EqualizerIIR;
    const auto& info = GetInfo(ToBandShape(shape));
    SetInLayout(*gainGroup, info.hasGain);
    SetInLayout(*qGroup, !info.HasSlope());
    SetInLayout(*slopeGroup, info.HasSlope());
}

} // namespace OrvelReverb
