/*
 * Writes a typeface as one line of text and reads it back: first the style words, then the size in
 * points, then the families in order. Reading shortens a string_view from the front. The size and
 * at least one family are required, while an unreadable rest after the first family is dropped.
 * The helpers for writing and reading names share one rule for which characters need quotes.
 */
#include "Kelvane/Property/FontType.h"

#include "Kelvane/Property/NumberTypes.h"
#include "Platform/Base/Text.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kelvane {

using Platform::Take;
using TextForms::SkipBlanks;

namespace {

const RegisterPropertyTypes<FontPropertyType, OptionalProperty<FontPropertyType>> registration;

constexpr std::pair<std::string_view, GenericFamily> genericFamilies[] = {
    {"serif", GenericFamily::Serif},
    {"sans-serif", GenericFamily::SansSerif},
    {"monospace", GenericFamily::Monospace},
};

constexpr bool IsLetterOrDigit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

std::string WriteName(const std::string& name) {
    return std::ranges::all_of(name, IsLetterOrDigit) ? name : '"' + name + '"';
}

struct FamilyWriter {
    std::string operator()(GenericFamily family) const {
        for (const auto& [name, value] : genericFamilies)
            if (value == family)
                return std::string(name);
        // Reached only by a value that has no entry in the table; the text then shows its number.
        return fmt::format("[Unknown FontType: {}]", static_cast<int>(family));
    }

    std::string operator()(const std::string& name) const { return WriteName(name); }

    std::string operator()(const FontResource& resource) const { return WriteName(resource.name); }
};

// Nothing for an empty name, and for one whose quotes aren't closed.
std::optional<std::string> TakeName(std::string_view& text) {
    const bool quoted = text.starts_with('"');
    const auto start = text.begin() + (quoted ? 1 : 0);
    // The end is the closing quote or the first character that isn't a letter or digit. For "Open
    // Sans" in quotes the start is 1 and the end is 10, and 11 characters are removed so that the
    // closing quote goes too.
    const auto end =
        quoted ? std::find(start, text.end(), '"') : std::find_if_not(start, text.end(), IsLetterOrDigit);
    if (start == end || (quoted && end == text.end()))
        return std::nullopt;
    std::string name(start, end);
    text.remove_prefix(static_cast<std::size_t>(end - text.begin()) + (quoted ? 1 : 0));
    return name;
}

std::optional<Typeface::Family> TakeFamily(std::string_view& text) {
    // The generic names come first because TakeName would stop at the hyphen of sans-serif. In
    // quotes, such a word doesn't match here and becomes an ordinary name.
    for (const auto& [name, value] : genericFamilies)
        if (Take(text, name))
            return value;
    auto name = TakeName(text);
    if (!name)
        return std::nullopt;
    return name->ends_with(".ttf") ? Typeface::Family(FontResource{std::move(*name)})
                                   : Typeface::Family(std::move(*name));
}

} // namespace

std::string FontPropertyType::ToString(const Typeface& value) {
    std::string families;
    for (const auto& family : value.families)
        families.append(&family == &value.families.front() ? "" : " ")
            .append(std::visit(FamilyWriter(), family));
    // A typeface without families is written with sans-serif, since FromString refuses a text that
    // names none.
    return fmt::format("{}{}{}pt {}", value.style == 1 ? "italic " : "", value.bold == 1 ? "bold " : "",
                       value.size, value.families.empty() ? "sans-serif" : families);
}

std::optional<Typeface> FontPropertyType::FromString(std::string_view text) {
    Typeface typeface;
    SkipBlanks(text);
    // Accepts the two words in either order, each once. The assignments count as true, so the loop
    // goes round again after a match; a repeated word is left over where the size should be.
    while ((!typeface.style && Take(text, "italic") && (typeface.style = 1)) ||
           (!typeface.bold && Take(text, "bold") && (typeface.bold = 1)))
        SkipBlanks(text);
    const auto size = TextForms::TakeFloat(text);
    if (!size || !Take(text, "pt"))
        return std::nullopt;
    typeface.size = *size;
    // Only families from the text may count, or the check for an empty list at the end would mean
    // nothing.
    typeface.families.clear();
    SkipBlanks(text);
    do {
        auto family = TakeFamily(text);
        if (!family)
            break;
        typeface.families.push_back(std::move(*family));
    } while (SkipBlanks(text));
    return typeface.families.empty() ? std::nullopt : std::optional(std::move(typeface));
}

} // namespace Kelvane
