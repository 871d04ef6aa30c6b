// The editor's own key codes, which name keys rather than characters.
#pragma once

namespace UI::Native {

// The code of the key that gives this character or one of KeyCharacters, 0 for none. Shifted characters count
// as their key. [any thread]
unsigned TranslateKeyCode(char16_t character);

// The character that a menu shows for the key, 0 for none.
char16_t TranslateMenuKeyEquivalent(unsigned keyCode);

} // namespace UI::Native
