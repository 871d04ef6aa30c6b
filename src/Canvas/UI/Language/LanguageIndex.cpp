#include "Canvas/UI/Language/LanguageIndex.h"

#include <algorithm>
#include <array>

namespace Language {

LanguageIndex GetLanguageIndex(const String& code) {
    constexpr std::array codes = {"en", "ja", "de", "fr", "it", "es", "ko"}; // by index
    const auto found = std::find(codes.begin(), codes.end(), code.ToLower());
    return static_cast<LanguageIndex>(found - codes.begin());
}

} // namespace Language
