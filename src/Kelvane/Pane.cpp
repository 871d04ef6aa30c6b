#include "Kelvane/Pane.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/DrawContext.h"

#include <algorithm>

namespace Kelvane {

namespace {

// No corner is larger than half of the smaller side.
CornerRadius FitRadius(Float4Dim radius, const Rect& rect, float inset = 0) {
    const float most = std::min(rect.width, rect.height) / 2;
    const auto fit = [most, inset](float value) { return std::min(most, value - inset); };
    if (float* all = std::get_if<float>(&radius))
        return fit(*all);
    auto& four = std::get<1>(radius);
    std::ranges::transform(four, four.begin(), fit);
    return four;
}

} // namespace

Pane::Pane(const Rect& viewFrame)
    : LayoutContainer(viewFrame), HasProperties<Pane, PaneProperties::All>(*this) {
    GetBackingWindow().suppressToolTip = true;
}

void Pane::Draw(DrawContext& context, const Rect&) {
    const Rect& area = GetBounds();
    context.antiAlias = true;
    if (const auto color = GetProperty<PaneProperties::BackgroundColor>(*this)) {
        context.fillColor = *color;
        context.FillRoundedRect(area, FitRadius(GetProperty<PaneProperties::CornerRadius>(*this), area));
    }
    if (const auto color = GetProperty<PaneProperties::BorderColor>(*this)) {
        const float width = GetProperty<PaneProperties::BorderWidth>(*this), inset = width / 2;
        const Rect line{area.x + inset, area.y + inset, area.width - width, area.height - width};
        context.strokeColor = *color;
        context.strokeWidth = width;
        context.StrokeRoundedRect(line,
                                  FitRadius(GetProperty<PaneProperties::CornerRadius>(*this), line, inset));
    }
}

void Pane::ScrollWheel(const Event& event) {
    for (auto view = GetParent() ? GetParent()->weak_from_this().lock() : nullptr; view;
         view = view->GetParent() ? view->GetParent()->weak_from_this().lock() : nullptr)
        if (auto* listener = dynamic_cast<ScrollListener*>(view.get()))
            return listener->ScrollWheel(event);
}

void Pane::SetCornerRadius(const Float4Dim& radius) {
    SetProperty<PaneProperties::CornerRadius>(*this, radius);
}

} // namespace Kelvane
