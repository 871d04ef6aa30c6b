// A text with an optional background and border, as a part of a layout.
#pragma once

#include "Kelvane/FlexItemProperties.h"
#include "Kelvane/Primitive/Label.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"

#include <string>

namespace Kelvane {

class Label;

namespace LabelProperties {

struct LabelText : PropertyDefinition<LabelText, StringPropertyType, "Label Text"> {
    static void Changed(Label& label, const std::string& text);
};

struct TextColor : PropertyDefinition<TextColor, ColorPropertyType, "Label Text Color"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(Label& label, const Color& color);
};

struct Font : PropertyDefinition<Font, FontPropertyType, "Label Font"> {
    static void Changed(Label& label, const Typeface& font);
};

struct BorderColor : PropertyDefinition<BorderColor, OptionalProperty<ColorPropertyType>, "Border Color">,
                     DisplayProperty {};

struct BackgroundColor
    : PropertyDefinition<BackgroundColor, OptionalProperty<ColorPropertyType>, "Background Color">,
      DisplayProperty {};

using All = PropertyList<LabelText, TextColor, Font, BorderColor, BackgroundColor>;

} // namespace LabelProperties

class Label : public Primitive::Label,
              public HasPropertiesBase,
              public HasProperties<Label, LabelProperties::All>,
              public HasFlexItemProperties<Label> {
public:
    // Without a parent it takes the size of its text, here and with each new font; the frame only places it.
    explicit Label(const Rect& viewFrame = {});

    void Draw(DrawContext& context, const Rect& viewBounds) override;
};

} // namespace Kelvane
