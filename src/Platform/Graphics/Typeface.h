// A font's outlines at any size, shared by all who write with it.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace Platform::Graphics {

class GlyphCache;
class Typeface;
using TypefacePointer = std::shared_ptr<const Typeface>;

// [main thread]
class Typeface {
public:
    // The nearest font that the system has; without any the last resort, or null.
    static TypefacePointer FromName(const std::string& family, int weight = 400, bool italic = false);
    // Of the fonts that lack the fewest of the text's characters, the nearest; without any, as FromName.
    static TypefacePointer FromCharacters(std::string_view text, const std::string& family, int weight = 400,
                                          bool italic = false);
    static void SetLastResort(TypefacePointer typeface);
    // Null when it can't be read as a font.
    static TypefacePointer FromFile(const std::string& path, int faceIndex = 0);
    // The data must stay where it is as long as the typeface lives.
    static TypefacePointer FromData(std::span<const std::uint8_t> data, int faceIndex = 0);

    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    bool HasAllCharacters(std::string_view text) const;

    GlyphCache& GetGlyphs() const { return *glyphs; }

private:
    explicit Typeface(std::unique_ptr<GlyphCache> newGlyphs);

    const std::unique_ptr<GlyphCache> glyphs;
};

} // namespace Platform::Graphics
