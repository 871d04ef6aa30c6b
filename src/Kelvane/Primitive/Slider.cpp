#include "Kelvane/Primitive/Slider.h"

#include <algorithm>
#include <cmath>

namespace Kelvane::Primitive {

namespace {

namespace Graphics = Platform::Graphics;

constexpr float Pi = TrackGeometry::Pi;

} // namespace

Slider::Slider(const Rect& viewFrame) : ValueControl(viewFrame) {
    // Until its owner listens, it stays where it is.
    SetHandlers({[] {}, [](float) {}, [] {}, [] {}, [] {}});
}

void Slider::SetNormalTrack(const Look& look) {
    normalTrack = look;
    SetNeedsDisplay();
}

void Slider::SetActiveTrack(const Look& look) {
    activeTrack = look;
    SetNeedsDisplay();
}

void Slider::SetFillMode(FillMode mode) {
    fillMode = mode;
    SetNeedsDisplay();
}

void Slider::SetTrackStrokeWidth(float width) {
    trackStrokeWidth = width;
    SetNeedsDisplay();
}

void Slider::SetNormalHandle(const Look& look) {
    normalHandle = look;
    UpdateCrossAxisSize();
    SetNeedsDisplay();
}

void Slider::SetActiveHandle(const Look& look) {
    activeHandle = look;
    UpdateCrossAxisSize();
    SetNeedsDisplay();
}

void Slider::SetDrawnHandleDiameter(float diameter) {
    drawnHandleDiameter = diameter;
    UpdateCrossAxisSize();
    SetNeedsDisplay();
}

void Slider::SetAngle(float newAngle) {
    angle = newAngle;
    const auto track = GetTrackGeometry();
    if (track.IsHorizontal())
        GetFlex().SetWidthPercent(100);
    else if (track.IsVertical())
        GetFlex().SetHeightPercent(100);
    UpdateCrossAxisSize();
    SetNeedsDisplay();
}

void Slider::UpdateCrossAxisSize() {
    if (!GetHandle())
        return;
    const auto track = GetTrackGeometry();
    if (track.IsHorizontal())
        GetFlex().SetHeight(2 * track.radius);
    else if (track.IsVertical())
        GetFlex().SetWidth(2 * track.radius);
}

const Slider::Look& Slider::GetHandle() const {
    return activeHandle && (grabOffset || !normalHandle) ? activeHandle : normalHandle;
}

float Slider::GetHandleRadius() const {
    const auto& handle = GetHandle();
    if (!handle)
        return 0;
    const auto* image = std::get_if<Image>(&*handle);
    return (image ? image->GetSize().width : drawnHandleDiameter) * 0.5f;
}

TrackGeometry Slider::GetTrackGeometry() const {
    TrackGeometry track{angle, 0, GetHandleRadius()};
    track.length = (track.IsHorizontal() ? GetBounds().width : GetBounds().height) - 2 * track.radius;
    return track;
}

void Slider::MoveHandleTo(Point centre) {
    // Without any travel the value stays.
    const float position = GetTrackGeometry().GetPosition(centre);
    ChangeValue(std::isfinite(position) ? position : GetValue());
}

bool Slider::HitTest(const Point& point) { return GetTrackGeometry().IsNear(point); }

void Slider::BeginDrag(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    const Point position = mouse ? mouse->position : Point();
    const Point centre = GetTrackGeometry().Project(position - GetOriginInWindow());
    grabOffset = centre - position;
    SetNeedsDisplay(); // the handle that is held may look different
    StartInteraction();
    MoveHandleTo(centre);
}

void Slider::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (grabOffset && mouse && mouse->button == 0)
        MoveHandleTo(GetTrackGeometry().Project(mouse->position + *grabOffset));
}

void Slider::EndDrag() {
    if (std::exchange(grabOffset, std::nullopt))
        SetNeedsDisplay();
}

void Slider::DrawTrack(DrawContext& context, const ImageOrColor& look, const Rect& viewBounds,
                       bool onlyFilled) {
    auto& canvas = context.GetCanvas();
    const auto track = GetTrackGeometry();
    if (const auto* color = std::get_if<Color>(&look)) {
        auto paint = context.MakeStrokePaint();
        paint.color = MakeSkiaColor(*color, context.opacity);
        paint.strokeWidth = trackStrokeWidth;
        paint.cap = Graphics::Paint::Cap::Round;
        const Point end = track.GetCentre(onlyFilled ? GetValue() : 1);
        const Point start = track.GetCentre(onlyFilled && fillMode == FillMode::FromMiddle ? 0.5f : 0);
        canvas.DrawLine(ToCanvas(start), ToCanvas(end), paint);
        return;
    }
    // In the place of a horizontal slider's, then turned about its middle.
    const auto& image = std::get<Image>(look);
    const Size size = image.GetSize();
    const float radius = track.radius, travel = track.length;
    const Rect box{radius, radius, travel, size.height};
    const Graphics::Point middle{travel / 2 + radius, radius + size.height / 2};
    canvas.Save();
    canvas.Translate(viewBounds.width / 2 - middle.x, viewBounds.height / 2 - middle.y);
    canvas.Rotate(-angle * 180 / Pi, middle);
    if (onlyFilled)
        canvas.ClipRect(Graphics::Rect::FromXYWH(box.x, box.y, travel * GetValue(), box.height));
    if (image.GetStretchInsets())
        context.DrawImage(image, Rect::At({}, size), box);
    else
        context.DrawImage(image, {middle.x - size.width / 2, middle.y - size.height / 2});
    canvas.Restore();
}

void Slider::Draw(DrawContext& context, const Rect& viewBounds) {
    context.antiAlias = true;
    if (normalTrack)
        DrawTrack(context, *normalTrack, viewBounds, false);
    if (activeTrack)
        DrawTrack(context, *activeTrack, viewBounds, true);
    const auto& handle = GetHandle();
    if (!handle)
        return;
    const float radius = GetHandleRadius();
    const Point centre = GetTrackGeometry().GetCentre(GetValue());
    if (const auto* color = std::get_if<Color>(&*handle)) {
        context.fillColor = *color;
        context.FillOval({centre.x - radius, centre.y - radius, 2 * radius, 2 * radius});
        return;
    }
    const auto& image = std::get<Image>(*handle);
    const Size size = image.GetSize();
    auto& canvas = context.GetCanvas();
    canvas.Save();
    canvas.Rotate(-angle * 180 / Pi, ToCanvas(centre));
    context.DrawImage(image, {centre.x - size.width / 2, centre.y - size.height / 2});
    canvas.Restore();
}

} // namespace Kelvane::Primitive
