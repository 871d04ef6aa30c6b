// Positions, sizes and rectangles of toolkit views, in fractions of a point.
#pragma once

#include "Canvas/UI/Geometry.h"

namespace Kelvane {
namespace Geometry {

template <typename T>
struct PointType {
    T x = 0;
    T y = 0;

    friend constexpr PointType operator+(PointType a, PointType b) { return {a.x + b.x, a.y + b.y}; }

    friend constexpr PointType operator-(PointType a, PointType b) { return {a.x - b.x, a.y - b.y}; }

    friend constexpr bool operator==(const PointType&, const PointType&) = default;
};

template <typename T>
struct SizeType {
    T width = 0;
    T height = 0;

    friend constexpr bool operator==(const SizeType&, const SizeType&) = default;
};

template <typename T>
struct RectType {
    T x = 0;
    T y = 0;
    T width = 0;
    T height = 0;

    static constexpr RectType At(PointType<T> origin, SizeType<T> size) {
        return {origin.x, origin.y, size.width, size.height};
    }

    constexpr PointType<T> GetOrigin() const { return {x, y}; }

    constexpr SizeType<T> GetSize() const { return {width, height}; }

    constexpr T GetRight() const { return x + width; }

    constexpr T GetBottom() const { return y + height; }

    // The same area with sizes that aren't negative.
    constexpr RectType Normalised() const {
        RectType result = *this;
        if (result.width < 0) {
            result.x += result.width;
            result.width = -result.width;
        }
        if (result.height < 0) {
            result.y += result.height;
            result.height = -result.height;
        }
        return result;
    }

    // Every edge included.
    constexpr bool Contains(PointType<T> point) const {
        return x <= point.x && point.x <= GetRight() && y <= point.y && point.y <= GetBottom();
    }

    // Narrows the rectangle to the overlap. Without one, the width or the height comes out negative.
    constexpr RectType& Intersect(const RectType& other) {
        const RectType a = Normalised(), b = other.Normalised();
        x = a.x > b.x ? a.x : b.x;
        y = a.y > b.y ? a.y : b.y;
        width = (a.GetRight() < b.GetRight() ? a.GetRight() : b.GetRight()) - x;
        height = (a.GetBottom() < b.GetBottom() ? a.GetBottom() : b.GetBottom()) - y;
        return *this;
    }

    constexpr RectType Moved(PointType<T> offset) const {
        return {x + offset.x, y + offset.y, width, height};
    }

    friend constexpr bool operator==(const RectType&, const RectType&) = default;
};

// Rounds outwards to whole points.
RectType<float> RoundOut(const RectType<float>& rect);
// The whole points that the rectangle touches, as the classic windows count them.
UI::Rect ToWindowRect(const RectType<float>& rect);
RectType<float> FromWindowRect(const UI::Rect& rect);

} // namespace Geometry

using Point = Geometry::PointType<float>;
using Size = Geometry::SizeType<float>;
using Rect = Geometry::RectType<float>;

// For views that the layout is going to place.
constexpr Rect DefaultFrame{0, 0, 100, 100};

} // namespace Kelvane
