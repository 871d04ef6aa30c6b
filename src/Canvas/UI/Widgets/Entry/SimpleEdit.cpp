/*
 * Gives the edit field its default colours and paints its background, contents and border while no
 * editing is going on. The constructor sets the defaults as style values, and the change handlers
 * carry later values over to the border and the text window. Draw relies on borders holding the
 * current style and colour.
 */
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

namespace UI {

SimpleEdit::SimpleEdit(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText)
    : Edit(windowFrame, windowParent, std::move(windowName), initialText),
      borders(*this, BorderStyle::Outline, borderColor, GetClientRect()) {
    constexpr unsigned black = 0xFF000000, white = 0xFFFFFFFF;
    GetPropertyChangedSignal("Color").Connect(*this, [this] { Invalidate(); });
    // Only defaults: a style sheet or a layout may still change them.
    const auto set = [this](const char* propertyName, std::any value) {
        auto* property = GetProperties().find(propertyName);
        // Listeners are told only if the style value took effect.
        if (property && property->SetStyleValue(std::move(value)) == Util::PropertyValue::StyleChange::Live)
            property->EmitChanged();
    };
    set(BackgroundColorProperty, white);
    set(BorderTypeProperty, BorderStyle::Outline);
    set(BorderColorProperty, black);
    set("Color", black);
}

void SimpleEdit::OnBorderColorChanged() {
    borders.color = borderColor;
    Invalidate();
}

void SimpleEdit::OnBorderTypeChanged() {
    borders.style = GetProperty<BorderStyle>(BorderTypeProperty);
    Invalidate();
}

void SimpleEdit::OnBackgroundColorChanged() {
    // The text window keeps a background of its own, so it has to follow the property.
    if (GetTextWindow())
        GetTextWindow()->SetBackgroundColor(GetProperty<unsigned>(BackgroundColorProperty));
}

void SimpleEdit::Draw(DrawContext& context) {
    if (IsEditing())
        return;
    const Rect formerClip = context.GetClipRect();
    if (backgroundColor)
        context.DrawRect(GetClientRect(), ShapeStyle::Filled, *backgroundColor,
                         static_cast<std::uint8_t>(*backgroundColor >> 24));
    // The clip rectangle is in the context's coordinates, hence the move by its origin.
    // Intersecting keeps the contents within the caller's clip.
    if (HasBorder())
        context.SetClipRect(GetClientRect()
                                .Inset(borders.style == BorderStyle::ShadowFromTop ? 2 : 0)
                                .Moved(context.GetOrigin())
                                .Intersected(formerClip));
    Window::Draw(context);
    borders.rect = GetClientRect();
    if (HasBorder()) {
        // The border lies partly outside the narrowed clip, so the former one must return first.
        context.SetClipRect(formerClip);
        borders.Draw(context);
    }
}

} // namespace UI
