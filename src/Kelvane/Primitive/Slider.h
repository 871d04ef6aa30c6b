// A handle on a straight track, at any angle.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/ImageOrColor.h"
#include "Kelvane/Primitive/TrackGeometry.h"
#include "Kelvane/Primitive/ValueControl.h"

#include <cstdint>
#include <numbers>
#include <optional>

namespace Kelvane::Primitive {

class Slider : public ValueControl {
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

    // The active look is that of a handle that is held, and of all where there is no other.
    void SetNormalHandle(const Look& look);
    void SetActiveHandle(const Look& look);
    void SetDrawnHandleDiameter(float diameter); // of coloured handles

    // Counter-clockwise from the direction in which a horizontal slider's value grows, in radians.
    void SetAngle(float newAngle);

    bool HitTest(const Point& point) override;
    void MouseMoved(const Event& event) override;

protected:
    void BeginDrag(const Event& event) override;

    void EndDrag() override;

private:
    // Upright sliders are as wide as their handle, others as high.
    void UpdateCrossAxisSize();

    const Look& GetHandle() const;
    float GetHandleRadius() const;
    TrackGeometry GetTrackGeometry() const;
    void MoveHandleTo(Point centre);

    void DrawTrack(DrawContext& context, const ImageOrColor& look, const Rect& viewBounds, bool onlyFilled);

    Look normalTrack, activeTrack, normalHandle, activeHandle;
    FillMode fillMode = FillMode::FromStart;
    float trackStrokeWidth = 5;
    float drawnHandleDiameter = 16;
    float angle = Horizontal;
    std::optional<Point> grabOffset; // from the mouse to the handle's centre, while it is held
};

} // namespace Kelvane::Primitive
