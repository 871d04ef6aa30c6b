// The text type: placeholders, numbers in both directions, null against empty, and damaged encodings.
#include "VyxBase/Util/String.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <locale>

namespace {

using testing::ElementsAre;

// Changes the decimal separator for the whole process and puts the old one back at the end of the
// scope, also when a test stops early.
struct SeparatorSetting {
    explicit SeparatorSetting(char separator) { String::DecimalSeparator = separator; }

    ~SeparatorSetting() { String::DecimalSeparator = saved; }

    // The initializer runs before the constructor's body, so it catches the separator as it was.
    const char saved = String::DecimalSeparator;
};

// The lowest number is filled first, wherever it stands, and just one place per call. A number has
// a single digit, so "%12" is "%1" followed by a 2. A percent sign cannot be escaped, and a text
// without a placeholder gets the argument at its end.
TEST(String, ArgFillsTheFirstOfTheLowestPlaceholder) {
    const struct {
        const char *format, *argument, *expected;
    } cases[] = {
        {"%1 of %2", "3", "3 of %2"},
        {"%2 then %1", "a", "%2 then a"},
        {"%1 and %1", "x", "x and %1"},
        {"100%", "x", "100%x"},
        {"%%1", "x", "%x"},
        {"%0%9", "x", "x%9"},
        {"%12", "a", "a2"},
        {"%", "x", "%x"},
        {nullptr, "x", "x"},
        {"", "x", "x"},
        {"%1", "", ""},
    };

    for (const auto& c : cases)
        EXPECT_EQ(String(c.format).Arg(c.argument), c.expected) << c.format;
    // An empty argument leaves a null text null, but filling a placeholder with a null text gives
    // an empty one.
    EXPECT_TRUE(String().Arg("").IsNull());
    EXPECT_FALSE(String("%1").Arg(String()).IsNull());
}

TEST(String, IntegersToText) {
    EXPECT_EQ(String::FromInt(0), "0");
    EXPECT_EQ(String::FromInt(255, 16), "FF");
    // A base that is not supported falls back to 10.
    EXPECT_EQ(String::FromInt(12, 37), "12");
    // The width counts digits without the sign: three digits for 5 give "005", with the minus
    // before them.
    EXPECT_EQ(String::FromInt(-5, 10, 3), "-005");
    EXPECT_EQ(String::FromInt(std::numeric_limits<int>::min(), 10, 10), "-2147483648");
    EXPECT_EQ(String::FromUnsigned(5, 2, 8), "00000101");
    EXPECT_EQ(String::FromInt64(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
    // In base 16 a negative number appears as its 64 bits, so -1 is sixteen times F.
    EXPECT_EQ(String::FromInt64(-1, 16), "FFFFFFFFFFFFFFFF");
    // Base 8 is not taken here, and the value comes out in decimal.
    EXPECT_EQ(String::FromUInt64(~0ull, 8), "18446744073709551615");
}

TEST(String, RealNumbersToText) {
    const SeparatorSetting point('.');

    // A result that rounds to zero loses its minus sign, and an unknown format letter is accepted.
    // Without a precision, one third shows six decimals.
    const struct {
        double value;
        std::optional<unsigned> precision;
        char format;
        const char* expected;
    } cases[] = {
        {1.5, 2, 'f', "1.50"},
        {-0.001, 2, 'f', "0.00"},
        {-0.5, 0, 'f', "0"},
        {-0.5, 1, 'f', "-0.5"},
        {1.0 / 3, {}, 'x', "0.333333"},
        {1e-7, {}, 'g', "1e-07"},
        {1e100, 3, 'E', "1.000E+100"},
        {-std::numeric_limits<double>::infinity(), 2, 'f', "-inf"},
    };

    for (const auto& c : cases)
        EXPECT_EQ(String::FromDouble(c.value, c.precision, c.format), c.expected);
    // The precision is limited to 99: one digit, the separator and 99 decimals make 101
    // characters.
    EXPECT_EQ(String::FromDouble(1, 150).GetLength(), 101u);
    // The largest double has 309 digits before the separator; with sign, separator and 99 decimals
    // that makes 410 characters, which must not be cut.
    EXPECT_GT(String::FromDouble(-std::numeric_limits<double>::max(), 99).GetLength(), 400u);

    // Destroyed before "point", so the separator goes back to a period and then to what it was
    // before the test.
    const SeparatorSetting comma(',');
    EXPECT_EQ(String::FromDouble(1.5, 2), "1,50");
    EXPECT_EQ(String("1,5").ToDouble(), 1.5);
}

TEST(String, ParsesIntegers) {
    EXPECT_EQ(String(" 42 ").ToInt(), 42);
    EXPECT_EQ(String("+7").ToUnsigned(), 7u);
    EXPECT_EQ(String("-7").ToInt(), -7);
    EXPECT_EQ(String("-2147483648").ToInt(), std::numeric_limits<int>::min());
    EXPECT_EQ(String("4294967295").ToUnsigned(), 4294967295u);
    EXPECT_EQ(String("-9223372036854775808").ToInt64(), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(String("fF").ToInt(16), 255);
    // Full-width digits count as digits, and the next line uses the typographic minus sign instead
    // of the hyphen.
    EXPECT_EQ(String("１２").ToInt(), 12);
    EXPECT_EQ(String("−3").ToInt(), -3);
    // The whole text must be a number within range. 2147483648 is one more than an int can hold.
    for (const char* text : {"", " ", "-", "12a", "1 2", "2147483648", "1.0", "--1", "9999999999999", "\xFF"})
        EXPECT_FALSE(String(text).ToInt()) << text;
    // 4294967296 is 2 to the power of 32 and the next value ten times that. Both would wrap around
    // to 0 in 32 bits, so the overflow has to be noticed before it happens.
    for (const char* text : {"-7", "4294967296", "42949672960"})
        EXPECT_FALSE(String(text).ToUnsigned()) << text;
    EXPECT_FALSE(String("9223372036854775808").ToInt64());
    // 2 to the power of 64 would wrap to 0 even in 64 bits.
    EXPECT_FALSE(String("18446744073709551616").ToInt64());
    EXPECT_FALSE(String().ToInt());
}

TEST(String, ParsesRealNumbersAndBools) {
    EXPECT_EQ(String("1,5").ToDouble(), 1.5);
    EXPECT_EQ(String("1.5e3").ToDouble(), 1500);
    EXPECT_EQ(String(" 2.5 ").ToDouble(), 2.5);
    EXPECT_EQ(String("2．5").ToDouble(), 2.5);
    // Spaces alone give 0, whereas the empty text below gives no number.
    EXPECT_EQ(String("  ").ToDouble(), 0.0);
    for (const char* text : {"", "1,000.5", "abc", "12\xFF", "1 dB"})
        EXPECT_FALSE(String(text).ToDouble()) << text;
    EXPECT_EQ(String("TRUE").ToBool(), true);
    EXPECT_EQ(String("False").ToBool(), false);
    EXPECT_EQ(String("1").ToBool(), true);
    // Unlike numbers, a bool may not have spaces around it.
    EXPECT_FALSE(String(" 1").ToBool());
    EXPECT_FALSE(String("yes").ToBool());
}

TEST(String, NullIsNotEmpty) {
    String text;
    // Adding an empty text does not turn a null one into an empty one.
    text += "";
    EXPECT_TRUE(text.IsNull());
    EXPECT_TRUE((String() + String()).IsNull());
    EXPECT_FALSE((String() + "a").IsNull());
    EXPECT_TRUE(String("abc").Mid(3).IsNull());
    // Left() and Right() of a null text are empty but not null, while Mid() at the very end of a
    // text gives null.
    EXPECT_FALSE(String().Left(2).IsNull());
    EXPECT_FALSE(String().Right(2).IsNull());
    // Replacing everything away gives null; a text that was empty beforehand stays as it was.
    EXPECT_TRUE(String("aa").ReplaceAll("a", "").IsNull());
    EXPECT_FALSE(String("").ReplaceAll("a", "").IsNull());
    EXPECT_TRUE(String::Join(",", {}).IsNull());
    EXPECT_FALSE(String().Replace('a', 'b').IsNull());
    EXPECT_FALSE(String("  ").Trimmed().IsNull());
    // Null and empty differ in IsNull() alone: they compare as equal, and neither sorts before the
    // other.
    EXPECT_EQ(String(), "");
    EXPECT_FALSE(String() < String("") || String("") < String());
}

TEST(String, SplitsAndJoins) {
    std::vector<String> pieces;
    String("a,b,,c").Split(',', pieces);
    EXPECT_THAT(pieces, ElementsAre(String("a"), String("b"), String(""), String("c")));
    EXPECT_EQ(String::Join(", ", pieces), "a, b, , c");
    String("a,").Split(',', pieces);
    ASSERT_EQ(pieces.size(), 2u);
    // A separator at the end yields one more piece, which is null.
    EXPECT_TRUE(pieces[1].IsNull());
    // The text being split is an element of the vector that receives the pieces, so it must not be
    // cleared before it has been read.
    pieces[0].Split(',', pieces);
    EXPECT_THAT(pieces, ElementsAre(String("a")));
    String().Split(',', pieces);
    ASSERT_EQ(pieces.size(), 1u);
    EXPECT_TRUE(pieces[0].IsNull());
}

TEST(String, Searches) {
    const String text = "One two One";
    EXPECT_EQ(text.FindChar('o'), 6u);
    EXPECT_EQ(text.FindChar('o', 0, false), 0u);
    // The text has 11 characters, so position 11 lies past the last one. From there not even the
    // empty text is found.
    EXPECT_FALSE(text.FindChar('O', 11));
    EXPECT_EQ(text.FindLastChar('O'), 8u);
    // The search runs backwards from position 7, so the "O" at 8 is left out.
    EXPECT_EQ(text.FindLastChar('O', 7), 0u);
    EXPECT_FALSE(text.FindLastChar('O', 11));
    EXPECT_EQ(text.Find("One", 1), 8u);
    EXPECT_EQ(text.Find("TWO", 0, false), 4u);
    EXPECT_EQ(text.Find("", 4), 4u);
    EXPECT_FALSE(text.Find("", 11));
    EXPECT_FALSE(text.Find("Onetwo"));
    EXPECT_TRUE(text.StartsWith("one", false));
    EXPECT_FALSE(text.StartsWith("one"));
    EXPECT_TRUE(text.EndsWith(" One"));
    EXPECT_FALSE(text.EndsWith("more than the text"));
}

TEST(String, ChangesText) {
    EXPECT_EQ(String("  à \t b\n").Trimmed(), "à \t b");
    EXPECT_EQ(String("  à \t b\n").Simplified(), "à b");
    // Letters outside ASCII keep their case.
    EXPECT_EQ(String("ÀBC").ToLower(), "Àbc");
    EXPECT_EQ(String("aXbXX").ReplaceAll("X", "--"), "a--b----");
    // Matches are taken from the left without overlap: the first two letters become "b" and the
    // third remains.
    EXPECT_EQ(String("aaa").ReplaceAll("aa", "b"), "ba");
    // The second argument stands for a space. Other characters are encoded byte by byte, so "é"
    // becomes two codes.
    EXPECT_EQ(String::UrlEncode("a b/é\x05", "+"), "a+b%2F%C3%A9%05");

    String text = "abc";
    text.Insert(1, "--");
    EXPECT_EQ(text, "a--bc");
    // A position past the end appends.
    text.Insert(99, "!");
    EXPECT_EQ(text, "a--bc!");
    text.Remove(1, 2);
    EXPECT_EQ(text, "abc!");
    text.Remove(3);
    // Position 3 is now the end of the text, and removing there changes nothing.
    text.Remove(3);
    EXPECT_EQ(text, "abc");
}

TEST(String, TruncateLeavesNoCutCharacter) {
    const auto truncated = [](const char* text, unsigned length) {
        String copy = text;
        // With true the result has exactly the requested number of bytes. A character that would
        // be cut is dropped whole and zero bytes fill the gap: "a€" has 4 bytes, so 3 leave "a"
        // and two zeros.
        copy.Truncate(length, true);
        return copy.GetBytes();
    };
    EXPECT_EQ(truncated("é", 1), std::string(1, '\0'));
    EXPECT_EQ(truncated("aé", 3), "aé");
    EXPECT_EQ(truncated("a€", 3), std::string("a\0\0", 3));
    EXPECT_EQ(truncated("ab", 3), std::string("ab\0", 3));
}

TEST(String, OtherEncodings) {
    EXPECT_EQ(String::FromUTF16(u"é€\U0001F3B5"), "é€\U0001F3B5");
    EXPECT_EQ(String::FromWide(U"é\U0001F3B5"), "é\U0001F3B5");
    EXPECT_EQ(String::FromUTF16(u"é", String::Encoding::MacRoman), "\x8E");
    // The converted text carries a closing zero, so even a null text gives one element.
    EXPECT_THAT(String("\x8E").ToUTF16(String::Encoding::MacRoman), ElementsAre(u'é', u'\0'));
    EXPECT_THAT(String("\U0001F3B5").ToUTF16(), ElementsAre(0xD83C, 0xDFB5, 0));
    EXPECT_THAT(String().ToUTF16(), ElementsAre(0));
    EXPECT_TRUE(String::FromUTF16(nullptr).IsNull());
    // A stray byte, an unfinished character, an overlong zero, a surrogate and a code above
    // U+10FFFF are all refused. The result then lacks even the closing zero, which sets it apart
    // from an empty text.
    for (const char* damaged : {"\xFF", "\xC3", "\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE2\x82"})
        EXPECT_TRUE(String(damaged).ToUTF16().empty());
    // The first half of a surrogate pair without the second spoils the whole text, and the result
    // is empty but not null.
    const char16_t lone[] = {'a', 0xD83C, 0};
    EXPECT_EQ(String::FromUTF16(lone), "");
    EXPECT_FALSE(String::FromUTF16(lone).IsNull());
    // 99999 characters are the most that is converted; one more gives an empty text.
    EXPECT_EQ(String::FromWide(std::u32string(99999, U'a').c_str()).GetLength(), 99999u);
    EXPECT_EQ(String::FromWide(std::u32string(100000, U'a').c_str()), "");
}

TEST(String, CategoriesOfLatin1) {
    // The table is indexed by character code, so "é" stands at 0xE9.
    EXPECT_EQ(String::CharCategoryTable[u'7'], 4);
    EXPECT_EQ(String::CharCategoryTable[0xA0], 7);
    EXPECT_EQ(String::CharCategoryTable[0xAD], 21);
    EXPECT_EQ(String::CharCategoryTable[0xB6], 30);
    EXPECT_EQ(String::CharCategoryTable[u'é'], 16);
}

} // namespace
