/*
 * Takes the first of four environment variables that isn't empty, and accepts it only if it equals
 * one of the listed codes.
 */
#include "PluginCore/Editor/UILanguage.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

namespace {

// In the form "de-DE"; empty if none is set.
std::string GetPreferredLanguage() {
    for (const char* variable : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value)
            continue;
        std::string language(value);
        // Without a separator the search gives npos, and the minimum keeps the whole text.
        // "de_DE.UTF-8" ends up as "de-DE".
        language.resize(std::min(language.find_first_of(":.@"), language.size()));
        std::replace(language.begin(), language.end(), '_', '-');
        return language;
    }
    return {};
}

} // namespace

String GetSystemUILanguage() {
    constexpr std::array codes = {"en", "de", "es", "fr", "it", "ja"};
    const auto preferred = GetPreferredLanguage();
    const auto found = std::find(codes.begin(), codes.end(), preferred);
    return found != codes.end() ? *found : "en";
}
