/*
 * Turns mouse drags into values along a straight track, and draws the track and its handle from
 * the same geometry. BeginDrag stores the offset from the mouse to the handle's centre, MouseMoved
 * adds it to each later position, and EndDrag clears it. That offset is also the only sign that
 * the handle is held. Points are projected onto the track before MoveHandleTo turns them into a
 * position for ChangeValue.
 */
#include "Kelvane/Primitive/TrackControl.h"

#include <cmath>
#include <utility>

namespace Kelvane::Primitive {

namespace {

namespace Graphics = Platform::Graphics;

// The canvas turns clockwise for positive degrees, while track angles run counter-clockwise: Pi /
// 2 becomes -90.
float GetDegrees(float angle) { return -angle * 180 / TrackGeometry::Pi; }

} // namespace

void TrackControl::MoveHandleTo(Point centre) {
    // Without any travel the value stays.
    const float position = GetTrackGeometry().GetPosition(centre);
    // A length of 0 gives 0 / 0. The current value is then passed on, so onChanged still runs.
    ChangeValue(std::isfinite(position) ? position : GetValue());
}

bool TrackControl::HitTest(const Point& point) { return GetTrackGeometry().IsNear(point); }

void TrackControl::BeginDrag(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    const Point position = mouse ? mouse->position : Point();
    // The handle jumps to the point of the track nearest to the press. The mouse is in window
    // coordinates and the centre in those of the view, so the offset includes the view's origin.
    // With the view at (100, 50), a radius of 8 and a horizontal track, a press at (110, 57) gives
    // the centre (10, 8) and the offset (-100, -49); a move to (130, 60) then gives (30, 11),
    // projected to (30, 8).
    const Point centre = GetTrackGeometry().Project(position - GetOriginInWindow());
    grabOffset = centre - position;
    SetNeedsDisplay(); // the handle that is held may look different
    // Has to come before MoveHandleTo, so that the receiver hears of the start before the first
    // change.
    StartInteraction();
    MoveHandleTo(centre);
}

void TrackControl::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (grabOffset && mouse && mouse->button == 0)
        MoveHandleTo(GetTrackGeometry().Project(mouse->position + *grabOffset));
}

void TrackControl::EndDrag() {
    // MouseUp also gets here after a press that only reset the value; there is no offset then, and
    // nothing to redraw.
    if (std::exchange(grabOffset, std::nullopt))
        SetNeedsDisplay();
}

void TrackControl::DrawTrack(DrawContext& context, const Color& color, float width, float start,
                             float end) const {
    const auto track = GetTrackGeometry();
    auto paint = context.MakeStrokePaint();
    paint.color = MakeSkiaColor(color, context.opacity);
    paint.strokeWidth = width;
    // Round caps reach half the stroke width beyond both ends.
    paint.cap = Graphics::Paint::Cap::Round;
    context.GetCanvas().DrawLine(ToCanvas(track.GetCentre(start)), ToCanvas(track.GetCentre(end)), paint);
}

// Draws the picture as for a horizontal slider, but turned about its middle.
void TrackControl::DrawTrack(DrawContext& context, const Image& image, Size size,
                             std::optional<float> end) const {
    const auto track = GetTrackGeometry();
    const Rect box{track.radius, track.radius, track.length, size.height};
    const Graphics::Point middle{box.x + box.width / 2, box.y + box.height / 2};
    auto& canvas = context.GetCanvas();
    canvas.Save();
    // Moves the middle of the lying track to the middle of the view; the rotation about that same
    // middle then leaves it there.
    canvas.Translate(GetBounds().width / 2 - middle.x, GetBounds().height / 2 - middle.y);
    canvas.Rotate(GetDegrees(track.angle), middle);
    // Clips in the turned coordinates, so the cut runs across the track at any angle: a length of
    // 184 and an end of 0.25 keep the first 46.
    if (end)
        canvas.ClipRect(Graphics::Rect::FromXYWH(box.x, box.y, box.width * *end, box.height));
    // A picture with stretch insets fills the length of the track; any other keeps its size and is
    // centred on it.
    if (image.GetStretchInsets())
        context.DrawImage(image, Rect::At({}, size), box);
    else
        context.DrawImage(image, Rect::At({}, size), Point{middle.x - size.width / 2, box.y});
    canvas.Restore();
}

void TrackControl::DrawHandle(DrawContext& context, const Color& color) const {
    const auto track = GetTrackGeometry();
    const Point centre = track.GetCentre(GetValue());
    context.fillColor = color;
    context.FillOval({centre.x - track.radius, centre.y - track.radius, 2 * track.radius, 2 * track.radius});
}

void TrackControl::DrawHandle(DrawContext& context, const Image& image, Size size) const {
    const auto track = GetTrackGeometry();
    const Point centre = track.GetCentre(GetValue());
    auto& canvas = context.GetCanvas();
    canvas.Save();
    // Turns the picture about the handle's own centre, so it stays in place on the track.
    canvas.Rotate(GetDegrees(track.angle), ToCanvas(centre));
    context.DrawImage(image, Rect::At({}, size),
                      Point{centre.x - size.width / 2, centre.y - size.height / 2});
    canvas.Restore();
}

} // namespace Kelvane::Primitive
