/*
 * Joins a drawn slider to a readout and a label that take turns in one place beside it. Property
 * changes are passed on to the drawn slider or lead to a new layout, and Init passes on the first
 * values. The display state decides which text is visible. Changes to the text, its font or its
 * place end in LayOutLabelAndReadout, which measures the readout and derives the label's margin
 * from it.
 */
#include "Product/Views/Slider/OrvelReverbSlider.h"

#include "Canvas/UI/Window.h"

#include <type_traits>

namespace Kelvane {

namespace {

namespace Properties = OrvelReverbSliderProperties;

// One for each value of LabelAndReadoutPosition.
struct Placement {
    FlexDirection direction;
    JustifyContent justification;
    FlexEdge sliderEdge; // towards the text
    FlexEdge labelEdge;  // towards the readout that it covers
};

// Indexed by the property's value. The first two must be the column directions, as
// LayOutLabelAndReadout uses the text's height for them and its width for the others.
constexpr Placement placements[] = {
    {FlexDirection::Column, JustifyContent::Center, FlexEdge::Bottom, FlexEdge::Top},
    {FlexDirection::ColumnReverse, JustifyContent::Center, FlexEdge::Top, FlexEdge::Bottom},
    {FlexDirection::RowReverse, JustifyContent::FlexStart, FlexEdge::Left, FlexEdge::Right},
    {FlexDirection::Row, JustifyContent::FlexStart, FlexEdge::Right, FlexEdge::Left},
};

// The other edges are set to 0 to clear the margin that an earlier position left there.
void SetOnlyMargin(View& view, FlexEdge edge, float points) {
    for (const FlexEdge other : {FlexEdge::Left, FlexEdge::Top, FlexEdge::Right, FlexEdge::Bottom})
        view.GetFlex().SetMargin(other, other == edge ? points : 0);
}

} // namespace

// The base reacts first, so the text is measured after its change. LabelText's base wants the new
// value, those of the precision properties want only the slider, and the spacing matters to the
// layout alone.
template <typename P, typename Base>
void Properties::Moving<P, Base>::Changed(OrvelReverbSlider& slider) {
    if constexpr (std::is_same_v<P, LabelText>)
        Base::Changed(slider, GetProperty<P>(slider));
    else if constexpr (!std::is_same_v<P, TextImageSpacing>)
        Base::Changed(slider);
    slider.LayOutLabelAndReadout();
}

void Properties::Length::Changed(OrvelReverbSlider& slider, float length) {
    slider.GetDrawnSlider().SetLength(length);
    slider.LayOutLabelAndReadout();
}

void Properties::Angle::Changed(OrvelReverbSlider& slider, float angle) {
    slider.GetDrawnSlider().SetAngle(angle);
}

void Properties::Handle::Changed(OrvelReverbSlider& slider, const SliderHandle& handle) {
    slider.GetDrawnSlider().SetHandle(handle);
}

void Properties::Track::Changed(OrvelReverbSlider& slider, const SliderTrack& track) {
    slider.GetDrawnSlider().SetTrack(track);
}

// SetFillDirection only stores the direction, so the redraw is requested here.
void Properties::FillDirection::Changed(OrvelReverbSlider& slider, int direction) {
    if (direction == 0 || direction == 1)
        slider.GetDrawnSlider().SetFillDirection(
            static_cast<Primitive::OrvelReverbSlider::FillDirection>(direction));
    slider.SetNeedsDisplay();
}

void Properties::DisplayLabelAndReadout::Changed(OrvelReverbSlider& slider) {
    const auto position =
        GetProperty<DisplayLabelAndReadout>(slider) ? FlexPosition::Relative : FlexPosition::Absolute;
    slider.readout->GetFlex().SetFlexPosition(position);
    slider.label->GetFlex().SetFlexPosition(position);
    slider.ApplyDisplayState(slider.GetDisplayState());
}

void Properties::LabelAndReadoutPosition::Changed(OrvelReverbSlider& slider) {
    slider.LayOutLabelAndReadout();
    LayoutProperty::Changed(slider);
}

OrvelReverbSlider::OrvelReverbSlider(const Rect& viewFrame)
    : ReadoutControl(viewFrame, MakeView<Primitive::OrvelReverbSlider>(DefaultFrame)),
      HasProperties<OrvelReverbSlider, Properties::All>(*this) {}

// The drawn slider starts without a track or a handle and would draw neither until these values
// reach it. The label is added after the readout because its negative margin pulls it back over
// the view before it.
void OrvelReverbSlider::Init() {
    ReadoutControl::Init();
    auto& slider = GetDrawnSlider();
    slider.SetHandle(GetProperty<Properties::Handle>(*this));
    slider.SetTrack(GetProperty<Properties::Track>(*this));
    slider.SetAngle(GetProperty<Properties::Angle>(*this));
    slider.SetLength(GetProperty<Properties::Length>(*this));
    AddChild(readout);
    AddChild(label);
    ApplyDisplayState(GetDisplayState());
}

void OrvelReverbSlider::ApplyFonts() {
    ReadoutControl::ApplyFonts();
    LayOutLabelAndReadout();
}

void OrvelReverbSlider::ApplyDisplayState(DisplayState state) {
    const bool isDisplayed = GetProperty<Properties::DisplayLabelAndReadout>(*this);
    // With readoutShownWhenIdle off, Normal shows the label and any other state shows the readout.
    const bool isReadoutShown = readoutShownWhenIdle || state != DisplayState::Normal;
    readout->GetBackingWindow().SetVisible(isDisplayed && isReadoutShown);
    label->GetBackingWindow().SetVisible(isDisplayed && !isReadoutShown);
    LayOutLabelAndReadout();
}

// The label lies over the readout; at least one of them is hidden.
void OrvelReverbSlider::LayOutLabelAndReadout() {
    const int position = GetProperty<Properties::LabelAndReadoutPosition>(*this);
    if (position < 0 || position >= static_cast<int>(std::size(placements)))
        return;
    const Placement& placement = placements[position];
    const Size text = readout->MeasureContent();
    GetFlex().SetFlexDirection(placement.direction);
    GetFlex().SetJustifyContent(placement.justification);
    SetOnlyMargin(*drawn, placement.sliderEdge, GetProperty<Properties::TextImageSpacing>(*this));
    // A readout 14 high at position 0 gives the label a top margin of -14, which moves it up onto
    // the readout.
    SetOnlyMargin(*label, placement.labelEdge, position < 2 ? -text.height : -text.width);
}

} // namespace Kelvane
