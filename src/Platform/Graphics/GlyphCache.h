// One face of a font file, with the pictures of its glyphs in each size that was drawn.
#pragma once

#include "Platform/Graphics/Font.h"
#include "Platform/Graphics/Geometry.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

struct FT_FaceRec_;

namespace Platform::Graphics {

class Path;

// [main thread]
class GlyphCache {
public:
    // How much of each pixel a glyph covers, from 0 to 255.
    struct Coverage {
        int left = 0; // from the pen
        int top = 0;  // from the baseline, downwards
        int width = 0;
        int height = 0;
        std::vector<std::uint8_t> values{};
    };

    // In ems.
    struct Shape {
        float advance = 0;
        Rect box{};
    };

    // Larger glyphs are drawn as outlines.
    static constexpr float maxPixelSize = 256;

    static std::unique_ptr<GlyphCache> Open(const std::string& path, int faceIndex);
    static std::unique_ptr<GlyphCache> Open(std::span<const std::uint8_t> data, int faceIndex);

    explicit GlyphCache(FT_FaceRec_* openedFace);
    ~GlyphCache();
    GlyphCache(const GlyphCache&) = delete;
    GlyphCache& operator=(const GlyphCache&) = delete;

    // 0 when the font lacks the character.
    std::uint32_t GetGlyph(char32_t character);
    const Shape& GetShape(std::uint32_t glyph);
    // Shifted to the right by a number of quarter pixels, 0 to 3. Valid until the next call.
    const Coverage& GetCoverage(std::uint32_t glyph, float pixelSize, unsigned quarter);
    void AddOutline(Path& path, std::uint32_t glyph, Point pen, float size);

    // For a font of size 1.
    const Font::Metrics& GetMetrics() const { return metrics; }

    const Rect& GetBox() const { return box; }

private:
    using Glyphs = std::unordered_map<std::uint32_t, Coverage>; // by glyph times 4, plus the quarter

    void SetPixelSize(float pixelSize);
    Coverage Draw(std::uint32_t glyph, unsigned quarter);

    FT_FaceRec_* const face;
    Font::Metrics metrics;
    Rect box;

    std::array<std::uint32_t, 0x180> latin; // glyphs of the first characters
    std::unordered_map<std::uint32_t, Shape> shapes;
    std::unordered_map<float, Glyphs> sizes;
    std::size_t bytes = 0;

    float currentSize = 0;
    Glyphs* current = nullptr;
};

} // namespace Platform::Graphics
