/*
 * Turns one FreeType face into glyph numbers, shapes, coverage pictures and path outlines. Open
 * hands a new face to the constructor, which reads the metrics and the first characters' glyphs.
 * GetShape and AddOutline load glyphs in font units, while GetCoverage selects a pixel size and
 * lets Draw render what isn't stored yet. They all load into the face's single glyph slot, so each
 * must take what it needs before the next load.
 */
#include "Platform/Graphics/GlyphCache.h"

#include "Platform/Graphics/Path.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

namespace Platform::Graphics {

namespace {

// How much a typeface may keep before it starts over; Latin letters take some 50 KB per size.
constexpr std::size_t MaxBytes = 8 << 20;

// Never destroyed, since typefaces may be kept by static objects.
FT_Library GetLibrary() {
    // Made on first use. A failure is kept as null and not tried again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        return FT_Init_FreeType(&made) ? nullptr : made;
    }();
    return library;
}

// Takes over the face: it goes to the new cache, or is closed here when refused.
std::unique_ptr<GlyphCache> MakeCache(FT_Error error, FT_Face face) {
    if (error)
        return {};
    // Fonts with bitmaps only have no outlines to scale, and units_per_EM is a divisor throughout
    // the cache.
    if (!FT_IS_SCALABLE(face) || !face->units_per_EM) {
        FT_Done_Face(face);
        return {};
    }
    return std::make_unique<GlyphCache>(face);
}

// Hands a glyph's outline on to a path.
struct Tracer {
    Path& path;
    Point pen;
    float scale;
    // Where the outline has got to. FreeType passes no starting point, but Conic needs it.
    Point last{};

    Point Map(const FT_Vector* point) const {
        // FreeType's y points up, the path's down, hence the minus: with the pen at y = 100 and a
        // scale of 0.01, a point 700 units high lands at 93.
        return {pen.x + static_cast<float>(point->x) * scale, pen.y - static_cast<float>(point->y) * scale};
    }

    static int Move(const FT_Vector* to, void* closure) {
        auto& self = *static_cast<Tracer*>(closure);
        // FreeType doesn't report the end of a contour, so each new one closes the one before.
        // AddOutline closes the last.
        self.path.Close();
        self.path.MoveTo(self.last = self.Map(to));
        return 0;
    }

    static int Line(const FT_Vector* to, void* closure) {
        auto& self = *static_cast<Tracer*>(closure);
        self.path.LineTo(self.last = self.Map(to));
        return 0;
    }

    static int Conic(const FT_Vector* control, const FT_Vector* to, void* closure) {
        auto& self = *static_cast<Tracer*>(closure);
        const Point from = self.last, middle = self.Map(control), end = self.Map(to);
        // The path gets cubic curves only. The same curve has its control points two thirds of the
        // way from either end to the quadratic one: for x from 0 over 3 to 6, they are at 2 and 4.
        self.path.CubicTo({from.x + (middle.x - from.x) * 2 / 3, from.y + (middle.y - from.y) * 2 / 3},
                          {end.x + (middle.x - end.x) * 2 / 3, end.y + (middle.y - end.y) * 2 / 3}, end);
        self.last = end;
        return 0;
    }

    static int Cubic(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* closure) {
        auto& self = *static_cast<Tracer*>(closure);
        self.path.CubicTo(self.Map(first), self.Map(second), self.last = self.Map(to));
        return 0;
    }
};

} // namespace

std::unique_ptr<GlyphCache> GlyphCache::Open(const std::string& path, int faceIndex) {
    FT_Face face = nullptr;
    const FT_Error error = FT_New_Face(GetLibrary(), path.c_str(), faceIndex, &face);
    return MakeCache(error, face);
}

std::unique_ptr<GlyphCache> GlyphCache::Open(std::span<const std::uint8_t> data, int faceIndex) {
    FT_Face face = nullptr;
    // FreeType doesn't copy the data, so it must stay in place as long as the cache lives.
    const FT_Error error =
        FT_New_Memory_Face(GetLibrary(), data.data(), static_cast<FT_Long>(data.size()), faceIndex, &face);
    return MakeCache(error, face);
}

GlyphCache::GlyphCache(FT_FaceRec_* openedFace) : face(openedFace) {
    const float em = face->units_per_EM;
    const FT_BBox& all = face->bbox;
    // Turning y around swaps the edges: yMax becomes the top. With 1000 units per em, a yMax of
    // 900 gives -0.9.
    box = {static_cast<float>(all.xMin) / em, static_cast<float>(-all.yMax) / em,
           static_cast<float>(all.xMax) / em, static_cast<float>(-all.yMin) / em};
    const float ascender = face->ascender, descender = face->descender, height = face->height;
    // The descender is negative in the font, so subtracting it adds its depth. A height of 1200
    // with 900 and -200 leaves 100 units, or 0.1 em, of leading; a smaller height than the sum
    // gives 0.
    metrics = {box.top, -ascender / em, -descender / em, box.bottom,
               std::max(0.0F, height - (ascender - descender)) / em};
    for (std::uint32_t character = 0; character < latin.size(); ++character)
        latin[character] = FT_Get_Char_Index(face, character);
}

GlyphCache::~GlyphCache() { FT_Done_Face(face); }

std::uint32_t GlyphCache::GetGlyph(char32_t character) {
    return character < latin.size() ? latin[character] : FT_Get_Char_Index(face, character);
}

const GlyphCache::Shape& GlyphCache::GetShape(std::uint32_t glyph) {
    // The entry is added before loading, so a glyph that fails to load stays at zero advance with
    // an empty box and isn't tried again.
    const auto [found, isNew] = shapes.try_emplace(glyph);
    Shape& shape = found->second;
    if (!isNew || FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
        return shape;
    const float em = face->units_per_EM;
    shape.advance = static_cast<float>(face->glyph->metrics.horiAdvance) / em;
    if (face->glyph->outline.n_points) {
        FT_BBox ink;
        // This box encloses the curves' control points too, so it can be larger than the ink but
        // never cuts it off.
        FT_Outline_Get_CBox(&face->glyph->outline, &ink);
        shape.box = {static_cast<float>(ink.xMin) / em, static_cast<float>(-ink.yMax) / em,
                     static_cast<float>(ink.xMax) / em, static_cast<float>(-ink.yMin) / em};
    }
    return shape;
}

void GlyphCache::SetPixelSize(float pixelSize) {
    if (current && pixelSize == currentSize)
        return;
    // FreeType counts in 64ths of a point, and at 72 dpi a point is a pixel: 12.5 pixels become
    // 800.
    const auto size = static_cast<FT_F26Dot6>(std::lround(pixelSize * 64));
    FT_Set_Char_Size(face, size, size, 72, 72);
    currentSize = pixelSize;
    // Growing the map doesn't move its values, so this pointer holds until sizes is cleared.
    current = &sizes[pixelSize];
}

GlyphCache::Coverage GlyphCache::Draw(std::uint32_t glyph, unsigned quarter) {
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP))
        return {};
    const FT_GlyphSlot slot = face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    // Outline units are 64ths of a pixel, so a quarter is 16 of them: 3 quarters shift by 48, or
    // 0.75 pixels.
    FT_Outline_Translate(&slot->outline, static_cast<FT_Pos>(quarter) * 16, 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL))
        return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    Coverage drawn{slot->bitmap_left, -slot->bitmap_top, static_cast<int>(bitmap.width),
                   static_cast<int>(bitmap.rows)};
    drawn.values.reserve(std::size_t(bitmap.width) * bitmap.rows);
    for (unsigned y = 0; y < bitmap.rows; ++y) {
        // Rows lie pitch bytes apart, which can be more than their width. The copy is packed
        // without the gaps.
        const std::uint8_t* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
        drawn.values.insert(drawn.values.end(), row, row + bitmap.width);
    }
    return drawn;
}

const GlyphCache::Coverage& GlyphCache::GetCoverage(std::uint32_t glyph, float pixelSize, unsigned quarter) {
    SetPixelSize(pixelSize);
    // Leaves room for the quarter: glyph 5 at quarter 2 has the key 22.
    const std::uint32_t key = glyph * 4 + quarter;
    if (const auto found = current->find(key); found != current->end())
        return found->second;
    // Checked before drawing, so the limit can be passed by one glyph. Clearing destroys the map
    // that current points to as well, so current must be set again before it is used.
    if (bytes > MaxBytes) {
        sizes.clear();
        bytes = 0;
        current = &sizes[pixelSize];
    }
    const Coverage& drawn = current->emplace(key, Draw(glyph, quarter)).first->second;
    // The structure's own size counts too, so that glyphs without pixels also add up towards the
    // limit.
    bytes += drawn.values.size() + sizeof(Coverage);
    return drawn;
}

void GlyphCache::AddOutline(Path& path, std::uint32_t glyph, Point pen, float size) {
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE))
        return;
    // The outline comes in font units, so the size last set for pictures plays no part here.
    Tracer tracer{path, pen, size / static_cast<float>(face->units_per_EM)};
    const FT_Outline_Funcs steps{Tracer::Move, Tracer::Line, Tracer::Conic, Tracer::Cubic, 0, 0};
    FT_Outline_Decompose(&face->glyph->outline, &steps, &tracer);
    path.Close();
}

} // namespace Platform::Graphics
