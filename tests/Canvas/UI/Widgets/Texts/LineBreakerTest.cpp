/*
 * Checks the splitting of text into lines and the search for the longest start that fits. Both
 * take the measuring from outside, so a made-up font of constant width replaces a real one.
 * Lengths are in bytes, but cuts may fall between whole UTF-8 characters only.
 */
#include "Canvas/UI/Widgets/Texts/LineBreaker.h"

#include "Platform/Base/Text.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace UI;

// Every character is 10 wide.
int Measure(std::string_view text) {
    // Counts the bytes that start a UTF-8 character; continuation bytes have 10 as their top bits.
    return 10 * int(std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

TEST(LineBreakerTest, WrapsAtBlanksAndIndentsAfterTabs) {
    struct Case {
        const char* text;
        std::optional<int> width;
        const char* lines; // with their offsets
    };

    // A final line feed gives an empty last line, and a line takes at least one character even if
    // that is too wide. After a tab, wrapped lines start below the text behind it: "1. " is 30
    // wide. The blank before "abcd" uses up room but is not kept.
    for (const auto& [text, width, lines] : {
             Case{"", 50, "0:|"},
             Case{"one\ntwo\n", 50, "0:one|0:two|0:|"},
             Case{"one two", 70, "0:one two|"},
             Case{"one two", 60, "0:one|0:two|"},
             Case{"one two", {}, "0:one two|"},
             Case{"abcdefgh", 30, "0:abc|0:def|0:gh|"},
             Case{"äöüäö", 20, "0:äö|0:üä|0:ö|"},
             Case{"日本", 5, "0:日|0:本|"},
             Case{"1. \tone two three\nnext", 80, "0:1. one|30:two|30:three|0:next|"},
             Case{" abcd", 30, "0:ab|0:cd|"},
         }) {
        std::string found;
        for (const auto& line : BreakLines(text, width, Measure))
            found += std::to_string(line.offset) + ":" + line.text.GetBytes() + "|";
        EXPECT_EQ(found, lines);
    }
}

TEST(LineBreakerTest, FindsTheLongestStartThatFits) {
    const std::string text = "aäbc日de";
    // The text has seven characters, so room 8 asks for more than there is. Room 2 means 3 bytes,
    // since "ä" takes two.
    for (int room = 0; room <= 8; ++room) {
        const auto fits = [&](std::string_view start) { return Measure(start) <= 10 * room; };
        std::size_t expected = 0;
        for (int i = 0; i < room; ++i)
            expected = Platform::GetCharacterEnd(text, expected);
        EXPECT_EQ(GetFittingLength(text, fits), expected) << room;
    }
}

} // namespace
