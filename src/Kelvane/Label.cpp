/*
 * Passes text, colour and font from the properties on to the primitive label, at construction and
 * on each change, and adds the background and border.
 */
#include "Kelvane/Label.h"

namespace Kelvane {

void LabelProperties::LabelText::Changed(Label& label, const std::string& text) { label.SetText(text); }

void LabelProperties::TextColor::Changed(Label& label, const Color& color) { label.SetTextColor(color); }

void LabelProperties::Font::Changed(Label& label, const Typeface& font) { label.SetFont(font); }

Label::Label(const Rect& viewFrame)
    : Primitive::Label(viewFrame),
      HasProperties<Label, LabelProperties::All>(*this),
      HasFlexItemProperties<Label>(*this) {
    // The font goes last, when the text that is measured with it is already set.
    SetText(GetProperty<LabelProperties::LabelText>(*this));
    SetTextColor(GetProperty<LabelProperties::TextColor>(*this));
    SetFont(GetProperty<LabelProperties::Font>(*this));
}

void Label::Draw(DrawContext& context, const Rect& viewBounds) {
    // Painted first, so that the text lies on top.
    DrawBackground(context, GetProperty<LabelProperties::BackgroundColor>(*this),
                   GetProperty<LabelProperties::BorderColor>(*this));
    Primitive::Label::Draw(context, viewBounds);
}

} // namespace Kelvane
