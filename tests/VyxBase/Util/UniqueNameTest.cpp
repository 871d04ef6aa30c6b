// Numbers for copies of a name.
#include "VyxBase/Util/UniqueName.h"

#include <gtest/gtest.h>

namespace {

TEST(UniqueName, FollowsTheHighestNumber) {
    // The plain name is kept unless it is taken itself, whatever numbered copies exist. Otherwise
    // the highest number plus one follows, at least 2. The largest 64-bit number has no successor
    // and is ignored.
    const struct {
        std::vector<String> others;
        const char* expected;
    } cases[] = {
        {{}, "Hall"},
        {{"Hall 5", "hall", "Halls"}, "Hall"},
        {{"Hall"}, "Hall 2"},
        {{"Hall", "Hall 7", "Hall 2"}, "Hall 8"},
        {{"Hall", "Hall 1", "Hall -9", "Hall x", "Hall9", "Hall "}, "Hall 2"},
        {{"Hall", "Hall 9223372036854775807"}, "Hall 2"},
    };

    for (const auto& c : cases)
        EXPECT_EQ(MakeUniqueName("Hall", c.others), c.expected);
}

} // namespace
