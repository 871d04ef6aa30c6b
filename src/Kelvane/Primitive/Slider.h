// A handle on a track, each drawn in a colour or as a picture.
#pragma once

#include "Kelvane/ImageOrColor.h"
#include "Kelvane/Primitive/TrackControl.h"

#include <cstdint>
#include <numbers>
#include <optional>

namespace Kelvane::Primitive {

class Slider : public TrackControl {
public:
    // Where the filled part of a coloured track begins.
    enum class FillMode : std::uint32_t { FromStart, FromMiddle };

    using Look = std::optional<ImageOrColor>;

    static constexpr float Horizontal = 0, Vertical = std::numbers::pi_v<float> / 2;

    explicit Slider(const Rect& viewFrame = {});

    void Draw(DrawContext& context, const Rect& viewBounds) override;

    // The active look is that of the part up to the value.
    void SetNormalTrack(const Look& look);
    void SetActiveTrack(const Look& look);
    void SetFillMode(FillMode mode);
    void SetTrackStrokeWidth(float width); // of coloured tracks

    // The active look is that of a handle that is held, and of any handle if there is no normal look.
    void SetNormalHandle(const Look& look);
    void SetActiveHandle(const Look& look);
    void SetDrawnHandleDiameter(float diameter); // of coloured handles

    // Counter-clockwise from the direction in which a horizontal slider's value grows, in radians.
    void SetAngle(float newAngle);

private:
    // Vertical sliders are as wide as their handle, horizontal ones as high.
    void UpdateCrossAxisSize();

    const Look& GetHandle() const;
    float GetHandleRadius() const;
    TrackGeometry GetTrackGeometry() const override;
    void DrawTrack(DrawContext& context, const Look& look, bool onlyFilled) const;

    Look normalTrack, activeTrack, normalHandle, activeHandle;
    FillMode fillMode = FillMode::FromStart;
    float trackStrokeWidth = 5;
    float drawnHandleDiameter = 16;
    float angle = Horizontal;
};

} // namespace Kelvane::Primitive
