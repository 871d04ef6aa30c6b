#include "Product/Views/Slider/Primitive/OrvelReverbSlider.h"

#include "Kelvane/DrawContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Kelvane::Primitive {

namespace {

namespace Graphics = Platform::Graphics;

float GetRadius(const SliderHandle& handle) {
    if (const auto* const drawn = std::get_if<DrawnHandle>(&handle))
        return drawn->diameter / 2;
    const Size size = std::get<ImageHandle>(handle).image.GetSize();
    return std::max(size.width, size.height) / 2;
}

float GetDegrees(float angle) { return -angle * 180 / TrackGeometry::Pi; }

} // namespace

OrvelReverbSlider::OrvelReverbSlider(const Rect& viewFrame)
    : ValueControl(viewFrame), HasIntrinsicSize(viewFrame.GetSize()) {}

void OrvelReverbSlider::SetLength(float length) {
    if (std::exchange(geometry.length, length) != length)
        UpdateSize();
}

void OrvelReverbSlider::SetAngle(float angle) {
    angle = std::clamp(angle, 0.f, 2 * TrackGeometry::Pi);
    if (std::exchange(geometry.angle, angle) != angle)
        UpdateSize();
}

void OrvelReverbSlider::SetTrack(std::optional<SliderTrack> newTrack) {
    track = std::move(newTrack);
    SetNeedsDisplay();
}

void OrvelReverbSlider::SetHandle(std::optional<SliderHandle> newHandle) {
    handle = std::move(newHandle);
    geometry.radius = handle ? GetRadius(*handle) : 0;
    UpdateSize();
}

void OrvelReverbSlider::UpdateSize() {
    SetIntrinsicSize(geometry.GetSize());
    SetNeedsDisplay();
}

bool OrvelReverbSlider::HitTest(const Point& point) { return geometry.IsNear(point); }

void OrvelReverbSlider::BeginDrag(const Event& event) {
    const auto* const mouse = event.Get<MouseEvent>();
    const Point position = mouse ? mouse->position : Point();
    const Point onTrack = geometry.Project(position - GetOriginInWindow());
    grabOffset = onTrack - position;
    SetNeedsDisplay(); // the handle may look different now
    StartInteraction();
    MoveHandleTo(onTrack);
}

void OrvelReverbSlider::MouseMoved(const Event& event) {
    const auto* const mouse = event.Get<MouseEvent>();
    if (grabOffset && mouse && mouse->button == 0)
        MoveHandleTo(geometry.Project(mouse->position + *grabOffset));
}

void OrvelReverbSlider::EndDrag() {
    if (std::exchange(grabOffset, std::nullopt))
        SetNeedsDisplay();
}

void OrvelReverbSlider::MoveHandleTo(Point point) {
    if (geometry.length > 0)
        ChangeValue(geometry.GetPosition(point));
}

void OrvelReverbSlider::Draw(DrawContext& context, const Rect& viewBounds) {
    context.antiAlias = true;
    if (const auto* const drawn = track ? std::get_if<DrawnTrack>(&*track) : nullptr)
        DrawTrack(context, *drawn);
    else if (track)
        DrawTrack(context, std::get<ImageTrack>(*track), viewBounds);
    if (handle)
        DrawHandle(context);
}

void OrvelReverbSlider::DrawTrack(DrawContext& context, const DrawnTrack& drawn) const {
    auto paint = context.MakeStrokePaint();
    paint.strokeWidth = drawn.strokeWidth;
    paint.cap = Graphics::Paint::Cap::Round;
    const auto draw = [&](const Color& color, float start, float end) {
        paint.color = MakeSkiaColor(color, context.opacity);
        context.GetCanvas().DrawLine(ToCanvas(geometry.GetCentre(start)), ToCanvas(geometry.GetCentre(end)),
                                     paint);
    };
    draw(drawn.trackColor, 0, 1);
    draw(drawn.fillColor, fillDirection == FillDirection::FromMiddle ? 0.5f : 0, GetValue());
}

// Laid out from left to right, then turned about its middle into the view's.
void OrvelReverbSlider::DrawTrack(DrawContext& context, const ImageTrack& images,
                                  const Rect& viewBounds) const {
    const Size size = images.trackImage.GetSize();
    const float radius = geometry.radius;
    const Rect box{radius, radius, geometry.length, size.height};
    const Graphics::Point middle{radius + box.width / 2, radius + box.height / 2};
    auto& canvas = context.GetCanvas();
    const auto draw = [&](const Image& image) {
        if (image.GetStretchInsets())
            context.DrawImage(image, Rect::At({}, size), box);
        else
            context.DrawImage(image, Rect::At({}, size), Point{middle.x - size.width / 2, box.y});
    };
    canvas.Save();
    canvas.Translate(viewBounds.width / 2 - middle.x, viewBounds.height / 2 - middle.y);
    canvas.Rotate(GetDegrees(geometry.angle), middle);
    draw(images.trackImage);
    canvas.ClipRect(Graphics::Rect::FromXYWH(box.x, box.y, box.width * GetValue(), box.height));
    draw(images.fillImage);
    canvas.Restore();
}

void OrvelReverbSlider::DrawHandle(DrawContext& context) const {
    const Point centre = geometry.GetCentre(GetValue());
    const float radius = geometry.radius;
    if (const auto* const drawn = std::get_if<DrawnHandle>(&*handle)) {
        context.fillColor = grabOffset ? drawn->pressedColor.value_or(drawn->color) : drawn->color;
        context.FillOval({centre.x - radius, centre.y - radius, 2 * radius, 2 * radius});
        return;
    }
    const auto& images = std::get<ImageHandle>(*handle);
    const Size size = images.image.GetSize();
    auto& canvas = context.GetCanvas();
    canvas.Save();
    canvas.Rotate(GetDegrees(geometry.angle), ToCanvas(centre));
    context.DrawImage(grabOffset ? images.pressedImage.value_or(images.image) : images.image,
                      Rect::At({}, size), Point{centre.x - size.width / 2, centre.y - size.height / 2});
    canvas.Restore();
}

} // namespace Kelvane::Primitive
