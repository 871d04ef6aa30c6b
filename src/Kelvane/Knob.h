// A rotary control for a parameter.
#pragma once

#include "Kelvane/Primitive/Knob.h"
#include "Kelvane/Property/ImageTypes.h"
#include "Kelvane/ReadoutControl.h"
#include "Kelvane/UIControlProperties.h"

namespace Kelvane {

class Knob;

namespace KnobProperties {

using namespace ReadoutControlProperties;

struct SpriteSheet
    : PropertyDefinition<SpriteSheet, OptionalProperty<SpriteSheetPropertyType>, "Sprite Sheet"> {
    static void Changed(Knob& knob, const std::optional<Kelvane::SpriteSheet>& sheet);
};

using All = PropertyList<TextImageSpacing, Sensitivity, SpriteSheet, LabelText, LabelTextColor, LabelFont,
                         ReadoutPrecision, ReadoutDecimalPlaces, ShowUnits, Controller, DisplayLeadingPlus,
                         Scale, InlineEditDecimalPlaces>;

} // namespace KnobProperties

class Knob : public ReadoutControl,
             public HasProperties<Knob, KnobProperties::All>,
             public HasUIControlProperties<Knob> {
public:
    explicit Knob(const Rect& viewFrame = {});

    void Init() override;

    // The units of the parameter, if it is a number and has any.
    std::optional<std::string> GetUnits() const;

protected:
    // Of label and readout, the one that isn't shown isn't a child.
    void ApplyDisplayState(DisplayState state) override;
    void OnInteractionFinished(const std::string& valueText) override;

    Primitive::Knob& GetDrawnKnob() const { return static_cast<Primitive::Knob&>(*drawn); }

private:
    friend struct KnobProperties::SpriteSheet;
};

} // namespace Kelvane
