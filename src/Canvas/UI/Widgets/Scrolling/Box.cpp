/*
 * Draws a rectangle with square or rounded corners and decides whether mouse events stop here.
 * Radius and blocking are properties, read afresh for each drawing and each event, so a change
 * takes effect without further steps. Only repainting and the tool tip need a reaction, which the
 * constructor connects to the signals.
 */
#include "Canvas/UI/Widgets/Scrolling/Box.h"

#include "Canvas/UI/Graphics/DrawContext.h"

namespace UI {

namespace {

constexpr const char* cornerRadius = "Rounded Corner Radius";
constexpr const char* blockClicks = "Block Mouse Clicks";
constexpr const char* blockWheel = "Block Mouse Wheel";

} // namespace

Box::Box(Frame* windowFrame, Window* windowParent, String windowName, const BoxOptions& options)
    : Window(windowFrame, windowParent, std::move(windowName)),
      filled(options.filled),
      colorName(options.colorName) {
    layoutSaveMode = options.layoutSaveMode;
    if (colorName) {
        // Named with its class because a constructor doesn't reach the override of a derived
        // class.
        Box::ApplyAppearance();
    } else if (options.color) {
        SetColor(*options.color);
        // The top byte is the alpha: 0x80FF0000 gives 128.
        SetAlpha(*options.color >> 24);
    }
    const Rect place = options.rect.value_or(Rect::At(GetRect().GetPosition(), {100, 100}));
    SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());

    AddProperty<checked_value<unsigned>>(cornerRadius, "Checked UInt", {});
    GetPropertyChangedSignal(cornerRadius).Connect(*this, [this] { Invalidate(); });
    AddProperty<bool>(blockClicks, "Bool", false);
    const auto blockToolTips = [this] { suppressToolTip = BlocksClicks(); };
    GetPropertyChangedSignal(blockClicks).Connect(*this, blockToolTips);
    // The signal reports later changes only, so the first state is set by hand. The property must
    // have been added by then.
    blockToolTips();
    AddProperty<bool>(blockWheel, "Bool", false);
}

void Box::ApplyAppearance() {
    const auto named = ResolvePaletteColor(colorName);
    // A missing entry leaves colour and alpha as they are.
    if (!named)
        return;
    SetColor(*named);
    SetAlpha(*named >> 24);
}

bool Box::BlocksClicks() const { return GetProperty<bool>(blockClicks); }

bool Box::OnScrollSteps(Point, int, unsigned) { return GetProperty<bool>(blockWheel); }

void Box::Draw(DrawContext& context) {
    const auto style = filled ? ShapeStyle::Filled : ShapeStyle::Outline;
    const std::uint8_t opacity = GetEffectiveAlpha();
    // An unset radius means square corners.
    if (const auto radius = GetProperty<checked_value<unsigned>>(cornerRadius))
        context.DrawRoundRect(GetClientRect(), *radius, style, GetColor(), opacity);
    else
        context.DrawRect(GetClientRect(), style, GetColor(), opacity);
    Window::Draw(context);
}

} // namespace UI
