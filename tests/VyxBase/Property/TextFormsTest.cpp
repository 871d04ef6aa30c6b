/*
 * Reads texts into values and writes them back, so that one table shows both which spellings are
 * accepted and which single form comes out. Rewrite joins a reader and a writer into one function
 * from text to text, and the table runs many kinds of value through such functions. The last
 * checks run with a comma as decimal separator, a setting shared by the whole process.
 */
#include "VyxBase/Property/TextForms.h"

#include "VyxBase/Property/CheckedValue.h"
#include "VyxBase/Property/Color.h"
#include "VyxBase/Property/ValueRange.h"

#include <gtest/gtest.h>

#include <functional>

namespace Util {

namespace {

// What a text is written as after it was read; "-" when it is rejected.
template <typename Value>
std::function<std::string(const char*)> Rewrite(std::function<checked_value<Value>(const String&)> read,
                                                std::function<String(const Value&)> write) {
    // Captures by copy, since the returned function is used after both parameters are gone.
    return [=](const char* text) {
        const auto value = read(text);
        return value ? write(value.Get()).GetBytes() : "-";
    };
}

// The separator is static, so without the reset in the destructor later tests would write numbers
// with a comma.
struct LocaleWithComma {
    LocaleWithComma() { String::DecimalSeparator = ','; }

    ~LocaleWithComma() { String::DecimalSeparator = '.'; }
};

TEST(TextForms, AreReadAndWrittenAgain) {
    const auto integer = Rewrite<int>(deserializeInt, serializeInt);
    const auto natural = Rewrite<unsigned>(deserializeUnsigned, serializeUnsigned);
    const auto number = Rewrite<float>(deserializeFloat, serializeFloat);
    const auto truth = Rewrite<bool>(deserializeBool, serializeBool);
    const auto text = Rewrite<String>(deserializeString, serializeString);
    const auto numbers = Rewrite<value_range<float>>(deserializeFloatRange, serializeFloatRange);
    const auto naturals = Rewrite<value_range<unsigned>>(deserializeUnsignedRange, serializeUnsignedRange);
    const auto color = Rewrite<unsigned>(deserializeColor, serializeColor);
    const auto maybe = Rewrite<checked_value<int>>(deserializeChecked<int>(deserializeInt),
                                                   serializeChecked<int>(serializeInt));

    const struct {
        // A reference to one of the functions above, which have to outlive the table.
        const std::function<std::string(const char*)>& rewrite;
        const char* read;
        const char* written;
    } cases[] = {
        {integer, " +17 ", "17"},
        {integer, "-2147483648", "-2147483648"},
        {integer, "2147483648", "-"},
        {integer, "", "0"},
        {integer, "  ", "-"},
        {integer, "1.0", "-"},
        {natural, "4294967295", "4294967295"},
        {natural, "-7", "-"},
        {natural, "", "-"},
        {number, "1,2345678", "1.234568"},
        {number, "-0", "0.000000"},
        {number, "1e3", "1000.000000"},
        {number, "", "-"},
        {truth, "FALSE", "false"},
        {truth, "1", "-"},
        {truth, " true", "-"},
        {text, " invalid, \"x\" ", " invalid, \"x\" "},
        {numbers, "2, -1.5", "-1.500000, 2.000000"},
        {numbers, "1, 2,", "-"},
        {naturals, " 16 ,1", "1, 16"},
        {naturals, "-1, 5", "-"},
        {color, "  #00ff00  ", "00FF00"},
        {color, "ff0000.80", "FF0000.80"},
        {color, "0000FFx00", "0000FF.00"},
        {color, "FF+F00", "FF0F00"},
        {color, "##FF0000", "-"},
        {color, "#fff", "-"},
        {color, "FF0000.8G", "-"},
        {maybe, "invalid", "invalid"},
        {maybe, "Invalid", "invalid"},
        {maybe, "0", "0"},
    };

    // An empty text reads as 0 for int, yet is rejected for unsigned and float. Range ends are put
    // in order, so "2, -1.5" comes back with -1.5 first. In "FF+F00" the pair "+F" reads as 0F.
    for (const auto& [rewrite, read, written] : cases)
        EXPECT_EQ(rewrite(read), written) << "'" << read << "'";
    // The highest byte, 80, is the part written behind the dot; the lower three, FF0000, come
    // first.
    EXPECT_EQ(ColorToHexString(0x80FF0000, true), "#FF0000.80");

    const LocaleWithComma locale;
    // The dot is still read while the comma is written; likewise "1,2345678" was read above while
    // the dot was set.
    EXPECT_EQ(number("0.5"), "0,500000");
    EXPECT_EQ(number("0,500000"), "0,500000");
    // A range keeps the dot under this setting, because the comma already parts its two ends;
    // written with commas it could not be read back.
    EXPECT_EQ(numbers(numbers("0.5, 1").c_str()), "0.500000, 1.000000");
}

} // namespace

} // namespace Util
