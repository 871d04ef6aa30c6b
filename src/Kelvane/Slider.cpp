/*
 * Connects the properties of a slider to the primitive that draws it, and decides whether label or
 * readout is seen. Changed functions pass single values on, while Init hands over the looks and
 * the orientation at the start. ApplyDisplayMode sets what a mode fixes for good;
 * ApplyDisplayState switches the texts as the control's state changes, in the dynamic mode only.
 */
#include "Kelvane/Slider.h"

#include "Canvas/UI/Window.h"

namespace Kelvane {

Primitive::Slider& GetDrawnSlider(Slider& slider) { return slider.GetDrawnSlider(); }

void SliderProperties::Orientation::Changed(Slider& slider, Kelvane::Orientation orientation) {
    slider.GetDrawnSlider().SetAngle(orientation == Kelvane::Orientation::horizontal
                                         ? Primitive::Slider::Horizontal
                                         : Primitive::Slider::Vertical);
}

void SliderProperties::DrawnHandleDiameter::Changed(Slider& slider, float diameter) {
    slider.GetDrawnSlider().SetDrawnHandleDiameter(diameter);
}

void SliderProperties::TrackStrokeWidth::Changed(Slider& slider, float width) {
    slider.GetDrawnSlider().SetTrackStrokeWidth(width);
}

void SliderProperties::FillDirection::Changed(Slider& slider, int direction) {
    // Other numbers are ignored and leave the fill mode as it was, since the cast would accept
    // them unchecked.
    if (direction == 0 || direction == 1)
        slider.GetDrawnSlider().SetFillMode(static_cast<Primitive::Slider::FillMode>(direction));
}

void SliderProperties::DisplayMode::Changed(Slider& slider) { slider.ApplyDisplayMode(); }

Slider::Slider(const Rect& viewFrame)
    : ReadoutControl(viewFrame, MakeView<Primitive::Slider>(DefaultFrame)),
      HasProperties<Slider, SliderProperties::All>(*this),
      HasUIControlProperties<Slider>(*this) {}

void Slider::Init() {
    using namespace SliderProperties;
    ReadoutControl::Init();
    auto& slider = GetDrawnSlider();
    slider.SetNormalHandle(GetProperty<NormalHandle>(*this));
    slider.SetActiveHandle(GetProperty<ActiveHandle>(*this));
    slider.SetActiveTrack(GetProperty<ActiveTrack>(*this));
    slider.SetNormalTrack(GetProperty<NormalTrack>(*this));
    PullUpLabel();
    AddChild(readout);
    AddChild(label);
    // Called by hand to give the drawn slider its initial angle.
    SliderProperties::Orientation::Changed(*this, GetProperty<SliderProperties::Orientation>(*this));
    ApplyDisplayMode();
}

bool Slider::GetSpaceBeforeUnits() const { return GetProperty<SliderProperties::SpaceBeforeUnits>(*this); }

// A negative margin as large as the label's height draws it up over the readout added before it. A
// label 15 high gets -15 and so adds no height of its own.
void Slider::PullUpLabel() { label->GetFlex().SetMargin(FlexEdge::Top, -label->MeasureContent().height); }

void Slider::ApplyFonts() {
    ReadoutControl::ApplyFonts();
    // Another font can change the label's height, so the margin must be worked out again.
    PullUpLabel();
}

void Slider::ApplyDisplayMode() {
    const auto mode = GetProperty<SliderProperties::DisplayMode>(*this);
    const bool isHidden = mode == LabelAndReadoutDisplayMode::Hidden;
    for (View* text : {static_cast<View*>(readout.get()), static_cast<View*>(label.get())})
        text->GetFlex().SetFlexPosition(isHidden ? FlexPosition::Absolute : FlexPosition::Relative);
    if (mode != LabelAndReadoutDisplayMode::Dynamic) {
        readout->GetBackingWindow().SetVisible(!isHidden);
        label->GetBackingWindow().SetVisible(false);
    }
    // Returns at once in the fixed modes. In the dynamic mode it replaces the visibility that an
    // earlier mode left behind.
    ApplyDisplayState(GetDisplayState());
}

void Slider::ApplyDisplayState(DisplayState state) {
    if (GetProperty<SliderProperties::DisplayMode>(*this) != LabelAndReadoutDisplayMode::Dynamic)
        return;
    // Exactly one of the two is visible: the label at rest, the readout in any other state.
    readout->GetBackingWindow().SetVisible(state != DisplayState::Normal);
    label->GetBackingWindow().SetVisible(state == DisplayState::Normal);
}

} // namespace Kelvane
