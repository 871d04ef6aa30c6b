/*
 * Checks how number property types turn texts into values and back, largely by walking tables that
 * pair a text with its expected value. An empty optional in a table stands for a rejected text,
 * which keeps failure apart from a legitimate zero. The last test covers TextForms::TakeFloat,
 * which consumes a number from the front of a string_view and leaves the rest to its caller.
 */
#include "Kelvane/Property/NumberTypes.h"

#include <gtest/gtest.h>

#include <limits>

namespace Kelvane {

namespace {

TEST(NumberTypesTest, ReadsIntegersInBothNotations) {
    // Digits that form a decimal number are read as decimal, but 1e3 is hexadecimal here: 256 +
    // 224 + 3 = 483. Eight F digits fill all 32 bits and come out as -1.
    const std::pair<const char*, std::optional<int>> cases[] = {
        {"42", 42},   {" 42 ", 42}, {"-7", -7},   {"", 0},    {"  ", 0},    {"ff", 255},     {"1A", 26},
        {"1e3", 483}, {"0x1F", 31}, {"0X1F", {}}, {"zz", {}}, {"12.5", {}}, {"FFFFFFFF", -1}};
    for (const auto& [text, value] : cases)
        EXPECT_EQ(IntPropertyType::FromString(text), value) << text;
}

TEST(NumberTypesTest, ReadsAndWritesFloats) {
    const std::pair<const char*, std::optional<float>> read[] = {
        {"1,5", 1.5f}, {" 1.5 ", 1.5f}, {"1.5f", 1.5f}, {"1.5F", {}}, {"inf", {}}, {"", {}}};
    for (const auto& [text, value] : read)
        EXPECT_EQ(FloatPropertyType::FromString(text), value) << text;
    const std::pair<float, const char*> written[] = {
        {2, "2"}, {0.25f, "0.25"}, {1e-6f, "0"}, {-1e-6f, "-0"}, {1e20f, "100000002004087734272"}};
    for (const auto& [value, text] : written)
        EXPECT_EQ(FloatPropertyType::ToString(value), text);
}

TEST(NumberTypesTest, ReadsOneOrFourValues) {
    const std::array<float, 4> four{1, 2, 3, 4}, last{1, 2, 3, 0};
    // A part that is no number counts as 0, as in 1,2,3,x, whereas a wrong count of parts rejects
    // the text.
    const std::pair<const char*, std::optional<Float4Dim>> cases[] = {
        {"5", 5.f},       {"1, 2, 3, 4", four}, {"1 2 3 4", four}, {"1#2#3#4", four}, {"1,2", {}},
        {"1  2 3 4", {}}, {"1,2,3,x", last},    {"abc", 0.f},      {"", 0.f},         {"1,2,3,4,", {}}};
    for (const auto& [text, value] : cases)
        EXPECT_EQ(Float4DimPropertyType::FromString(text), value) << text;
    EXPECT_EQ(Float4DimPropertyType::ToString(std::array<float, 4>{1, 2.5f, 0, 10}), "1 2.5 0 10");
}

TEST(NumberTypesTest, TakesTheNumberThatATextBeginsWith) {
    const auto take = [](std::string_view text) {
        const auto number = TextForms::TakeFloat(text);
        return std::pair(number, std::string(text));
    };
    EXPECT_EQ(take("+.5px"), std::pair(std::optional(0.5f), std::string("px")));
    EXPECT_EQ(take("1e2%"), std::pair(std::optional(100.f), std::string("%")));
    // Too small a number becomes 0 and is consumed, while 1e60 is too large for a float and leaves
    // the text untouched.
    EXPECT_EQ(take("1e-60,"), std::pair(std::optional(0.f), std::string(",")));
    for (const char* text : {"", "+-1", "auto", " 1", "1e60"})
        EXPECT_EQ(take(text), std::pair(std::optional<float>(), std::string(text)));
}

} // namespace

} // namespace Kelvane
