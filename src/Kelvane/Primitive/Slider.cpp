/*
 * Draws a slider whose tracks and handles are optional colours or pictures, and keeps its view as
 * thick as the handle. GetTrackGeometry works out the track anew from the angle, the bounds and
 * the current handle, and TrackControl uses that result for hits, drags and drawing alike. Setters
 * that can change the handle's radius therefore call UpdateCrossAxisSize as well as asking for a
 * new drawing.
 */
#include "Kelvane/Primitive/Slider.h"

#include <algorithm>

namespace Kelvane::Primitive {

// The empty lambdas still count as handlers, so ChangeValue calls them instead of storing a value,
// and only SetValue moves the handle.
Slider::Slider(const Rect& viewFrame) : TrackControl(viewFrame) {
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

// The length follows the parent for horizontal and vertical sliders. At other angles the flex
// sizes stay as they were.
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

// Without a handle the radius is 0, which would make the view vanish, so its size is left alone.
void Slider::UpdateCrossAxisSize() {
    if (!GetHandle())
        return;
    const auto track = GetTrackGeometry();
    if (track.IsHorizontal())
        GetFlex().SetHeight(2 * track.radius);
    else if (track.IsVertical())
        GetFlex().SetWidth(2 * track.radius);
}

// Falls back to the normal look, which may be empty, so callers have to check the result.
const Slider::Look& Slider::GetHandle() const {
    return activeHandle && (IsHeld() || !normalHandle) ? activeHandle : normalHandle;
}

// Only a picture's width counts: one of 24 by 30 has a radius of 12.
float Slider::GetHandleRadius() const {
    const auto& handle = GetHandle();
    if (!handle)
        return 0;
    const auto* image = std::get_if<Image>(&*handle);
    return (image ? image->GetSize().width : drawnHandleDiameter) * 0.5f;
}

// The radius goes in first, as the length depends on it: a horizontal slider 200 wide with a
// handle of 16 has 184 left to travel. A view smaller than its handle gets length 0, not a
// negative one.
TrackGeometry Slider::GetTrackGeometry() const {
    TrackGeometry track{angle, 0, GetHandleRadius()};
    const float side = track.IsHorizontal() ? GetBounds().width : GetBounds().height;
    track.length = std::max(side - 2 * track.radius, 0.f);
    return track;
}

// From the middle, a value of 0.3 fills 0.5 to 0.3 and a value of 0.7 fills 0.5 to 0.7. Pictures
// ignore the fill mode and are cut off at the value instead.
void Slider::DrawTrack(DrawContext& context, const Look& look, bool onlyFilled) const {
    if (!look)
        return;
    const float end = onlyFilled ? GetValue() : 1;
    const float start = onlyFilled && fillMode == FillMode::FromMiddle ? 0.5f : 0;
    if (const auto* color = std::get_if<Color>(&*look))
        return TrackControl::DrawTrack(context, *color, trackStrokeWidth, start, end);
    const auto& image = std::get<Image>(*look);
    TrackControl::DrawTrack(context, image, image.GetSize(), onlyFilled ? std::optional(end) : std::nullopt);
}

// The order matters: the filled part covers the whole track, and the handle lies on top of both.
void Slider::Draw(DrawContext& context, const Rect&) {
    context.antiAlias = true;
    DrawTrack(context, normalTrack, false);
    DrawTrack(context, activeTrack, true);
    const auto& handle = GetHandle();
    if (!handle)
        return;
    if (const auto* color = std::get_if<Color>(&*handle))
        return DrawHandle(context, *color);
    const auto& image = std::get<Image>(*handle);
    DrawHandle(context, image, image.GetSize());
}

} // namespace Kelvane::Primitive
