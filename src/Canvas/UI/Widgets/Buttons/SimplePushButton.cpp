/*
 * Draws a rounded grey body, a border with a shadow and a centred caption, and installs itself as
 * the push button of the default widget factory. Draw first works out whether the button looks
 * pressed, and that choice sets the fill colour, the border's size and its style. The caption is
 * drawn here and not through DrawCaption, so "Caption Offset" and the pre-rendered picture play no
 * part.
 */
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/WidgetFactory.h"

#include <utility>

namespace UI {

namespace {

constexpr unsigned Grey = 0xFF888888, Black = 0xFF000000, CornerRadius = 2;

// Initialising this constant installs the creator; its value is not used.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createPushButton = [](Frame* frame, Window* parent, const String& name,
                                                      const String& caption,
                                                      const String& label) -> PushButton* {
        return new SimplePushButton(frame, parent, name, caption, label);
    };
    return true;
}();

} // namespace

SimplePushButton::SimplePushButton(Frame* windowFrame, Window* windowParent, String windowName,
                                   const String& caption, const String& labelText)
    : PushButton(windowFrame, windowParent, std::move(windowName),
                 {.caption = caption,
                  .label = labelText,
                  .borderColor = Black,
                  .fillColor = Grey,
                  .captionColor = Black}),
      borders(*this, BorderStyle::RoundedRectShadowBottomRight, Black) {
    SetProperty<Util::ClassList>("Class", Util::ClassList(String("SimplePushButton")));
    AddProperty<BorderStyle>("Border Type", "Int", BorderStyle::RoundedRectShadowBottomRight);
    // Both start as the same grey, so at first only the border shows a press.
    for (const char* property : {"Color Fill On", "Color Fill Off"}) {
        AddProperty<unsigned>(property, "Color", Grey);
        GetPropertyChangedSignal(property).Connect(*this, [this] { Invalidate(); });
    }
}

void SimplePushButton::Draw(DrawContext& context) {
    // In ToggleOnPress mode holding the mouse doesn't count, as a press that switches the button
    // off must show it as up at once.
    const bool isDown = IsPressed() || IsKeyHighlighted() || (HoldsMouse() && mode != Mode::ToggleOnPress);
    const int right = GetWidth() - 1, bottom = GetHeight() - 1;
    // For a button of 100 by 20 the body spans 1 to 96 and 1 to 16, which lies inside the border
    // in both states, as the pressed one ends at 97 and 17.
    context.DrawRoundRect({1, right - 3, 1, bottom - 3}, CornerRadius, ShapeStyle::Filled,
                          GetProperty<unsigned>(isDown ? "Color Fill On" : "Color Fill Off", GetFillColor()),
                          GetEffectiveAlpha());
    // A pressed button has no shadow.
    borders.rect = isDown ? Rect{0, right - 2, 0, bottom - 2} : Rect{0, right, 0, bottom};
    borders.style = isDown ? BorderStyle::RoundedRect : BorderStyle::RoundedRectShadowBottomRight;
    borders.Draw(context);

    const String caption = GetCaptionText();
    const Font* font = GetCaptionFont();
    if (!font || caption.IsEmpty())
        return;
    // Centred without the room for the shadow: a caption of 60 by 12 on a button of 100 by 20
    // starts at (98 - 60) / 2 = 19 and (18 - 12) / 2 = 3. It doesn't move when pressed.
    const Point place{(right - 1 - font->GetStringWidth(caption, context.GetScaleFactor())) / 2,
                      (bottom - 1 - font->GetHeight()) / 2};
    context.DrawString(*font, place, caption, GetCaptionColor(), GetEffectiveAlpha());
}

} // namespace UI
