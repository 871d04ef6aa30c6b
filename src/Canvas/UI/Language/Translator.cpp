#include "Canvas/UI/Language/Translator.h"

#include <algorithm>

namespace Language {

namespace {

constexpr const char* lineBreak = "\\n";
constexpr const char* placeholder = "%1";

// Replaces the first number with the placeholder and returns the number; empty if there is none.
String TakeNumber(String& key) {
    constexpr const char* digits = "0123456789";
    const auto start = key.GetView().find_first_of(digits);
    if (start == std::string_view::npos)
        return {};
    const auto end = std::min(key.GetView().find_first_not_of(digits, start), key.GetView().size());
    const String number(key.GetView().substr(start, end - start));
    key.Remove(static_cast<unsigned>(start), number.GetLength());
    key.Insert(static_cast<unsigned>(start), placeholder);
    return number;
}

} // namespace

String Translator::Translate(const String& text, const String& context, LanguageIndex into) const {
    if (table.empty())
        return text;
    String key = text.ReplaceAll("\n", lineBreak);
    if (!context.IsEmpty())
        key += "|" + context;
    String number;
    auto entry = table.find(key);
    if (entry == table.end() && !(number = TakeNumber(key)).IsEmpty())
        entry = table.find(key);
    const auto index = static_cast<std::size_t>(into);
    if (entry == table.end() || index >= entry->second.size())
        return text;
    String translation = entry->second[index];
    if (!number.IsEmpty())
        translation = translation.ReplaceAll(placeholder, number);
    return translation.ReplaceAll(lineBreak, "\n");
}

} // namespace Language
