/*
 * Writes points, sizes and rectangles as numbers in a row and reads them back. The three readers
 * share ReadNumbers and differ only in how many numbers they ask for and which fields these fill,
 * in the order in which they are written. Rectangles have their own way of writing, while points
 * and sizes share WritePair.
 */
#include "Kelvane/Property/GeometryTypes.h"

#include "Kelvane/Property/NumberTypes.h"
#include "VyxBase/Util/String.h"

namespace Kelvane {

namespace {

std::string WritePair(float a, float b) { return TextForms::FromFloat(a) + " " + TextForms::FromFloat(b); }

// All or nothing: if the text can't be split or one piece isn't a number, there is no result, so
// callers never see a half-filled array.
template <std::size_t count>
std::optional<std::array<float, count>> ReadNumbers(std::string_view text) {
    const auto pieces = TextForms::SplitInto(count, text);
    if (!pieces)
        return std::nullopt;
    std::array<float, count> numbers;
    for (std::size_t i = 0; i < count; ++i) {
        const auto number = String((*pieces)[i]).ToDouble();
        if (!number)
            return std::nullopt;
        numbers[i] = static_cast<float>(*number);
    }
    return numbers;
}

} // namespace

std::string PointPropertyType::ToString(const Point& value) { return WritePair(value.x, value.y); }

std::optional<Point> PointPropertyType::FromString(std::string_view text) {
    const auto n = ReadNumbers<2>(text);
    return n ? std::optional(Point{(*n)[0], (*n)[1]}) : std::nullopt;
}

std::string SizePropertyType::ToString(const Size& value) { return WritePair(value.width, value.height); }

std::optional<Size> SizePropertyType::FromString(std::string_view text) {
    const auto n = ReadNumbers<2>(text);
    return n ? std::optional(Size{(*n)[0], (*n)[1]}) : std::nullopt;
}

std::string RectPropertyType::ToString(const Rect& value) {
    std::string text;
    // Adding 0.0 turns a negative zero into a positive one and leaves other numbers as they are.
    for (const float number : {value.x, value.y, value.width, value.height})
        text += (text.empty() ? "" : " ") + String::FromDouble(number + 0.0).GetBytes(); // no "-0.000000"
    return text;
}

std::optional<Rect> RectPropertyType::FromString(std::string_view text) {
    const auto n = ReadNumbers<4>(text);
    return n ? std::optional(Rect{(*n)[0], (*n)[1], (*n)[2], (*n)[3]}) : std::nullopt;
}

} // namespace Kelvane
