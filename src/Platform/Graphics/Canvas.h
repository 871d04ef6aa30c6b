// Draws shapes, pictures and text over pixels that belong to somebody else.
#pragma once

#include "Platform/Graphics/Font.h"
#include "Platform/Graphics/Geometry.h"
#include "Platform/Graphics/Image.h"
#include "Platform/Graphics/Paint.h"
#include "Platform/Graphics/Path.h"
#include "Platform/Graphics/Pixels.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

struct _cairo;

namespace Platform::Graphics {

// Cheap enough to make one for each view that is painted; the pixels must outlive it. Infinite and NaN
// coordinates draw nothing.
class Canvas {
public:
    enum class Align : std::uint8_t { Left, Centre, Right };
    // Clockwise from the upper left.
    using CornerRadii = std::array<float, 4>;

    explicit Canvas(const Pixels& target);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    const Pixels& GetPixels() const { return pixels; }

    // Saves and restores the matrix and the clip.
    void Save();
    void Restore();

    const Matrix& GetMatrix() const { return state.matrix; }

    void Translate(float x, float y);
    void Scale(float x, float y);
    // Clockwise.
    void Rotate(float degrees);
    void Rotate(float degrees, Point centre);
    // Narrows the clip, whose edges lie between pixels.
    void ClipRect(const Rect& rect);

    // Fills the clip, replacing what is there.
    void Clear(Color color = 0);

    void DrawRect(const Rect& rect, const Paint& paint);
    void DrawRoundedRect(const Rect& rect, float radius, const Paint& paint);
    void DrawRoundedRect(const Rect& rect, const CornerRadii& radii, const Paint& paint);
    void DrawOval(const Rect& rect, const Paint& paint);
    // Points and lines are strokes, whatever the paint's style. A point is as wide as the stroke, and round
    // with round caps.
    void DrawPoint(Point point, const Paint& paint);
    void DrawLine(Point start, Point end, const Paint& paint);
    void DrawPath(const Path& path, const Paint& paint);

    // Null images draw nothing. Of the paint, only the colour's alpha, the tint and the blend count.
    void DrawImage(const ImagePointer& image, Point point, const Paint& paint = {});
    // The source is in the image's pixels; nothing outside it shows.
    void DrawImage(const ImagePointer& image, const Rect& source, const Rect& target,
                   const Paint& paint = {});
    // Stretched over the target.
    void DrawPixels(const ConstPixels& picture, const Rect& target, const Paint& paint = {});
    // Stretches the centre both ways, the borders lengthwise and the corners not at all.
    void DrawNinePatch(const ImagePointer& image, const PixelRect& centre, const Rect& target,
                       const Paint& paint = {});

    // The point is on the baseline.
    void DrawText(std::string_view text, Point point, const Font& font, const Paint& paint,
                  Align align = Align::Left);

private:
    // A rectangle, cut further by any turned ones.
    struct Clip {
        using Quad = std::array<Point, 4>;

        PixelRect bounds{};
        std::vector<Quad> quads{};

        bool IsRect() const { return quads.empty(); }

        friend bool operator==(const Clip&, const Clip&) = default;
    };

    struct State {
        Matrix matrix{};
        Clip clip{};
    };

    // The device's coordinates of an upright rectangle, to the nearest pixels.
    PixelRect Snap(const Rect& rect) const;
    bool IsVisible(const Paint& paint) const;
    // Has matrix and clip applied, and no path.
    _cairo* GetContext();

    void AddRoundedRect(Rect rect, const std::array<Point, 4>& radii);
    void AddPath(const Path& path);
    // Draws the path that was added.
    void DrawShape(const Paint& paint, Paint::Style style);

    void DrawPart(const ConstPixels& picture, const Rect& source, const Rect& target, const Paint& paint);
    void DrawUnscaled(const ConstPixels& picture, Point sourcePosition, const PixelRect& target,
                      const Paint& paint);
    void DrawGlyphs(std::string_view text, Point device, const Font& font, Color color);

    const Pixels pixels;
    State state;
    std::vector<State> saved;

    _cairo* context = nullptr; // made when first needed
    Clip appliedClip;
};

} // namespace Platform::Graphics
