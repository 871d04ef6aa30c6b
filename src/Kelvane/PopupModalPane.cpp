#include "Kelvane/PopupModalPane.h"

#include "Kelvane/DrawContext.h"

namespace Kelvane {

using namespace PopupModalPaneProperties;

PopupModalPane::PopupModalPane(const Rect& viewFrame)
    : Pane(viewFrame),
      HasProperties<PopupModalPane, PropertyList<BackgroundImage, UnclickableInset>>(*this) {}

void PopupModalPane::Draw(DrawContext& context, const Rect& viewBounds) {
    Pane::Draw(context, viewBounds);
    if (const auto image = GetProperty<BackgroundImage>(*this))
        context.DrawImageInside(*image, viewBounds);
}

bool PopupModalPane::HitTest(const Point& point) {
    const float inset = GetProperty<UnclickableInset>(*this);
    const Rect& area = GetBounds();
    return area.x + inset <= point.x && point.x <= area.GetRight() - inset && area.y + inset <= point.y &&
           point.y <= area.GetBottom() - inset;
}

} // namespace Kelvane
