#include "Kelvane/Label.h"

namespace Kelvane {

void LabelProperties::LabelText::Changed(Label& label, const std::string& text) { label.SetText(text); }

void LabelProperties::TextColor::Changed(Label& label, const Color& color) { label.SetTextColor(color); }

void LabelProperties::Font::Changed(Label& label, const Typeface& font) { label.SetFont(font); }

Label::Label(const Rect& viewFrame)
    : Primitive::Label(viewFrame),
      HasProperties<Label, LabelProperties::All>(*this),
      HasFlexItemProperties<Label>(*this) {
    SetText(GetProperty<LabelProperties::LabelText>(*this));
    SetTextColor(GetProperty<LabelProperties::TextColor>(*this));
    SetFont(GetProperty<LabelProperties::Font>(*this));
}

void Label::Draw(DrawContext& context, const Rect& viewBounds) {
    const Rect inner{1, 1, GetBounds().width - 2, GetBounds().height - 2};
    if (inner.width > 0 && inner.height > 0) {
        context.antiAlias = true;
        if (const auto color = GetProperty<LabelProperties::BackgroundColor>(*this)) {
            context.fillColor = *color;
            context.FillRect(inner);
        }
        if (const auto color = GetProperty<LabelProperties::BorderColor>(*this)) {
            context.strokeColor = *color;
            context.opacity = color->alpha; // for the text, too
            context.strokeWidth = 1;
            context.StrokeRect(inner);
        }
    }
    Primitive::Label::Draw(context, viewBounds);
}

} // namespace Kelvane
