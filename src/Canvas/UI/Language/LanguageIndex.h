// The languages that texts can be translated into.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>

namespace Language {

// Each value is also the position of that language in a list of translations.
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

// Finds a language by its code, such as "de", in upper or lower case. None for any other text.
LanguageIndex GetLanguageIndex(const String& code);

} // namespace Language
