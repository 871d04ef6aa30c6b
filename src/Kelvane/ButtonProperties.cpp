#include "Kelvane/ButtonProperties.h"

#include "Kelvane/Button.h"
#include "Kelvane/Property/ColorType.h"

#include <array>

namespace Kelvane {

namespace ButtonProperties {

namespace {

constexpr const char* lookNames[] = {"Image", "Text Color", "Border Color", "Background Color"};
constexpr const char* modeNames[] = {"Normal", "Hover", "Pressed", "HoverPressed"};
constexpr const char* stateNames[] = {"Inactive", "Active"};

constexpr std::size_t GetLookIndex(std::size_t look, std::size_t mode, std::size_t state) {
    return (look * std::size(modeNames) + mode) * std::size(stateNames) + state;
}

} // namespace

const std::string& GetLookName(Look look, Mode mode, State state) {
    static const auto names = [] {
        std::array<std::string, std::size(lookNames) * std::size(modeNames) * std::size(stateNames)> all;
        for (std::size_t l = 0; l < std::size(lookNames); ++l)
            for (std::size_t m = 0; m < std::size(modeNames); ++m)
                for (std::size_t s = 0; s < std::size(stateNames); ++s)
                    all[GetLookIndex(l, m, s)] =
                        std::string(modeNames[m]) + " " + stateNames[s] + " " + lookNames[l];
        return all;
    }();
    return names[GetLookIndex(static_cast<std::size_t>(look), static_cast<std::size_t>(mode),
                              static_cast<std::size_t>(state))];
}

void CornerRadius::Changed(Button& button, const Float4Dim& radius) {
    button.GetDrawnButton().SetCornerRadius(radius);
}

void BorderWidth::Changed(Button& button, float width) { button.GetDrawnButton().SetBorderWidth(width); }

void TextImageSpacing::Changed(Button& button, float spacing) {
    button.GetDrawnButton().SetTextImageSpacing(spacing);
}

void TextPosition::Changed(Button& button, ButtonTextPosition position) {
    button.GetDrawnButton().SetTextPosition(position);
}

void Text::Changed(Button& button, const std::optional<std::string>& text) {
    button.GetDrawnButton().SetText(text);
}

void TextTruncation::Changed(Button& button, const std::optional<TextTruncationMode>& mode) {
    button.GetDrawnButton().GetLabel().SetTruncationMode(mode);
}

void Font::Changed(Button& button, const Typeface& font) {
    auto& drawn = button.GetDrawnButton();
    drawn.GetLabel().SetFont(font);
    drawn.SetNeedsLayout();
    drawn.SetNeedsDisplay();
}

void Interaction::Changed(Button& button) {
    button.setInteraction(GetProperty<Interaction>(button), GetProperty<InteractionTime>(button));
}

void InteractionTime::Changed(Button& button) { Interaction::Changed(button); }

void Justification::Changed(Button& button, JustifyContent justification) {
    button.GetDrawnButton().GetFlex().SetJustifyContent(justification);
}

void Padding::Changed(Button& button, float padding) {
    button.GetDrawnButton().GetFlex().SetPadding(FlexEdge::All, padding);
}

} // namespace ButtonProperties

using namespace ButtonProperties;

namespace {

// One of the eight properties of a kind, handed on by that setter of the drawn button.
template <typename Type, auto setter>
void AddLook(Button& button, Look look, const typename Type::Value& initial, Mode mode, State state) {
    static const std::string typeKey(Type::Key());
    using Value = typename Type::Value;
    const auto& name = GetLookName(look, mode, state);
    auto* property = button.GetPropertyHolder().AddProperty<Value>(name, typeKey, initial);
    if (property)
        property->GetChangedSignal().Connect(button.GetPropertyTracker(), [&button, &name, mode, state] {
            (button.GetDrawnButton().*setter)(button.GetPropertyHolder().template GetProperty<Value>(name),
                                              mode, state);
        });
}

template <typename Function>
void ForEachLook(Function function) {
    for (const auto mode : {Mode::HoverPressed, Mode::Pressed, Mode::Hover, Mode::Normal})
        for (const auto state : {State::Active, State::Inactive})
            function(mode, state);
}

} // namespace

HasButtonLooks::HasButtonLooks(Button& button) {
    using ImageLook = OptionalProperty<ImagePropertyType>;
    using ColorLook = OptionalProperty<ColorPropertyType>;
    using Drawn = Primitive::Button;
    ForEachLook([&](Mode mode, State state) {
        AddLook<ImageLook, &Drawn::SetImage>(button, Look::Image, {}, mode, state);
    });
    ForEachLook([&](Mode mode, State state) {
        AddLook<ColorLook, &Drawn::SetTextColor>(button, Look::TextColor, Color::FromRGB(0xEBEBEB), mode,
                                                 state);
    });
    ForEachLook([&](Mode mode, State state) {
        AddLook<ColorLook, &Drawn::SetBorderColor>(button, Look::BorderColor, {}, mode, state);
    });
    ForEachLook([&](Mode mode, State state) {
        AddLook<ColorLook, &Drawn::SetBackgroundColor>(button, Look::BackgroundColor,
                                                       Color::FromRGB(0x566068), mode, state);
    });
}

} // namespace Kelvane
