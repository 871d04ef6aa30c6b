/*
 * Draws a tooltip as a bordered box with its lines of text, sized by ResizeToText with the same
 * margins that Draw uses, and registers itself as the default tooltip of the widget factory.
 */
#include "Canvas/UI/Widgets/Texts/SimpleToolTip.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/WidgetFactory.h"

namespace UI {

namespace {

constexpr std::uint32_t borderColor = 0xFF000000, boxColor = 0xFFFFFFE0, textColor = 0xFF202020;
constexpr int sideMargin = 4, lineMargin = 2; // points

// Exists for its initializer, which installs the creator during static initialization, without a
// call from elsewhere.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createToolTip = [](Frame* frame, Window*) {
        return new SimpleToolTip(frame);
    };
    return true;
}();

} // namespace

void SimpleToolTip::ResizeToText() {
    const Font* used = GetFont();
    // Each line brings the margin above it, and one more closes the box: three lines of 14 need 3
    // * 16 + 2 = 50.
    const int lineHeight = (used ? used->GetHeight() : 0) + lineMargin;
    fixedWidth = fixedHeight = false;
    SetWindowRect(GetRect().left, GetRect().top, GetMaxLineWidth() + 2 * sideMargin,
                  static_cast<int>(GetLines().size()) * lineHeight + lineMargin);
    fixedWidth = fixedHeight = true;
}

void SimpleToolTip::Draw(DrawContext& context) {
    const std::uint8_t opacity = GetEffectiveAlpha();
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, boxColor, opacity);
    context.DrawRect(GetClientRect(), ShapeStyle::Outline, borderColor, opacity);
    const Font* used = GetFont();
    if (!used || GetText().IsEmpty())
        return;
    // Must step as ResizeToText counts: with a font height of 14, the lines start at 2, 18 and 34.
    int top = lineMargin;
    for (const String& line : GetLines()) {
        context.DrawString(*used, {sideMargin, top}, line, textColor, opacity);
        top += used->GetHeight() + lineMargin;
    }
}

} // namespace UI
