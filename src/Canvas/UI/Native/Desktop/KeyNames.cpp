/*
 * Builds the text of a shortcut from a key code and modifier flags. The key's own name comes from
 * a table, from its function key number or from its menu character, and the prefixes of the
 * modifiers are put before it.
 */
#include "Canvas/UI/Native/Desktop/KeyNames.h"

#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/Desktop/KeyCodes.h"

#include <fmt/format.h>

#include <utility>

namespace UI::Native {

namespace {

// The order here is the order in the text, whatever the order of the bits. Command gives "Ctrl+",
// while Control gives "Super+".
constexpr std::pair<unsigned, const char*> modifierNames[] = {{InputFlag::Control, "Super+"},
                                                              {InputFlag::Command, "Ctrl+"},
                                                              {InputFlag::Option, "Alt+"},
                                                              {InputFlag::Shift, "Shift+"}};

constexpr std::pair<unsigned, const char*> keyNames[] = {
    {KeyCode::Backspace, "Backspace"}, {KeyCode::Tab, "Tab"},     {KeyCode::Return, "Return"},
    {KeyCode::Escape, "Esc"},          {KeyCode::Space, "Space"}, {KeyCode::PageUp, "Page Up"},
    {KeyCode::PageDown, "Page Down"},  {KeyCode::End, "End"},     {KeyCode::Home, "Home"},
    {KeyCode::Left, "Left"},           {KeyCode::Up, "Up"},       {KeyCode::Right, "Right"},
    {KeyCode::Down, "Down"},           {KeyCode::Insert, "Ins"},  {KeyCode::Delete, "Del"},
    {KeyCode::Enter, "Enter"}};

// The table goes first, since the menu characters of most of its keys can't be printed.
std::string GetPlainName(unsigned keyCode) {
    for (const auto& [code, name] : keyNames)
        if (code == keyCode)
            return name;
    // Counts from one: four codes after F1 gives "F5".
    if (keyCode >= KeyCode::F1 && keyCode <= KeyCode::F24)
        return fmt::format("F{}", keyCode - KeyCode::F1 + 1);
    const char16_t character = TranslateMenuKeyEquivalent(keyCode);
    // Narrowing to char loses nothing, because the characters left at this point are ASCII. A new
    // key with another character needs an entry in keyNames.
    return character ? std::string(1, static_cast<char>(character)) : std::string();
}

} // namespace

std::string GetKeyName(unsigned keyCode, unsigned modifiers) {
    const std::string key = GetPlainName(keyCode);
    // Modifiers without a known key give no text, rather than a bare "Ctrl+".
    if (key.empty())
        return key;
    std::string name;
    for (const auto& [flag, text] : modifierNames)
        if (modifiers & flag)
            name += text;
    return name + key;
}

} // namespace UI::Native
