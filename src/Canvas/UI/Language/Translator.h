// Turns English texts into the user's language.
#pragma once

#include "Canvas/UI/Language/LanguageIndex.h"

#include <map>
#include <vector>

namespace Language {

// [main thread]
class Translator {
public:
    // The key is the English text with line breaks written as "\n", followed by "|" and the context if there
    // is one. "%1" stands for a number, in keys and translations.
    using Table = std::map<String, std::vector<String>>;

    // The text itself when there is no translation.
    String GetLocalizedString(const String& text, const String& context = {}) const {
        return Translate(text, context, language);
    }

    String Translate(const String& text, const String& context, LanguageIndex into) const;

    LanguageIndex language = LanguageIndex::English;
    Table table;
};

} // namespace Language
