/*
 * Works out text lengths by scaling what a typeface's GlyphCache stores for size 1, so one
 * typeface serves fonts of any size. MeasureText and GetTextBounds walk the UTF-8 text code point
 * by code point, look up each glyph and move a pen by its advance, without kerning. ForText picks
 * another typeface when characters are lacking, and its searches share one map of results.
 */
#include "Platform/Graphics/Font.h"

#include "Platform/Base/Text.h"
#include "Platform/Graphics/GlyphCache.h"

#include <map>
#include <utility>

namespace Platform::Graphics {

namespace {

constexpr const char* fallbackFamily = "Arial Unicode MS";
constexpr std::size_t knownFallbacks = 1000; // limited, since hosts and users bring ever new texts

// This system lacks the fallback font, but another one with the characters will do. What was found is kept.
TypefacePointer FindFallback(const std::string& text, bool isItalic) {
    using Found = std::map<std::pair<std::string, bool>, TypefacePointer>;
    // Never freed, so the typefaces in it are not released while static objects are destroyed at
    // exit.
    static auto& known = *new Found;
    if (known.size() >= knownFallbacks)
        known.clear();
    const auto [found, isNew] = known.try_emplace({text, isItalic});
    if (!isNew)
        return found->second;
    // A typeface found for another text may do here too, which saves a search. The entry just
    // added is in the map as well, but still null and therefore passed over.
    for (const auto& [other, typeface] : known)
        if (typeface && other.second == isItalic && typeface->HasAllCharacters(text))
            return found->second = typeface;
    // A null result is kept too, so the same text isn't searched for again until the map is
    // cleared.
    return found->second = Typeface::FromCharacters(text, fallbackFamily, 400, isItalic);
}

} // namespace

Font Font::ForText(const std::string& text, bool italic) const {
    if (!typeface || typeface->HasAllCharacters(text))
        return *this;
    auto fallback = FindFallback(text, italic);
    return {fallback ? std::move(fallback) : typeface, size};
}

float Font::MeasureText(std::string_view text) const {
    if (!typeface)
        return 0;
    GlyphCache& glyphs = typeface->GetGlyphs();
    double width = 0;
    // Advances of 0.5 and 0.6 add up to 1.1, which is 11 at size 10.
    while (!text.empty())
        width += glyphs.GetShape(glyphs.GetGlyph(TakeCodePoint(text))).advance;
    return static_cast<float>(width * size);
}

Rect Font::GetTextBounds(std::string_view text) const {
    if (!typeface)
        return {};
    GlyphCache& glyphs = typeface->GetGlyphs();
    Rect bounds;
    float pen = 0;
    while (!text.empty()) {
        const auto& shape = glyphs.GetShape(glyphs.GetGlyph(TakeCodePoint(text)));
        // A glyph without ink, such as a space, only moves the pen.
        if (!shape.box.IsEmpty()) {
            const Rect ink{pen + shape.box.left, shape.box.top, pen + shape.box.right, shape.box.bottom};
            // The first ink replaces the empty bounds; joining them would always pull the point
            // (0, 0) in.
            bounds = bounds.IsEmpty()
                         ? ink
                         : Rect{std::min(bounds.left, ink.left), std::min(bounds.top, ink.top),
                                std::max(bounds.right, ink.right), std::max(bounds.bottom, ink.bottom)};
        }
        pen += shape.advance;
    }
    return {bounds.left * size, bounds.top * size, bounds.right * size, bounds.bottom * size};
}

Font::Metrics Font::GetMetrics() const {
    if (!typeface)
        return {};
    const Metrics& one = typeface->GetGlyphs().GetMetrics();
    return {one.top * size, one.ascent * size, one.descent * size, one.bottom * size, one.leading * size};
}

Rect Font::GetBounds() const {
    if (!typeface)
        return {};
    const Rect& one = typeface->GetGlyphs().GetBox();
    return {one.left * size, one.top * size, one.right * size, one.bottom * size};
}

} // namespace Platform::Graphics
