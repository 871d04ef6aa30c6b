// What sliders share: a handle that is dragged along a straight track.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/Primitive/TrackGeometry.h"
#include "Kelvane/Primitive/ValueControl.h"

#include <optional>

namespace Kelvane::Primitive {

class TrackControl : public ValueControl {
public:
    using ValueControl::ValueControl;

    bool HitTest(const Point& point) override;
    void MouseMoved(const Event& event) override;

protected:
    virtual TrackGeometry GetTrackGeometry() const = 0;

    bool IsHeld() const { return grabOffset.has_value(); }

    void BeginDrag(const Event& event) override;
    void EndDrag() override;

    // A part of the track, between two positions.
    void DrawTrack(DrawContext& context, const Color& color, float width, float start, float end) const;
    // A picture of the whole track as it lies from left to right, up to a position if one is given.
    void DrawTrack(DrawContext& context, const Image& image, Size size, std::optional<float> end = {}) const;

    void DrawHandle(DrawContext& context, const Color& color) const;
    void DrawHandle(DrawContext& context, const Image& image, Size size) const;

private:
    void MoveHandleTo(Point centre);

    std::optional<Point> grabOffset; // from the mouse to the handle's centre, while it is held
};

} // namespace Kelvane::Primitive
