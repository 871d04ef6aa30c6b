/*
 * Builds a path as two lists that must grow together: verbs, and the points those verbs consume in
 * order. Lines and curves first see to it that a contour is open, for which contourStart remembers
 * where the latest one began. Arcs become cubic curves, so readers of the path need no verb of
 * their own for them.
 */
#include "Platform/Graphics/Path.h"

#include <cmath>
#include <numbers>

namespace Platform::Graphics {

// After a Close the next contour gets a Move of its own, back to where the closed one began.
void Path::EnsureContour() {
    if (verbs.empty())
        MoveTo({});
    else if (verbs.back() == Verb::Close)
        MoveTo(contourStart);
}

void Path::MoveTo(Point point) {
    verbs.push_back(Verb::Move);
    points.push_back(point);
    contourStart = point;
}

void Path::LineTo(Point point) {
    EnsureContour();
    verbs.push_back(Verb::Line);
    points.push_back(point);
}

void Path::CubicTo(Point control1, Point control2, Point end) {
    EnsureContour();
    verbs.push_back(Verb::Cubic);
    points.insert(points.end(), {control1, control2, end});
}

void Path::Close() {
    if (!verbs.empty() && verbs.back() != Verb::Close)
        verbs.push_back(Verb::Close);
}

void Path::AddArc(const Rect& oval, float startDegrees, float sweepDegrees) {
    constexpr double radians = std::numbers::pi / 180;
    const Point centre = oval.GetCentre();
    const double rx = oval.GetWidth() / 2, ry = oval.GetHeight() / 2;
    const double sweep = std::min(std::max(double(sweepDegrees), -360.0), 360.0) * radians;
    // One curve for each started quarter turn: 270 degrees give 3, 100 give 2. The small
    // subtraction keeps rounding from splitting an exact 90 in two, and a sweep of 0 still gets
    // one piece, so the step never divides by 0.
    const int count =
        std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / (std::numbers::pi / 2) - 1e-6)));
    const double step = sweep / count, reach = 4.0 / 3.0 * std::tan(step / 4);
    const auto at = [&](double x, double y) {
        return Point{static_cast<float>(centre.x + rx * x), static_cast<float>(centre.y + ry * y)};
    };

    double angle = startDegrees * radians;
    MoveTo(at(std::cos(angle), std::sin(angle)));
    for (int i = 0; i < count; ++i) {
        const double c0 = std::cos(angle), s0 = std::sin(angle);
        angle = startDegrees * radians + (i + 1) * step;
        const double c1 = std::cos(angle), s1 = std::sin(angle);
        CubicTo(at(c0 - reach * s0, s0 + reach * c0), at(c1 + reach * s1, s1 - reach * c1), at(c1, s1));
    }
}

void Path::Append(const Path& other) {
    if (other.verbs.empty())
        return;
    const bool joins = !verbs.empty();
    if (joins)
        EnsureContour();
    const std::size_t first = verbs.size();
    verbs.insert(verbs.end(), other.verbs.begin(), other.verbs.end());
    points.insert(points.end(), other.points.begin(), other.points.end());
    // A path's first verb is a Move, which takes one point just as a Line does, so the points stay
    // in step.
    if (joins)
        verbs[first] = Verb::Line;
    // A single joined contour continues ours, and closing it must lead back to our start.
    if (!joins || std::count(other.verbs.begin(), other.verbs.end(), Verb::Move) > 1)
        contourStart = other.contourStart;
}

void Path::Clear() {
    verbs.clear();
    points.clear();
    contourStart = {};
}

Rect Path::GetBounds() const {
    if (points.empty())
        return {};
    Rect bounds{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const Point point : points)
        bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y),
                  std::max(bounds.right, point.x), std::max(bounds.bottom, point.y)};
    return bounds;
}

} // namespace Platform::Graphics
