// Draws anti-aliased shapes into one pixel buffer.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace UI {

enum class LineJoin : std::uint8_t {
    Miter,        // cut off at the miter limit
    MiterOrBevel, // a bevel beyond the limit
    MiterOrRound, // round beyond the limit
    Round,
    Bevel,
};

// Coordinates and widths are points without the drawing origin; lines through the middle of pixels need 0.5
// more. Colours are 0xAARRGGBB, their alpha is the opacity. Each shape replaces the last one. [main thread]
class AGGRenderHelper : noncopyable {
public:
    class Rasterizer;

    // Rows are stride pixels apart; with a negative one the memory begins with the last row. The pixels must
    // outlive the helper. Without a rasterizer it gets one of its own.
    AGGRenderHelper(std::uint32_t* pixels, Size size, int stride, float scale,
                    std::shared_ptr<Rasterizer> sharedRasterizer = {});
    ~AGGRenderHelper();

    Size GetSize() const { return size; }

    const std::shared_ptr<Rasterizer>& GetRasterizer() const { return rasterizer; }

    // Clip and origin are in device pixels and asked for with every shape; at first everything and (0, 0).
    void SetClipFunction(std::function<Rect()> function) { getClip = std::move(function); }

    void SetOriginFunction(std::function<Point()> function) { getOrigin = std::move(function); }

    void DrawLine(float x1, float y1, float x2, float y2, float width, std::uint32_t colour);
    void FillCircle(float x, float y, float radius, std::uint32_t colour);
    void FillRoundRect(float leftRadius, float rightRadius, const Rect& rect, std::uint32_t colour);

    // These and AddStrokedPolyline set how coverage becomes opacity, for all shapes that follow.
    void StrokeRoundRect(float leftRadius, float rightRadius, float width, float newGamma, const Rect& rect,
                         std::uint32_t colour);

    struct Dashes {
        float length = 1;
        float gap = 1;
        float start = 0;  // how far into the pattern the line begins
        bool fit = false; // stretched to a whole number of dashes
    };

    void DrawDashedPolyline(float width, Dashes dashes, float newGamma, std::span<const float> x,
                            std::span<const float> y, std::uint32_t colour);

    // These only prepare the shape, for any number of calls of DrawPath.
    void AddFilledPolygon(std::span<const float> x, std::span<const float> y);
    void AddStrokedPolyline(float width, float newGamma, std::span<const float> x, std::span<const float> y,
                            LineJoin join, bool open);
    void DrawPath(std::uint32_t colour);

private:
    struct Target;

    void StartShape();
    void SetGamma(float newGamma);
    template <typename VertexSource>
    void AddVertices(VertexSource& source);

    const Size size;
    const float scale;
    const std::unique_ptr<Target> target;
    const std::shared_ptr<Rasterizer> rasterizer;
    std::function<Rect()> getClip;
    std::function<Point()> getOrigin;
};

} // namespace UI
