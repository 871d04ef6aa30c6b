// A straight control for a parameter, horizontal or vertical.
#pragma once

#include "Kelvane/ImageOrColor.h"
#include "Kelvane/Primitive/Slider.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/ReadoutControl.h"
#include "Kelvane/UIControlProperties.h"

namespace Kelvane {

// Declares a control made of a drawn slider, a label and a readout, with the properties that
// configure it. The properties stand before the class, so their Changed functions are defined
// elsewhere or, in Look, reach the drawn slider through a free function. The class adds the choice
// between label and readout to what ReadoutControl does.
class Slider;

// Look calls this from the header, where Slider is still incomplete and its member of the same
// name can't be used.
Primitive::Slider& GetDrawnSlider(Slider& slider);

namespace SliderProperties {

using namespace ReadoutControlProperties;
using Kelvane::LabelAndReadoutDisplayMode;

// Hides the enum of the same name within this namespace, which is why the enum is written with
// Kelvane:: in front.
struct Orientation : PropertyDefinition<Orientation, EnumPropertyType<Kelvane::Orientation>, "Orientation"> {
    static Parsed<Kelvane::Orientation> Default() { return {Kelvane::Orientation::horizontal, {}}; }

    static void Changed(Slider& slider, Kelvane::Orientation orientation);
};

// Base for the four properties that hold an optional image or colour. Each names itself as P and
// gives the primitive's setter, which Changed calls with the new look.
template <typename P, PropertyText name, auto setter>
struct Look : PropertyDefinition<P, OptionalProperty<ImageOrColorPropertyType>, name> {
    static void Changed(Slider& slider, const std::optional<ImageOrColor>& look) {
        (GetDrawnSlider(slider).*setter)(look);
    }
};

struct NormalHandle : Look<NormalHandle, "Handle (Normal)", &Primitive::Slider::SetNormalHandle> {
    static Parsed<std::optional<ImageOrColor>> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }
};

// Has no default of its own, unlike the normal handle; the two tracks below have none either.
struct ActiveHandle : Look<ActiveHandle, "Handle (Active)", &Primitive::Slider::SetActiveHandle> {};

struct NormalTrack : Look<NormalTrack, "Track (Normal)", &Primitive::Slider::SetNormalTrack> {};

struct ActiveTrack : Look<ActiveTrack, "Track (Active)", &Primitive::Slider::SetActiveTrack> {};

struct DrawnHandleDiameter
    : PropertyDefinition<DrawnHandleDiameter, FloatPropertyType, "Drawn Handle Diameter"> {
    static Parsed<float> Default() { return {16, {}}; }

    static void Changed(Slider& slider, float diameter);
};

struct TrackStrokeWidth : PropertyDefinition<TrackStrokeWidth, FloatPropertyType, "Track Stroke Width"> {
    static Parsed<float> Default() { return {8, {}}; }

    static void Changed(Slider& slider, float width);
};

// 0: from the start of the track, 1: from its middle.
struct FillDirection : PropertyDefinition<FillDirection, IntPropertyType, "Fill Direction"> {
    // Passes on 0 and 1 only; any other number changes nothing.
    static void Changed(Slider& slider, int direction);
};

struct DisplayMode : PropertyDefinition<DisplayMode, EnumPropertyType<LabelAndReadoutDisplayMode>,
                                        "Label and readout display mode"> {
    static Parsed<LabelAndReadoutDisplayMode> Default() { return {LabelAndReadoutDisplayMode::Dynamic, {}}; }

    // Applies the whole mode anew, since a change can affect the flex position as well as the
    // visibility of both texts.
    static void Changed(Slider& slider);
};

// Has no Changed: the marker refreshes the readout, and the value is read through
// GetSpaceBeforeUnits.
struct SpaceBeforeUnits : PropertyDefinition<SpaceBeforeUnits, BoolPropertyType, "Space Before Units">,
                          UpdatesReadout {
    static Parsed<bool> Default() { return {true, {}}; }
};

using All =
    PropertyList<TextImageSpacing, Sensitivity, Orientation, NormalHandle, ActiveHandle, DrawnHandleDiameter,
                 NormalTrack, ActiveTrack, TrackStrokeWidth, LabelText, LabelTextColor, LabelFont,
                 ReadoutPrecision, ReadoutDecimalPlaces, ShowUnits, Controller, DisplayLeadingPlus, Scale,
                 InlineEditDecimalPlaces, FillDirection, DisplayMode, SpaceBeforeUnits>;

} // namespace SliderProperties

class Slider : public ReadoutControl,
               public HasProperties<Slider, SliderProperties::All>,
               public HasUIControlProperties<Slider> {
public:
    explicit Slider(const Rect& viewFrame = {});

    void Init() override;

    // The cast holds because the constructor gives ReadoutControl a Primitive::Slider to draw.
    // Another kind of view there would make it undefined.
    Primitive::Slider& GetDrawnSlider() const { return static_cast<Primitive::Slider&>(*drawn); }

protected:
    // Label and readout share one place, where only one of them is visible.
    void ApplyDisplayState(DisplayState state) override;
    // Besides the base's work, this moves the label again to fit its new height.
    void ApplyFonts() override;
    bool GetSpaceBeforeUnits() const override;

private:
    friend struct SliderProperties::DisplayMode;

    void ApplyDisplayMode();
    // Must run again whenever the label's font changes, as the margin comes from its measured
    // height.
    void PullUpLabel();
};

} // namespace Kelvane
