// Base64 and tab-separated tables, with damaged input.
#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/TabDelimitedValues.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// Builds the string from the byte range, so decoded zero bytes would not cut it short.
std::string Decode(const char* text) {
    const auto bytes = Util::Base64Decode(text);
    return {bytes.begin(), bytes.end()};
}

TEST(Base64, Encodes) {
    const auto encode = [](std::string_view text) {
        return Util::Base64Encode(std::vector<std::uint8_t>(text.begin(), text.end()));
    };
    // No bytes give an empty text, not a null one.
    EXPECT_FALSE(encode("").IsNull());
    EXPECT_EQ(encode("a"), "YQ==");
    EXPECT_EQ(encode("ab"), "YWI=");
    EXPECT_EQ(encode("abc"), "YWJj");
    // Bytes above 127 must not be taken as negative: FF FE FD becomes "//79", and the left-over 3F
    // becomes "Pw==".
    EXPECT_EQ(encode("\xFF\xFE\xFD?"), "//79Pw==");
}

// Blanks and line ends are skipped, and a last group short of four characters yields nothing, as
// with "YQ=" and "QUI". Surplus padding costs bytes: "QUI=" gives AB but "QUI==" only A, and
// "QQ===" nothing. Complete groups before it are kept.
TEST(Base64, DecodesWhatIsLeftOfDamagedText) {
    const struct {
        const char *text, *expected;
    } cases[] = {
        {"YW Jj\n", "abc"}, {"YWJj====", "abc"}, {"YQ", ""},  {"YQ=", ""},          {"QQ==", "A"},
        {"QUI=", "AB"},     {"QUI==", "A"},      {"-_", ""},  {nullptr, ""},        {"====", ""},
        {"Y=Q==", "a"},     {"QQ===", ""},       {"QUI", ""}, {"YWJjYQ==", "abca"},
    };

    for (const auto& c : cases)
        EXPECT_EQ(Decode(c.text), c.expected) << (c.text ? c.text : "null");
}

// Empty lines between records are skipped, so all four texts give the same two by two table. At
// the very start a line end is not skipped: it closes an empty first field.
TEST(TabDelimitedValues, ReadsRecordsWithAnyLineEnds) {
    for (const char* text : {"a\tb\nc\td\n", "a\tb\r\nc\td\r\n", "a\tb\n\n\nc\td", "a\tb\rc\td\r"}) {
        const auto table = Util::TabDelimitedValues::Parse(text);
        EXPECT_EQ(table.rows, 2u);
        EXPECT_EQ(table.columns, 2u);
        EXPECT_THAT(table.fields, testing::ElementsAre("a", "b", "c", "d"));
    }
    EXPECT_EQ(Util::TabDelimitedValues::Parse("").columns, 0u);
    EXPECT_THAT(Util::TabDelimitedValues::Parse("\na").fields, testing::ElementsAre("", "a"));
}

TEST(TabDelimitedValues, CountsTabsNotLines) {
    // The first line sets three columns. In later records the first two fields end only at a tab,
    // so "b\nc" is one field; the third ends only at the line end, so "d\te" keeps its tab.
    const auto table = Util::TabDelimitedValues::Parse("x\ty\tz\na\tb\nc\td\te\n");
    EXPECT_THAT(table.fields, testing::ElementsAre("x", "y", "z", "a", "b\nc", "d\te"));
    // The length is given because the literal would otherwise stop at its zero byte. That zero
    // also ends the field, and the x behind it is dropped.
    const auto withZero = Util::TabDelimitedValues::Parse(std::string_view("a\0x\tb", 5));
    EXPECT_THAT(withZero.fields, testing::ElementsAre("a", "b"));
}

TEST(TabDelimitedValues, ReportsAnIncompleteRecord) {
    const struct {
        const char *text, *message;
        // Part of the expected description: it changes when the throwing statements move within
        // the parser.
        int line;
    } cases[] = {
        {"a\tb\nc", "Expected tab, hit end of data", 60},
        {"a\tb\t", "Last record did not contain the right amount of fields", 92},
    };

    for (const auto& c : cases) {
        try {
            Util::TabDelimitedValues::Parse(c.text);
            // Reached only when Parse returns, since a missing exception would otherwise pass
            // unnoticed.
            ADD_FAILURE() << c.text;
        } catch (const Exception::Base& error) {
            EXPECT_EQ(error.GetDescription(),
                      String("Base:\n\t%1\n\tVyxBase/Util/TabDelimitedValues (%2): Thrown, GetLastError(): "
                             "0\n\nTabDelimitedValuesParse\n")
                          .Arg(c.message)
                          .Arg(String::FromInt(c.line)));
        }
    }
}

} // namespace
