// The product's slider for a parameter, with a label and a value that share one place beside it.
#pragma once

#include "Kelvane/ReadoutControl.h"
#include "Product/Views/Palette.h"
#include "Product/Views/Slider/Primitive/OrvelReverbSlider.h"
#include "Product/Views/Slider/SliderLook.h"

namespace Kelvane {

class OrvelReverbSlider;

namespace OrvelReverbSliderProperties {

using ReadoutControlProperties::Controller;
using ReadoutControlProperties::DisplayLeadingPlus;
using ReadoutControlProperties::InlineEditDecimalPlaces;
using ReadoutControlProperties::LabelFont;
using ReadoutControlProperties::LabelTextColor;
using ReadoutControlProperties::Scale;
using ReadoutControlProperties::Sensitivity;
using ReadoutControlProperties::ShowUnits;

// A property whose change also moves the text.
template <typename P, typename Base>
struct Moving : Base {
    // Defined in the source file, because the body calls members of the slider, whose class isn't
    // complete here.
    static void Changed(OrvelReverbSlider& slider);
};

struct TextImageSpacing
    : Moving<TextImageSpacing,
             PropertyDefinition<TextImageSpacing, FloatPropertyType, "Text Image Spacing">> {
    // The gap between the track and the text. It becomes the margin on the edge of the drawn
    // slider that faces the text.
    static Parsed<float> Default() { return {5, {}}; }
};

struct LabelText : Moving<LabelText, ReadoutControlProperties::LabelText> {};

// More or fewer digits change the width of the readout, and at the left and right positions the
// label's margin is that width.
struct ReadoutPrecision : Moving<ReadoutPrecision, ReadoutControlProperties::ReadoutPrecision> {};

struct ReadoutDecimalPlaces : Moving<ReadoutDecimalPlaces, ReadoutControlProperties::ReadoutDecimalPlaces> {};

struct Length : PropertyDefinition<Length, FloatPropertyType, "Length"> {
    static Parsed<float> Default() { return {100, {}}; }

    static void Changed(OrvelReverbSlider& slider, float length);
};

// Radians, counter-clockwise.
struct Angle : PropertyDefinition<Angle, FloatPropertyType, "Angle"> {
    // The drawn slider clamps values outside 0 to two pi.
    static void Changed(OrvelReverbSlider& slider, float angle);
};

struct Handle : PropertyDefinition<Handle, HandlePropertyType, "Handle"> {
    // Without a pressed colour the handle keeps its colour while it is held. The diameter of 16
    // gives the geometry a radius of 8.
    static Parsed<SliderHandle> Default() { return {DrawnHandle{OrvelReverb::UIStyle::Light, {}, 16}, {}}; }

    static void Changed(OrvelReverbSlider& slider, const SliderHandle& handle);
};

struct Track : PropertyDefinition<Track, TrackPropertyType, "Track"> {
    static Parsed<SliderTrack> Default() {
        return {DrawnTrack{OrvelReverb::UIStyle::Slate, OrvelReverb::UIStyle::SliderFill, 7}, {}};
    }

    static void Changed(OrvelReverbSlider& slider, const SliderTrack& track);
};

// 0: from the start of the track, 1: from its middle.
struct FillDirection : PropertyDefinition<FillDirection, IntPropertyType, "Fill Direction"> {
    static void Changed(OrvelReverbSlider& slider, int direction);
};

// When off, both texts are hidden and taken out of the flow, so they use no room beside the track.
struct DisplayLabelAndReadout
    : PropertyDefinition<DisplayLabelAndReadout, BoolPropertyType, "Display Label And Readout"> {
    static Parsed<bool> Default() { return {true, {}}; }

    static void Changed(OrvelReverbSlider& slider);
};

// Below the track, above it, left of it or right of it.
struct LabelAndReadoutPosition
    : PropertyDefinition<LabelAndReadoutPosition, IntPropertyType, "Label And Readout Position"> {
    // The value indexes a table of four placements; one outside 0 to 3 leaves the layout as it
    // was.
    static void Changed(OrvelReverbSlider& slider);
};

using All = PropertyList<TextImageSpacing, Sensitivity, Length, Angle, Handle, Track, LabelText,
                         LabelTextColor, LabelFont, ReadoutPrecision, ReadoutDecimalPlaces, ShowUnits,
                         Controller, DisplayLeadingPlus, Scale, InlineEditDecimalPlaces, FillDirection,
                         DisplayLabelAndReadout, LabelAndReadoutPosition>;

} // namespace OrvelReverbSliderProperties

// Wraps the primitive slider of the same name, which draws and holds the geometry, while this
// class holds the properties and arranges the texts. The properties reach the private members
// through the friend declarations below.
class OrvelReverbSlider : public ReadoutControl,
                          public HasProperties<OrvelReverbSlider, OrvelReverbSliderProperties::All> {
public:
    explicit OrvelReverbSlider(const Rect& viewFrame = {});

    void Init() override;

    // If off, the label is shown until the mouse comes. Set it before Init.
    bool readoutShownWhenIdle = true;

protected:
    void ApplyDisplayState(DisplayState state) override;
    // A new font changes the measured size of the text, so the layout is done again.
    void ApplyFonts() override;

private:
    template <typename P, typename Base>
    friend struct OrvelReverbSliderProperties::Moving;
    friend struct OrvelReverbSliderProperties::Length;
    friend struct OrvelReverbSliderProperties::Angle;
    friend struct OrvelReverbSliderProperties::Handle;
    friend struct OrvelReverbSliderProperties::Track;
    friend struct OrvelReverbSliderProperties::FillDirection;
    friend struct OrvelReverbSliderProperties::DisplayLabelAndReadout;
    friend struct OrvelReverbSliderProperties::LabelAndReadoutPosition;

    // The cast holds because the constructor creates drawn as this type. With another kind of view
    // there, it would be undefined behaviour.
    Primitive::OrvelReverbSlider& GetDrawnSlider() const {
        return static_cast<Primitive::OrvelReverbSlider&>(*drawn);
    }

    // Works everything out anew from the properties and the readout's size, so it can be repeated
    // at will.
    void LayOutLabelAndReadout();
};

} // namespace Kelvane
