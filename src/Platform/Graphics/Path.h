// Contours of lines and curves, to be filled or stroked by a canvas.
#pragma once

#include "Platform/Graphics/Geometry.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Platform::Graphics {

class Path {
public:
    enum class Verb : std::uint8_t { Move, Line, Cubic, Close }; // with 1, 1, 3 and 0 points

    void MoveTo(Point point);
    // LineTo and CubicTo begin an empty path at (0, 0).
    void LineTo(Point point);
    void CubicTo(Point control1, Point control2, Point end);
    void Close();

    // Adds a contour along the oval in the rectangle. 0 degrees is on the right, positive sweeps go
    // clockwise.
    void AddArc(const Rect& oval, float startDegrees, float sweepDegrees);
    // Adds the other path, joined by a line to the start of its first contour.
    void Append(const Path& other);

    // Keeps the memory.
    void Clear();

    bool IsEmpty() const { return verbs.empty(); }

    // Encloses all points, control points included, exactly as they were given. Empty at (0, 0) without any.
    Rect GetBounds() const;

    std::span<const Verb> GetVerbs() const { return verbs; }

    std::span<const Point> GetPoints() const { return points; }

private:
    void EnsureContour();

    std::vector<Verb> verbs;
    std::vector<Point> points;
    Point contourStart;
};

} // namespace Platform::Graphics
