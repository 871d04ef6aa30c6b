// The named properties of a button.
#pragma once

#include "Kelvane/ButtonInteraction.h"
#include "Kelvane/Primitive/Button.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/FlexTypes.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/ImageTypes.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"

#include <string>

namespace Kelvane {

class Button;

Primitive::Button& GetDrawnButton(Button& button);

// Changes are passed on to the drawn button. Of the defaults only justification and padding are. In all else
// the button keeps a look of its own until a property changes it.
namespace ButtonProperties {

struct CornerRadius : PropertyDefinition<CornerRadius, Float4DimPropertyType, "Corner Radius"> {
    static Parsed<Float4Dim> Default() { return {5.f, {}}; }

    static void Changed(Button& button, const Float4Dim& radius);
};

struct BorderWidth : PropertyDefinition<BorderWidth, FloatPropertyType, "Border Width"> {
    static void Changed(Button& button, float width);
};

struct TextImageSpacing : PropertyDefinition<TextImageSpacing, FloatPropertyType, "Text Image Spacing"> {
    static Parsed<float> Default() { return {5, {}}; }

    static void Changed(Button& button, float spacing);
};

struct TextPosition
    : PropertyDefinition<TextPosition, EnumPropertyType<ButtonTextPosition>, "Text Position"> {
    static Parsed<ButtonTextPosition> Default() { return {ButtonTextPosition::Bottom, {}}; }

    static void Changed(Button& button, ButtonTextPosition position);
};

struct Text : PropertyDefinition<Text, OptionalProperty<StringPropertyType>, "Text"> {
    static void Changed(Button& button, const std::optional<std::string>& text);
};

struct TextTruncation
    : PropertyDefinition<TextTruncation, OptionalProperty<EnumPropertyType<TextTruncationMode>>,
                         "TextTruncation"> {
    static void Changed(Button& button, const std::optional<TextTruncationMode>& mode);
};

struct Font : PropertyDefinition<Font, FontPropertyType, "Font"> {
    static void Changed(Button& button, const Typeface& font);
};

struct Interaction
    : PropertyDefinition<Interaction, OptionalProperty<ButtonInteractionPropertyType>, "Interaction"> {
    static void Changed(Button& button);
};

struct InteractionTime
    : PropertyDefinition<InteractionTime, EnumPropertyType<ButtonInteractionTime>, "Interaction Time"> {
    static Parsed<ButtonInteractionTime> Default() { return {ButtonInteractionTime::MouseUp, {}}; }

    static void Changed(Button& button);
};

struct Justification : PropertyDefinition<Justification, EnumPropertyType<JustifyContent>, "Justify"> {
    static Parsed<JustifyContent> Default() { return {JustifyContent::Center, {}}; }

    static void Changed(Button& button, JustifyContent justification);
};

struct Padding : PropertyDefinition<Padding, FloatPropertyType, "Padding"> {
    static Parsed<float> Default() { return {10, {}}; }

    static void Changed(Button& button, float padding);
};

// Four kinds of look, each for every mode and state: "Hover Active Text Color".
enum class Look { Image, TextColor, BorderColor, BackgroundColor };

using Mode = Primitive::Button::Mode;
using State = Primitive::Button::State;

const std::string& GetLookName(Look look, Mode mode, State state);

template <typename P, typename PropertyType, Look look, Mode mode, State state, auto setter>
struct LookDefinition : PropertyDefinition<P, PropertyType> {
    static std::string_view Name() { return GetLookName(look, mode, state); }

    static void Changed(Button& button, const typename PropertyType::Value& value) {
        auto& drawn = GetDrawnButton(button);
        (drawn.*setter)(value, mode, state);
        drawn.SetNeedsDisplay();
    }
};

template <Mode mode, State state>
struct Image : LookDefinition<Image<mode, state>, OptionalProperty<ImagePropertyType>, Look::Image, mode,
                              state, &Primitive::Button::SetImage> {};

template <Mode mode, State state>
struct TextColor : LookDefinition<TextColor<mode, state>, OptionalProperty<ColorPropertyType>,
                                  Look::TextColor, mode, state, &Primitive::Button::SetTextColor> {
    static Parsed<std::optional<Color>> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }
};

template <Mode mode, State state>
struct BorderColor : LookDefinition<BorderColor<mode, state>, OptionalProperty<ColorPropertyType>,
                                    Look::BorderColor, mode, state, &Primitive::Button::SetBorderColor> {};

template <Mode mode, State state>
struct BackgroundColor
    : LookDefinition<BackgroundColor<mode, state>, OptionalProperty<ColorPropertyType>, Look::BackgroundColor,
                     mode, state, &Primitive::Button::SetBackgroundColor> {
    static Parsed<std::optional<Color>> Default() { return {Color::FromRGB(0x566068), {}}; }
};

template <template <Mode, State> typename P>
using EachLook = PropertyList<P<Mode::Normal, State::Inactive>, P<Mode::Normal, State::Active>,
                              P<Mode::Hover, State::Inactive>, P<Mode::Hover, State::Active>,
                              P<Mode::Pressed, State::Inactive>, P<Mode::Pressed, State::Active>,
                              P<Mode::HoverPressed, State::Inactive>, P<Mode::HoverPressed, State::Active>>;

using Others = PropertyList<CornerRadius, BorderWidth, TextImageSpacing, TextPosition, Text, TextTruncation,
                            Font, Interaction, InteractionTime, Justification, Padding>;

using All = JoinPropertyLists<Others, EachLook<BackgroundColor>, EachLook<BorderColor>, EachLook<TextColor>,
                              EachLook<Image>>;

} // namespace ButtonProperties

} // namespace Kelvane
