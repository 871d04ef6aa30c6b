/*
 * Checks that CopyHostText shortens text for a fixed field at whole UTF-8 characters.
 */
#include "PluginCore/HostText.h"

#include <gtest/gtest.h>

namespace {

TEST(HostText, IsNeverCutInsideACharacter) {
    // Seven bytes hold "abcdé" (4 + 2 + terminator), but "abcd€" would need eight.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"abcdef", "abcdef"}, {"abcdefg", "abcdef"}, {"abcdé", "abcdé"}, {"abcd€", "abcd"}};
    for (const auto& [text, expected] : cases) {
        char field[] = {'x', 'x', 'x', 'x', 'x', 'x', 'x'};
        CopyHostText(field, text);
        EXPECT_STREQ(field, expected);
    }
}

} // namespace
