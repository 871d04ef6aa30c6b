/*
 * Draws the slider's track and handle, as colours or pictures, and keeps the view's intrinsic size
 * in step with its geometry. Changes of length, angle and handle go into the geometry and end in
 * UpdateSize, while a new track only needs a redraw. Draw picks the DrawLook overload for the kind
 * of look that each variant holds.
 */
#include "Product/Views/Slider/Primitive/OrvelReverbSlider.h"

#include <algorithm>
#include <utility>

namespace Kelvane::Primitive {

namespace {

// A picture counts with half its larger side: 20 by 30 gives 15. The pressed picture isn't
// measured.
float GetRadius(const SliderHandle& handle) {
    if (const auto* const drawn = std::get_if<DrawnHandle>(&handle))
        return drawn->diameter / 2;
    const Size size = std::get<ImageHandle>(handle).image.GetSize();
    return std::max(size.width, size.height) / 2;
}

} // namespace

OrvelReverbSlider::OrvelReverbSlider(const Rect& viewFrame)
    : TrackControl(viewFrame), HasIntrinsicSize(viewFrame.GetSize()) {}

void OrvelReverbSlider::SetLength(float length) {
    if (std::exchange(geometry.length, length) != length)
        UpdateSize();
}

void OrvelReverbSlider::SetAngle(float angle) {
    // Clamped before the comparison, so going from 7 to 8 is no change: both become two pi.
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
    // Read from the stored handle, as newHandle has been moved from.
    geometry.radius = handle ? GetRadius(*handle) : 0;
    UpdateSize();
}

void OrvelReverbSlider::UpdateSize() {
    SetIntrinsicSize(geometry.GetSize());
    SetNeedsDisplay();
}

void OrvelReverbSlider::Draw(DrawContext& context, const Rect&) {
    context.antiAlias = true;
    if (track)
        std::visit([&](const auto& look) { DrawLook(context, look); }, *track);
    // Drawn after the track so that it lies on top.
    if (handle)
        std::visit([&](const auto& look) { DrawLook(context, look); }, *handle);
}

void OrvelReverbSlider::DrawLook(DrawContext& context, const DrawnTrack& look) const {
    const float start = fillDirection == FillDirection::FromMiddle ? 0.5f : 0;
    DrawTrack(context, look.trackColor, look.strokeWidth, 0, 1);
    // The fill goes over the full track. From the middle, a value of 0.3 makes it run from 0.5
    // back to 0.3.
    DrawTrack(context, look.fillColor, look.strokeWidth, start, GetValue());
}

void OrvelReverbSlider::DrawLook(DrawContext& context, const ImageTrack& look) const {
    const Size size = look.trackImage.GetSize();
    DrawTrack(context, look.trackImage, size);
    DrawTrack(context, look.fillImage, size, GetValue());
}

void OrvelReverbSlider::DrawLook(DrawContext& context, const DrawnHandle& look) const {
    DrawHandle(context, IsHeld() ? look.pressedColor.value_or(look.color) : look.color);
}

void OrvelReverbSlider::DrawLook(DrawContext& context, const ImageHandle& look) const {
    // The size is that of the normal picture even while the pressed one is shown, which matches
    // GetRadius.
    DrawHandle(context, IsHeld() ? look.pressedImage.value_or(look.image) : look.image, look.image.GetSize());
}

} // namespace Kelvane::Primitive
