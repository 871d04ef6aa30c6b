#include "Canvas/UI/Native/Desktop/KeyNames.h"

#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Native/Desktop/KeyCodes.h"

#include <fmt/format.h>

#include <utility>

namespace UI::Native {

namespace {

constexpr std::pair<unsigned, const char*> modifierNames[] = {{InputFlag::Control, "Super+"},
                                                              {InputFlag::Command, "Ctrl+"},
                                                              {InputFlag::Option, "Alt+"},
                                                              {InputFlag::Shift, "Shift+"}};

constexpr std::pair<unsigned, const char*> keyNames[] = {
    {8, "Backspace"},  {9, "Tab"},  {13, "Return"}, {27, "Esc"},    {32, "Space"}, {33, "Page Up"},
    {34, "Page Down"}, {35, "End"}, {36, "Home"},   {37, "Left"},   {38, "Up"},    {39, "Right"},
    {40, "Down"},      {45, "Ins"}, {46, "Del"},    {4096, "Enter"}};

constexpr unsigned firstFunctionKey = 112, lastFunctionKey = 135;

std::string GetPlainName(unsigned keyCode) {
    for (const auto& [code, name] : keyNames)
        if (code == keyCode)
            return name;
    if (keyCode >= firstFunctionKey && keyCode <= lastFunctionKey)
        return fmt::format("F{}", keyCode - firstFunctionKey + 1);
    const char16_t character = TranslateMenuKeyEquivalent(keyCode);
    return character ? std::string(1, static_cast<char>(character)) : std::string();
}

} // namespace

std::string GetKeyName(unsigned keyCode, unsigned modifiers) {
    const std::string key = GetPlainName(keyCode);
    if (key.empty())
        return key;
    std::string name;
    for (const auto& [flag, text] : modifierNames)
        if (modifiers & flag)
            name += text;
    return name + key;
}

} // namespace UI::Native
