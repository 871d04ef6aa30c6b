#include "Kelvane/CurveView.h"

#include "Kelvane/DrawContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Kelvane {

namespace {

using Platform::Graphics::LinearGradient;
using Platform::Graphics::Paint;
using Platform::Graphics::Path;
namespace Properties = CurveViewProperties;

// Components are limited and rounded down, unlike those of a draw context.
Platform::Graphics::Color ToPaintColor(const Color& color) {
    const auto toByte = [](float component) {
        return component > 0 ? static_cast<std::uint32_t>(std::min(component, 1.f) * 255) : 0;
    };
    return toByte(color.alpha) << 24 | toByte(color.red) << 16 | toByte(color.green) << 8 |
           toByte(color.blue);
}

enum class Side { None, Above, Below };

} // namespace

void CurveViewProperties::FillProperty::Changed(CurveView& view) {
    view.areAreasStale = true;
    view.SetNeedsDisplay();
}

CurveView::CurveView(const Rect& viewFrame)
    : View(viewFrame), HasProperties<CurveView, CurveViewProperties::All>(*this) {}

void CurveView::SetPoints(std::vector<Point> newPoints, std::optional<float> tolerance) {
    points = std::move(newPoints);
    SimplifyPoints(tolerance.value_or(GetProperty<Properties::StrokeWidth>(*this) * 0.5f));
    if (points.size() == 1)
        return points.clear(); // what was shown stays
    isCurveStale = areAreasStale = true;
    SetNeedsDisplay();
}

// Keeps a point only where the curve leaves the straight line through the last one.
void CurveView::SimplifyPoints(float tolerance) {
    const std::size_t count = points.size();
    if (count < 2)
        return;
    std::size_t anchor = 0;
    for (std::size_t next = 1; next < count;) {
        if (!(points[next].x > points[anchor].x)) {
            points[anchor] = points[next++];
            continue;
        }
        const Point from = points[anchor], through = points[next];
        const float slope = (from.y - through.y) / (from.x - through.x);
        const float intercept = through.y - slope * through.x;
        std::size_t last = next;
        while (last + 1 < count) {
            const Point point = points[last + 1];
            const float distance = point.x * slope + intercept - point.y;
            if (distance < -tolerance || distance > tolerance)
                break;
            ++last;
        }
        points[++anchor] = points[last];
        next = last + 1;
    }
    points.resize(anchor + 1);
}

void CurveView::Draw(DrawContext& context, const Rect&) {
    if (GetProperty<Properties::FillCurve>(*this)) {
        if (std::exchange(areAreasStale, false))
            BuildAreas();
        DrawAreas(context);
    }
    if (GetProperty<Properties::DrawCurve>(*this)) {
        if (std::exchange(isCurveStale, false))
            BuildCurve();
        DrawLine(context);
    }
}

void CurveView::BuildCurve() {
    curve.Clear();
    for (const Point& point : points)
        curve.IsEmpty() ? curve.MoveTo(ToCanvas(point)) : curve.LineTo(ToCanvas(point));
}

// Each area runs from one crossing of curve and line to the next, or begins or ends with the curve.
void CurveView::BuildAreas() {
    areas.clear();
    const float line =
        std::clamp(GetProperty<Properties::FillLineHeight>(*this), 0.f, std::max(0.f, GetBounds().height));
    const auto direction = GetProperty<Properties::FillDirection>(*this);
    const auto getSide = [&](Point point) {
        if (point.y < line && direction != CurveViewFillDirection::Below)
            return Side::Above;
        if (point.y > line && direction != CurveViewFillDirection::Above)
            return Side::Below;
        return Side::None;
    };
    const auto getCrossing = [&](Point from, Point to) {
        return from.y == to.y ? to.x : from.x + (line - from.y) * (to.x - from.x) / (to.y - from.y);
    };
    Path area;
    Side open = Side::None;
    const auto close = [&](float x) {
        area.LineTo({x, line});
        area.Close();
        areas.push_back(area);
    };
    for (std::size_t index = 0; index < points.size(); ++index) {
        const Point point = points[index];
        const Side side = getSide(point);
        if (side != open) {
            const float crossing = index == 0 ? point.x : getCrossing(points[index - 1], point);
            if (open != Side::None)
                close(crossing);
            area.Clear();
            area.MoveTo({crossing, line});
            open = side;
        }
        if (open != Side::None)
            area.LineTo(ToCanvas(point));
    }
    if (open != Side::None)
        close(points.back().x);
}

void CurveView::DrawAreas(DrawContext& context) const {
    auto& canvas = context.GetCanvas();
    const auto fillColor = ToPaintColor(GetProperty<Properties::FillColor>(*this));
    const auto gradientColor = ToPaintColor(GetProperty<Properties::GradientColor>(*this));
    const auto mode = GetProperty<Properties::GradientMode>(*this);
    const float line = GetProperty<Properties::FillLineHeight>(*this);
    const float height = GetBounds().height;
    Paint paint;
    // Where the curve is drawn, it covers the edge.
    paint.antiAlias = !GetProperty<Properties::DrawCurve>(*this) && GetProperty<Properties::AntiAlias>(*this);
    if (mode == CurveViewGradientMode::Off)
        paint.color = fillColor;
    else if (mode == CurveViewGradientMode::Mask)
        paint.gradient = LinearGradient{{0, 0},
                                        {0, height},
                                        {gradientColor, fillColor, gradientColor},
                                        {0, height > 0 ? std::clamp(line / height, 0.f, 1.f) : 0.f, 1}};
    for (const Path& area : areas) {
        if (mode == CurveViewGradientMode::Proportional) {
            const auto box = area.GetBounds();
            const float length = box.top == line ? box.GetHeight() : -box.GetHeight();
            paint.gradient = LinearGradient{{0, line}, {0, line + length}, {fillColor, gradientColor}};
        }
        canvas.DrawPath(area, paint);
    }
}

void CurveView::DrawLine(DrawContext& context) const {
    Paint paint;
    paint.style = Paint::Style::Stroke;
    paint.color = ToPaintColor(GetProperty<Properties::LineColor>(*this));
    paint.antiAlias = GetProperty<Properties::AntiAlias>(*this);
    paint.strokeWidth = GetProperty<Properties::StrokeWidth>(*this);
    paint.dashes = GetProperty<Properties::DashIntervals>(*this).value_or(std::vector<float>());
    context.GetCanvas().DrawPath(curve, paint);
}

} // namespace Kelvane
