/*
 * Pins down how a console line is split into arguments and how a number is read from text, with an
 * empty optional as the result for input that is refused.
 */
#include "Canvas/UI/Console/Tokenize.h"

#include <gtest/gtest.h>

namespace ConsoleCommand {

namespace {

TEST(Tokenize, HonoursQuotesAndEscapes) {
    using Arguments = std::vector<std::string>;
    // Braces alone mean an empty optional, so the text is refused, while Arguments{} is a success
    // without arguments. A quote counts only at the start of an argument and must be followed by a
    // space or the end.
    const std::pair<const char*, std::optional<Arguments>> cases[] = {
        {"", Arguments{}},
        {"   ", Arguments{""}},
        {"  a b  c  ", Arguments{"a", "b", "c"}},
        {"a\tb", Arguments{"a\tb"}},
        {R"("a b" 'c "d')", Arguments{"a b", R"(c "d)"}},
        {"'' x", Arguments{"", "x"}},
        {R"("a"b)", {}},
        {"''''", {}},
        {R"(x "ab)", {}},
        {R"(a"b c")", Arguments{R"(a"b)", R"(c")"}},
        {R"(a\ b)", Arguments{"a b"}},
        {R"(a\ )", Arguments{"a "}},
        {R"("a \"b\" c")", Arguments{R"(a "b" c)"}},
        {R"(\"a b\")", Arguments{R"("a)", R"(b")"}},
        {R"(a\\b)", Arguments{R"(a\b)"}},
        {R"(a\\\b)", Arguments{R"(a\b)"}},
        {R"(a\)", Arguments{R"(a\)"}},
        {R"("x\\")", {}},
        {R"("a\\" b")", Arguments{R"(a\" b)"}},
    };
    for (const auto& [text, arguments] : cases)
        EXPECT_EQ(Tokenize(text), arguments) << text;
}

TEST(Tokenize, NumbersAreNumbers) {
    EXPECT_EQ(ReadNumber("1,5"), 1.5);
    // The whole text must be a number; a readable beginning is not enough.
    EXPECT_EQ(ReadNumber("3.3abc"), std::nullopt);
    EXPECT_EQ(ReadNumber("nan"), std::nullopt);
    EXPECT_GT(ReadNumber("inf").value_or(0), 1e300);
}

} // namespace

} // namespace ConsoleCommand
