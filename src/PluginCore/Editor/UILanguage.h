// The languages of the user interface.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <optional>

namespace UI {

// "en" is 0. Nothing for a code that isn't known; letter case makes no difference.
std::optional<std::uint32_t> GetLanguageIndex(const String& code);

} // namespace UI

// The user's first preferred language, where the help exists in it, else "en".
String GetSystemUILanguage();
