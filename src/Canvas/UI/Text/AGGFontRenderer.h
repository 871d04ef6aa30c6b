// Turns the letters of a text into outlines and those into pixels.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Text/FontDescription.h"
#include "Canvas/UI/Text/FreeTypeFontFaceCache.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace UI {

class Canvas;

// [main thread]
class AGGFontRenderer : noncopyable {
public:
    using Text = std::vector<char16_t>; // with a zero at its end

    struct Metrics {
        float ascent = 0;
        float descent = 0;
    };

    struct Target {
        std::uint32_t* pixels = nullptr;
        Size size{};
        int stride = 0;
        bool premultiplied = false;
    };

    AGGFontRenderer(Canvas* canvas, std::shared_ptr<FreeTypeFace> face, const FontDescription& description);
    ~AGGFontRenderer();

    // Call this before anything else.
    Metrics SetPixelHeight(float newPixelHeight);

    // Line feeds begin a new line.
    void Draw(const Text& text, Point start, const Rect& clip, std::uint32_t color, float opacity,
              float gamma, const Target& target);
    // The width of the ink, in whole pixels.
    int Measure(const Text& text);

private:
    struct Glyph;
    struct Pipeline;
    class SizedFace;

    // The glyph of the font's own face, or of the first fallback font that has one; else the own face's sign
    // for a missing glyph.
    const Glyph& FindGlyph(char16_t unit);
    bool LoadGlyph(SizedFace& sizedFace, char16_t unit, Glyph& glyph);
    SizedFace* GetFallback(unsigned number);
    double GetKerning(const Glyph* previous, const Glyph& glyph) const;
    double GetExtraAdvance() const;
    void DrawGlyph(const Glyph& glyph, double penX, double penY, double origin, std::uint32_t color,
                   unsigned alpha, const Target& target);

    Canvas* const canvas;
    const float weight;
    const float slant;
    const float letterSpacing;
    const float widthScale;
    const bool forceAutoHint;

    float pixelHeight = 0;
    std::unique_ptr<SizedFace> own;
    std::unique_ptr<SizedFace> fallbacks[3];
    std::map<char16_t, Glyph> glyphs; // of the present size
    std::unique_ptr<Pipeline> pipeline;
};

} // namespace UI
