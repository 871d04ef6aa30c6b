#include "Kelvane/ButtonProperties.h"

#include "Kelvane/Button.h"

#include <array>

namespace Kelvane {

Primitive::Button& GetDrawnButton(Button& button) { return button.GetDrawnButton(); }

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
    auto& label = button.GetDrawnButton().GetLabel();
    label.SetTruncationMode(mode);
    label.SetNeedsDisplay();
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

} // namespace Kelvane
