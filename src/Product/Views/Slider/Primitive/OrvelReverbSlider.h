// The product's drawn slider: a track of a given length at any angle, with its handle.
#pragma once

#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/Primitive/TrackGeometry.h"
#include "Kelvane/Primitive/ValueControl.h"
#include "Product/Views/Slider/SliderLook.h"

#include <cstdint>
#include <optional>

namespace Kelvane::Primitive {

class OrvelReverbSlider : public ValueControl, public HasIntrinsicSize<OrvelReverbSlider> {
public:
    // Where the filled part of a coloured track begins; that of pictures always begins at the start.
    enum class FillDirection : std::uint32_t { FromStart, FromMiddle };

    explicit OrvelReverbSlider(const Rect& viewFrame = {});

    void SetFillDirection(FillDirection direction) { fillDirection = direction; }

    // The view's size follows from these.
    void SetLength(float length);
    void SetAngle(float angle); // radians, within a full turn
    void SetTrack(std::optional<SliderTrack> newTrack);
    void SetHandle(std::optional<SliderHandle> newHandle);

    void Draw(DrawContext& context, const Rect& viewBounds) override;
    bool HitTest(const Point& point) override;
    void MouseMoved(const Event& event) override;

protected:
    void BeginDrag(const Event& event) override;
    void EndDrag() override;

private:
    void UpdateSize();
    void MoveHandleTo(Point point);
    void DrawTrack(DrawContext& context, const DrawnTrack& drawn) const;
    void DrawTrack(DrawContext& context, const ImageTrack& images, const Rect& viewBounds) const;
    void DrawHandle(DrawContext& context) const;

    TrackGeometry geometry{0, 50, 0};
    std::optional<SliderTrack> track;
    std::optional<SliderHandle> handle;
    FillDirection fillDirection = FillDirection::FromStart;
    std::optional<Point> grabOffset; // from the mouse to the track, while the handle is held
};

} // namespace Kelvane::Primitive
