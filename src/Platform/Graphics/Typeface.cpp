/*
 * Makes shared typefaces, each around a glyph cache of its own, from a file, from memory or from
 * the system's nearest font. Requests by name or characters go through Open, which falls back on
 * the last resort when the search finds nothing.
 */
#include "Platform/Graphics/Typeface.h"

#include "Platform/Base/Text.h"
#include "Platform/Graphics/GlyphCache.h"
#include "Platform/Graphics/SystemFonts.h"

#include <utility>

namespace Platform::Graphics {

namespace {

TypefacePointer& GetLastResort() {
    static auto& typeface = *new TypefacePointer;
    return typeface;
}

// The last resort only stands in for a search without a result; a font that was found but can't be
// opened gives null.
TypefacePointer Open(const std::optional<SystemFont>& font) {
    return font ? Typeface::FromFile(font->file, font->faceIndex) : GetLastResort();
}

} // namespace

Typeface::Typeface(std::unique_ptr<GlyphCache> newGlyphs) : glyphs(std::move(newGlyphs)) {}

Typeface::~Typeface() = default;

TypefacePointer Typeface::FromName(const std::string& family, int weight, bool italic) {
    return Open(SystemFonts::FindNearest({family, weight, italic}));
}

TypefacePointer Typeface::FromCharacters(std::string_view text, const std::string& family, int weight,
                                         bool italic) {
    return Open(SystemFonts::FindNearest({family, weight, italic, {}, std::string(text)}));
}

void Typeface::SetLastResort(TypefacePointer typeface) { GetLastResort() = std::move(typeface); }

TypefacePointer Typeface::FromFile(const std::string& path, int faceIndex) {
    auto opened = GlyphCache::Open(path, faceIndex);
    // The constructor is private, which rules out std::make_shared.
    return opened ? TypefacePointer(new Typeface(std::move(opened))) : nullptr;
}

TypefacePointer Typeface::FromData(std::span<const std::uint8_t> data, int faceIndex) {
    auto opened = GlyphCache::Open(data, faceIndex);
    return opened ? TypefacePointer(new Typeface(std::move(opened))) : nullptr;
}

// Stops at the first character without a glyph. An empty text counts as covered.
bool Typeface::HasAllCharacters(std::string_view text) const {
    while (!text.empty())
        if (!glyphs->GetGlyph(TakeCodePoint(text)))
            return false;
    return true;
}

} // namespace Platform::Graphics
