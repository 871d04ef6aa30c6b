/*
 * Translates between characters and key codes. Both directions try letters and digits first, whose
 * codes are their capital ASCII characters, then the function keys, which lie at a fixed offset,
 * and then search the tables. The shifted table serves just the way from character to code, so the
 * way back gives the unshifted character. Neither direction keeps any state, and 0 stands for no
 * match.
 */
#include "Canvas/UI/Native/Desktop/KeyCodes.h"

#include "Canvas/UI/KeyCode.h"
#include "Platform/Window/Input.h"

namespace UI::Native {

namespace {

struct Key {
    char16_t character;
    unsigned code;
};

// Apart from letters, digits and F1 to F24.
constexpr Key keys[] = {
    {Platform::KeyCharacters::Enter, KeyCode::Enter},
    {Platform::KeyCharacters::Tab, KeyCode::Tab},
    {Platform::KeyCharacters::Return, KeyCode::Return},
    {Platform::KeyCharacters::Escape, KeyCode::Escape},
    {Platform::KeyCharacters::Backspace, KeyCode::Backspace},
    {Platform::KeyCharacters::PageUp, KeyCode::PageUp},
    {Platform::KeyCharacters::PageDown, KeyCode::PageDown},
    {Platform::KeyCharacters::End, KeyCode::End},
    {Platform::KeyCharacters::Home, KeyCode::Home},
    {Platform::KeyCharacters::Left, KeyCode::Left},
    {Platform::KeyCharacters::Up, KeyCode::Up},
    {Platform::KeyCharacters::Right, KeyCode::Right},
    {Platform::KeyCharacters::Down, KeyCode::Down},
    {Platform::KeyCharacters::Insert, KeyCode::Insert},
    {Platform::KeyCharacters::Delete, KeyCode::Delete},
    {u' ', KeyCode::Space},
    {u';', 186},
    {u'=', 187},
    {u',', 188},
    {u'-', 189},
    {u'.', 190},
    {u'/', 191},
    {u'`', 192},
    {u'[', 219},
    {u'\\', 220},
    {u']', 221},
    {u'\'', 222},
};

// Separate from keys so that menus don't find these. '+' becomes 187, but 187 turns back into '='.
// The digits' codes are their ASCII values: ')' gives 48, which is '0'.
constexpr Key shiftedKeys[] = {
    {Platform::KeyCharacters::BackTab, KeyCode::Tab},
    {u')', 48},
    {u'!', 49},
    {u'@', 50},
    {u'#', 51},
    {u'$', 52},
    {u'%', 53},
    {u'^', 54},
    {u'&', 55},
    {u'*', 56},
    {u'(', 57},
    {u':', 186},
    {u'+', 187},
    {u'<', 188},
    {u'_', 189},
    {u'>', 190},
    {u'?', 191},
    {u'~', 192},
    {u'{', 219},
    {u'|', 220},
    {u'}', 221},
    {u'"', 222},
};

// 24 codes in a row, for F1 to F24.
constexpr unsigned firstFunctionKey = 112, lastFunctionKey = 135;
// Relies on the characters of the function keys being in a row too. Adding it to 112 gives the
// character of F1, and to 114 that of F3.
constexpr unsigned functionKeyOffset = Platform::KeyCharacters::F1 - firstFunctionKey;

constexpr bool IsLetterOrDigit(unsigned code) {
    return (code >= u'A' && code <= u'Z') || (code >= u'0' && code <= u'9');
}

constexpr bool IsFunctionKey(unsigned code) { return code >= firstFunctionKey && code <= lastFunctionKey; }

} // namespace

// Both cases of a letter give the same code: 'a' is 97 and becomes 65, as 'A' is already.
unsigned TranslateKeyCode(char16_t character) {
    if (IsLetterOrDigit(character))
        return character;
    if (character >= u'a' && character <= u'z')
        return character - u'a' + u'A';
    // The subtraction is unsigned, so smaller characters are ruled out first.
    if (character >= functionKeyOffset && IsFunctionKey(character - functionKeyOffset))
        return character - functionKeyOffset;
    for (const auto& [keyCharacter, code] : keys)
        if (keyCharacter == character)
            return code;
    for (const auto& [keyCharacter, code] : shiftedKeys)
        if (keyCharacter == character)
            return code;
    return 0;
}

// Letters come back as capitals whatever was typed, and the first entry with the code wins.
char16_t TranslateMenuKeyEquivalent(unsigned keyCode) {
    if (IsLetterOrDigit(keyCode))
        return static_cast<char16_t>(keyCode);
    if (IsFunctionKey(keyCode))
        return static_cast<char16_t>(keyCode + functionKeyOffset);
    for (const auto& [character, code] : keys)
        if (code == keyCode)
            return character;
    return 0;
}

} // namespace UI::Native
