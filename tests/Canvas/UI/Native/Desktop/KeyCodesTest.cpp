/*
 * Checks that key codes follow the key rather than the character typed with it, that menu
 * equivalents lead back to the same code, and how keys are written in menus.
 */
#include "Canvas/UI/Native/Desktop/KeyCodes.h"

#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Native/Desktop/KeyNames.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

namespace UI::Native {
namespace {

TEST(KeyCodes, NameKeysRatherThanCharacters) {
    // Shifted characters share the code of their key, and characters without a key give 0.
    const std::pair<char16_t, unsigned> cases[] = {
        {u'a', 65},    {u'A', 65},    {u';', 186},   {u':', 186},  {u'!', 49},   {u'@', 50},  {u'"', 222},
        {0x7F, 8},     {0xF728, 46},  {0xF710, 124}, {0xF746, 45}, {0xF703, 39}, {0x19, 9},   {0x03, 4096},
        {0xF704, 112}, {0xF71B, 135}, {0x08, 0},     {0x0A, 0},    {0, 0},       {0xF71C, 0}, {0x20AC, 0}};
    for (const auto& [character, code] : cases)
        EXPECT_EQ(TranslateKeyCode(character), code) << unsigned(character);

    unsigned keys = 0;
    // Goes well past the codes above, so that a surplus key would show in the count. Function keys
    // run from 112 to 135, which makes the 24 in the sum; 136 has no equivalent.
    for (unsigned code = 1; code < 5000; ++code)
        if (const char16_t character = TranslateMenuKeyEquivalent(code)) {
            ++keys;
            EXPECT_EQ(TranslateKeyCode(character), code);
        }
    EXPECT_EQ(keys, 10u + 26 + 24 + 16 + 11);
    EXPECT_EQ(TranslateMenuKeyEquivalent(136), 0);
}

TEST(KeyCodes, HaveNamesInMenus) {
    EXPECT_EQ(GetKeyName('S', InputFlag::Command | InputFlag::Shift), "Ctrl+Shift+S");
    EXPECT_EQ(GetKeyName(46, 0), "Del");
    EXPECT_EQ(GetKeyName(123, InputFlag::Option), "Alt+F12");
    EXPECT_EQ(GetKeyName(188, InputFlag::Command), "Ctrl+,");
    EXPECT_EQ(GetKeyName(0, InputFlag::Command), "");
    EXPECT_EQ(GetKeyName(999, InputFlag::Command), "");
}

} // namespace
} // namespace UI::Native
