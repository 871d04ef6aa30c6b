/*
 * Checks that text is cut only between whole UTF-8 characters. A table pairs each text with the
 * byte offsets where its characters end. Walking forward, walking backward and shortening to each
 * length must all agree with it.
 */
#include "Platform/Base/Text.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

using namespace Platform;
using testing::ElementsAreArray;

TEST(Text, IsCutBetweenCharactersOnly) {
    struct Case {
        std::string_view text;
        std::vector<std::size_t> ends;
    };

    const Case cases[] = {
        {"", {}},
        {"ab", {1, 2}},
        {"é€😀a", {2, 5, 9, 10}},
        {"\x80\x80"
         "a\x80",
         {2, 4}},              // stray bytes
        {"a\xE2\x82", {1, 3}}, // cut off
        {"\xC3\xC3z", {1, 2, 3}},
    };
    for (const auto& [text, ends] : cases) {
        std::vector<std::size_t> forward, backward;
        for (std::size_t place = 0; place < text.size();)
            forward.push_back(place = GetCharacterEnd(text, place));
        // Starts at the full size and stops before 0, so it gathers ends, not starts, last one
        // first.
        for (std::size_t place = text.size(); place > 0; place = GetPreviousCharacter(text, place))
            backward.insert(backward.begin(), place);
        EXPECT_THAT(forward, ElementsAreArray(ends)) << text;
        EXPECT_THAT(backward, ElementsAreArray(ends)) << text;

        for (std::size_t room = 0; room <= text.size() + 1; ++room) {
            std::size_t fitting = 0;
            for (const auto end : ends)
                fitting = end <= room ? end : fitting;
            // For "é€😀a" and a room of 8 bytes, 5 fit, because the emoji ends only at 9.
            EXPECT_EQ(Shorten(text, room), text.substr(0, fitting)) << text << " in " << room;
        }
    }
}

TEST(Text, LosesNothingBehindADamagedCharacter) {
    std::string_view text = "\xE2\x82z";
    EXPECT_EQ(TakeCodePoint(text), U'\uFFFD');
    EXPECT_EQ(text, "z");
}

} // namespace
