// Writes the text of a classic font from the glyphs of a font file.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Text/FontDescription.h"
#include "Canvas/UI/Text/FreeTypeFontFaceCache.h"
#include "Canvas/UI/Text/TextAlignment.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

struct FT_SizeRec_;

namespace UI {

class Canvas;
class Window;

namespace Native {
class DIBSection;
}

// Everything is in device pixels at the scale that was set last. Fonts of one file share its face, where each
// has a size of its own. [main thread]
class FreeTypeFont : noncopyable {
public:
    // A character in the font that has it; index 0 when none does.
    struct GlyphRef {
        std::uint32_t index = 0;
        FreeTypeFont* font = nullptr;
    };

    using GlyphRefs = std::vector<GlyphRef>;
    using Text = std::vector<char16_t>; // with a zero at its end; empty when there is no text

    // Where pixels are drawn.
    struct Target {
        std::uint32_t* pixels = nullptr;
        Size size{};
        int stride = 0;
        bool premultiplied = false;
    };

    // Writes the font file that was found into the description.
    FreeTypeFont(Canvas* canvas, FontDescription& description);
    virtual ~FreeTypeFont();

    // False when no font file could be read: then nothing else may be called.
    bool IsValid() const { return valid; }

    const FontDescription& GetDescription() const { return description; }

    const std::shared_ptr<FreeTypeFace>& GetFace() const { return face; }

    // At scale 1.
    float GetAscent() const { return ascent; }

    float GetDescent() const { return descent; }

    float GetHeight() const { return height; }

    // Call these before measuring or drawing.
    void SetScale(float newScale) { scale = newScale; }

    virtual void ApplySize();

    // Call ApplySize first. The list is filled unless it is already.
    std::uint32_t MeasureString(const String& text, GlyphRefs& refs);
    // Returns what was drawn on, empty when nothing was or the text came from the cache of its window.
    Rect DrawString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                    const Rect& clip, Native::DIBSection& buffer, const TextAlignment& alignment);

protected:
    // One text on its way to the pixels. The pen is where it begins, relative to the box that is drawn on.
    struct Run {
        const Text& text;
        const GlyphRefs& refs;
        int width;
        int penX;
        int baseline;
        Rect box;
        Rect clip;
        std::uint32_t color;
        float gamma;
        float opacity;
    };

    virtual Rect DrawText(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                          const Rect& clip, const Target& target, const TextAlignment& alignment,
                          GlyphRefs& refs);
    virtual bool RenderGlyphs(Run& run, const Target& target);
    virtual std::uint32_t MeasureGlyphs(const Text& text, const GlyphRefs& refs);
    // The contrast is the text's brightness minus that of its background.
    virtual float GetGammaForContrast(int contrast) const;

    void MapCharsToGlyphs(const Text& text, GlyphRefs& refs);

    Canvas* const canvas;
    FontDescription description;
    std::shared_ptr<FreeTypeFace> face;
    float size = 1;
    float scale = 1;
    float ascent = 1;
    float descent = 1;
    float height = 1;

private:
    // What is kept of a glyph at one size.
    struct Glyph {
        int advance = 0; // whole pixels
        int advanceY = 0;
        int inkLeft = 0;
        int inkRight = 0;
        bool isLoaded = false;
        bool isRendered = false;

        // How much each pixel is covered, and whether it is black where there is no grey. From the pen,
        // downwards.
        Rect box{};
        std::vector<std::uint8_t> smooth{};
        std::vector<std::uint8_t> mono{};
    };

    struct GlyphSize {
        long characterSize = 0; // in 64ths of a point
        unsigned resolution = 0;
        int loadFlags = 0;

        friend auto operator<=>(const GlyphSize&, const GlyphSize&) = default;
    };

    // What a coverage makes of a pixel: bit 8 says whether it is black, the rest is its grey.
    class Strength {
    public:
        void Prepare(float newGamma, float newSmoothness);
        unsigned Get(std::uint16_t coverage);

    private:
        static constexpr std::uint16_t Unknown = 0xFFFF;

        float gamma = 0;
        float smoothness = -1;
        std::array<std::uint16_t, 512> values;
    };

    bool FindFace(FontDescription& given);
    GlyphSize GetGlyphSize() const;
    bool SetOwnSize(const GlyphSize& newSize);

    // Glyphs from this font's face, at the size of the font that asks.
    const Glyph& GetGlyph(std::uint32_t index, const GlyphSize& glyphSize);
    const Glyph& GetRenderedGlyph(std::uint32_t index, const GlyphSize& glyphSize);
    int GetKerning(const GlyphRefs& refs, std::size_t position, std::uint32_t previous);

    int GetPixelHeight() const { return static_cast<int>(height * scale); }

    // 0 is black and white, 1 all grey.
    float GetSmoothness() const;
    void DrawCached(const Window* window, Point point, const String& text, std::uint32_t color,
                    std::uint8_t alpha, const Rect& clip, Native::DIBSection& buffer,
                    const TextAlignment& alignment);
    void DrawUnderline(const Run& run, const Target& target) const;

    FT_SizeRec_* ownSize = nullptr;
    GlyphSize appliedSize{};
    bool valid = false;
    bool usesKerning = false;
    int loadFlags = 0;
    std::map<GlyphSize, std::unordered_map<std::uint32_t, Glyph>> glyphs;
    std::vector<std::uint16_t> coverage; // of the text being drawn
    Strength strength;
};

} // namespace UI
