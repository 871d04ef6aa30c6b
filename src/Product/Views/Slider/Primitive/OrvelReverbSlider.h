// The product's drawn slider: a track of a given length at any angle, with its handle.
#pragma once

#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/Primitive/TrackControl.h"
#include "Product/Views/Slider/SliderLook.h"

#include <cstdint>
#include <optional>

namespace Kelvane::Primitive {

class OrvelReverbSlider : public TrackControl, public HasIntrinsicSize<OrvelReverbSlider> {
public:
    // Where the filled part of a coloured track begins; that of pictures always begins at the start.
    enum class FillDirection : std::uint32_t { FromStart, FromMiddle };

    explicit OrvelReverbSlider(const Rect& viewFrame = {});

    void SetFillDirection(FillDirection direction) { fillDirection = direction; }

    // The view's size follows from its length, angle and handle.
    void SetLength(float length);
    void SetAngle(float angle); // radians, within a full turn
    void SetTrack(std::optional<SliderTrack> newTrack);
    void SetHandle(std::optional<SliderHandle> newHandle);

    void Draw(DrawContext& context, const Rect& viewBounds) override;

private:
    TrackGeometry GetTrackGeometry() const override { return geometry; }

    void UpdateSize();
    void DrawLook(DrawContext& context, const DrawnTrack& look) const;
    void DrawLook(DrawContext& context, const ImageTrack& look) const;
    void DrawLook(DrawContext& context, const DrawnHandle& look) const;
    void DrawLook(DrawContext& context, const ImageHandle& look) const;

    TrackGeometry geometry{0, 50, 0};
    std::optional<SliderTrack> track;
    std::optional<SliderHandle> handle;
    FillDirection fillDirection = FillDirection::FromStart;
};

} // namespace Kelvane::Primitive
