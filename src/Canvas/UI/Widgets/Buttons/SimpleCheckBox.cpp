/*
 * Draws the check box as a square outline, filled when checked, and makes this class the one that
 * the default widget factory creates.
 */
#include "Canvas/UI/Widgets/Buttons/SimpleCheckBox.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/WidgetFactory.h"

#include <algorithm>

namespace UI {

namespace {

constexpr int DisabledExtra = 80, CheckedExtra = 100; // of opacity

// Initialising this constant installs the creator; its value is not used.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createCheckBox = [](Frame* frame, Window* parent, const String& name,
                                                    const String& label) -> CheckBox* {
        return new SimpleCheckBox(frame, parent, name, label);
    };
    return true;
}();

} // namespace

void SimpleCheckBox::Draw(DrawContext& context) {
    // Added up as int and capped before the cast, which would wrap above 255. A disabled box with
    // an alpha of 110 gets an outline of 190, and its fill 290, capped to 255.
    const int opacity = std::min(GetEffectiveAlpha() + (IsEnabled() ? 0 : DisabledExtra), 255);
    const Rect box = Rect::At(0, 0, GetHeight(), GetHeight());
    context.DrawRect(box, ShapeStyle::Outline, GetColor(), static_cast<std::uint8_t>(opacity));
    if (IsChecked())
        context.DrawRect(box.Inset(1), ShapeStyle::Filled, GetColor(),
                         static_cast<std::uint8_t>(std::min(opacity + CheckedExtra, 255)));
    Window::Draw(context);
}

} // namespace UI
