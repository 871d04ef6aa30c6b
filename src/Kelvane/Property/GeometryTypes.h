// Points, sizes and rectangles as properties: their numbers with spaces between.
#pragma once

#include "Kelvane/Geometry.h"
#include "Kelvane/Property/PropertyType.h"

#include <string>
#include <string_view>

namespace Kelvane {

struct PointPropertyType : PlainType<PointPropertyType, Point> {
    static std::string Key() { return "Kelvane::Point"; }

    static std::string ToString(const Point& value);
    static std::optional<Point> FromString(std::string_view text);
};

struct SizePropertyType : PlainType<SizePropertyType, Size> {
    static std::string Key() { return "Kelvane::Size"; }

    static std::string ToString(const Size& value);
    static std::optional<Size> FromString(std::string_view text);
};

// Unlike the others it is written with six decimals and the decimal mark of the user's locale.
struct RectPropertyType : PlainType<RectPropertyType, Rect> {
    static std::string Key() { return "Kelvane::Rect"; }

    static std::string ToString(const Rect& value);
    static std::optional<Rect> FromString(std::string_view text);
};

} // namespace Kelvane
