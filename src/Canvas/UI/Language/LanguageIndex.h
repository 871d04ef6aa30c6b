// The languages that texts can be translated into.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>

namespace Language {

// Also the position of a translation in its list.
enum class LanguageIndex : std::uint32_t {
    English,
    Japanese,
    German,
    French,
    Italian,
    Spanish,
    Korean,
    None
};

// By a code such as "de"; letter case makes no difference. None for every other text.
LanguageIndex GetLanguageIndex(const String& code);

} // namespace Language
