/*
 * Gives each built-in property type a name and a pair of functions, one that writes a value as
 * text and one that reads it back. Points, sizes and rectangles are converted here, as whole
 * numbers separated by commas, and a text that doesn't fit them yields an empty checked value. The
 * other conversions come from the shared property code.
 */
#include "Canvas/UI/BuiltInPropertyTypes.h"

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Property/CheckedValue.h"
#include "VyxBase/Property/Color.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/TextForms.h"
#include "VyxBase/Property/ValueRange.h"

#include <array>
#include <optional>

namespace UI {

namespace {

using namespace Util;

template <std::size_t Count>
String Write(const std::array<int, Count>& numbers) {
    String text;
    // The address tells the first number, which gets no separator, from the rest, so the loop has
    // to take references: {3, -4} becomes "3, -4".
    for (const int& number : numbers)
        text += (&number == numbers.data() ? String() : String(", ")) + serializeInt(number);
    return text;
}

// Reads exactly Count fields; an empty one is 0.
template <std::size_t Count>
std::optional<std::array<int, Count>> Read(const String& text) {
    std::vector<String> fields;
    text.Split(',', fields);
    std::array<int, Count> numbers;
    // Checked before the loop, which relies on Count fields being there. "1,2,3" is therefore no
    // point.
    if (fields.size() != Count)
        return {};
    for (std::size_t i = 0; i < Count; ++i) {
        const auto number = deserializeInt(fields[i]);
        // One unreadable field fails the whole text, so no partly filled array gets out.
        if (!number)
            return {};
        numbers[i] = *number;
    }
    return numbers;
}

String serializePoint(const Point& point) { return Write<2>({point.m_x, point.m_y}); }

checked_value<Point> deserializePoint(const String& text) {
    const auto numbers = Read<2>(text);
    return numbers ? checked_value<Point>({(*numbers)[0], (*numbers)[1]}) : checked_value<Point>();
}

String serializeSize(const Size& size) { return Write<2>({size.m_xWidth, size.m_yHeight}); }

checked_value<Size> deserializeSize(const String& text) {
    const auto numbers = Read<2>(text);
    return numbers ? checked_value<Size>({(*numbers)[0], (*numbers)[1]}) : checked_value<Size>();
}

// The last two numbers are the width and height, not the right and bottom edges, just as Rect::At
// expects them: a rectangle at (10, 20), 100 wide and 50 high, becomes "10, 20, 100, 50".
String serializeRect(const Rect& rect) {
    return Write<4>({rect.left, rect.top, rect.GetWidth(), rect.GetHeight()});
}

checked_value<Rect> deserializeRect(const String& text) {
    const auto numbers = Read<4>(text);
    if (!numbers)
        return {};
    const auto [left, top, width, height] = *numbers;
    return Rect::At(left, top, width, height);
}

} // namespace

void RegisterBuiltInPropertyTypes(PropertySerializer& serializer) {
    // T is deduced from the parameter of write, which may be a const reference. Without decay_t,
    // Point would be registered as const Point&.
    const auto add = [&]<typename T>(const char* name, String (*write)(T), auto read) {
        serializer.RegisterType<std::decay_t<T>>(name, write, read);
    };
    // Takes the same functions as add, for the plain value, and wraps them to handle a
    // checked_value of it.
    const auto addChecked = [&]<typename T>(const char* name, String (*write)(T), auto read) {
        using Value = std::decay_t<T>;
        serializer.RegisterType<checked_value<Value>>(name, serializeChecked<Value>(write),
                                                      deserializeChecked<Value>(read));
    };
    add("Int", serializeInt, deserializeInt);
    add("UInt", serializeUnsigned, deserializeUnsigned);
    add("Point", serializePoint, deserializePoint);
    add("Size", serializeSize, deserializeSize);
    add("Rect", serializeRect, deserializeRect);
    addChecked("Checked Rect", serializeRect, deserializeRect);
    add("String", serializeString, deserializeString);
    // "KeyPath", "Image" and "CommandID" use the same functions as "String"; here only the name
    // tells them apart.
    add("KeyPath", serializeString, deserializeString);
    add("Image", serializeString, deserializeString);
    add("Float", serializeFloat, deserializeFloat);
    addChecked("Checked UInt", serializeUnsigned, deserializeUnsigned);
    addChecked("Checked Int", serializeInt, deserializeInt);
    addChecked("Checked Point", serializePoint, deserializePoint);
    addChecked("Checked Float", serializeFloat, deserializeFloat);
    add("Bool", serializeBool, deserializeBool);
    add("Float Range", serializeFloatRange, deserializeFloatRange);
    add("UInt Range", serializeUnsignedRange, deserializeUnsignedRange);
    add("Color", serializeColor, deserializeColor);
    addChecked("Checked Color", serializeColor, deserializeColor);
    add("CommandID", serializeString, deserializeString);
}

} // namespace UI
