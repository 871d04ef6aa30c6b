/*
 * Loads letters as FreeType outlines, 64 times too wide, and has AGG fill them into 32-bit pixels.
 * SetPixelHeight comes first: it fixes the size at which glyphs load and empties the glyph map
 * when that size changes. Measure and Draw then walk a text in much the same way: FindGlyph gives
 * the outline from the own face or a fallback, and GetKerning and GetExtraAdvance move the pen in
 * oversampled units. DrawGlyph scales, slants and emboldens one outline, relying on the clip box
 * and gamma that Draw left in the shared rasterizer.
 */
#include "Canvas/UI/Text/AGGFontRenderer.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Text/FreeTypeFont.h"
#include "Canvas/UI/Text/TextBlend.h"

#include <agg_conv_contour.h>
#include <agg_conv_curve.h>
#include <agg_conv_transform.h>
#include <agg_path_storage_integer.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_scanline_u.h>
#include <agg_trans_affine.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SIZES_H

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

// Outlines are this much wider than the letters, so that hinting moves them in height alone.
constexpr double Oversampling = 64;

// Smaller weights make no visible difference.
constexpr double SmallestWeight = 0.01;

using Outline = agg::path_storage_integer<agg::int32, 6>;

// Copies FreeType's outline, with y pointing down.
void Trace(const FT_Outline& from, Outline& to) {
    // FreeType's 26.6 numbers fit the 6 fractional bits of Outline as they are, so shift and delta
    // are 0. A callback that returned anything but 0 would end the decomposition early.
    const FT_Outline_Funcs steps{
        [](const FT_Vector* end, void* path) {
            static_cast<Outline*>(path)->move_to(static_cast<int>(end->x), static_cast<int>(-end->y));
            return 0;
        },
        [](const FT_Vector* end, void* path) {
            static_cast<Outline*>(path)->line_to(static_cast<int>(end->x), static_cast<int>(-end->y));
            return 0;
        },
        [](const FT_Vector* control, const FT_Vector* end, void* path) {
            static_cast<Outline*>(path)->curve3(static_cast<int>(control->x), static_cast<int>(-control->y),
                                                static_cast<int>(end->x), static_cast<int>(-end->y));
            return 0;
        },
        [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* end, void* path) {
            static_cast<Outline*>(path)->curve4(static_cast<int>(first->x), static_cast<int>(-first->y),
                                                static_cast<int>(second->x), static_cast<int>(-second->y),
                                                static_cast<int>(end->x), static_cast<int>(-end->y));
            return 0;
        },
        0,
        0};
    FT_Outline_Decompose(const_cast<FT_Outline*>(&from), &steps, &to);
}

} // namespace

// If no face can load anything, exists stays false, and Measure and Draw skip the letter.
struct AGGFontRenderer::Glyph {
    std::uint32_t index = 0;
    bool isOwn = false; // not from a fallback font
    bool exists = false;
    bool isReversed = false; // its outline runs the other way round, so more weight would thin it
    double advanceX = 0;     // oversampled, as are the edges
    double advanceY = 0;
    int left = 0;
    int right = 0;
    mutable Outline outline{}; // remembers how far it was read
};

// Kept between calls, so that AGG can reuse its buffers. Clip box and gamma outlast the reset
// before each glyph.
struct AGGFontRenderer::Pipeline {
    agg::rasterizer_scanline_aa<> rasterizer;
    agg::scanline_u8 scanline;
};

// A face with a size of our own, which the other fonts of its file don't see.
class AGGFontRenderer::SizedFace : noncopyable {
public:
    explicit SizedFace(std::shared_ptr<FreeTypeFace> sharedFace) : face(std::move(sharedFace)) {
        if (FT_New_Size(*face->Access(), &size))
            size = nullptr;
    }

    // The body runs before the members go, so the face is still alive when its size is freed.
    ~SizedFace() {
        const auto access = face->Access();
        FT_Done_Size(size);
    }

    // Null when it can't have this size.
    FT_Face Activate(float pixelHeight) {
        // A FreeType face has one active size at a time, and another font of the same file may
        // have activated its own, so each use of the face has to begin here.
        const auto access = face->Access();
        if (!size || FT_Activate_Size(size))
            return nullptr;
        if (pixelHeight != activeHeight) {
            activeHeight = pixelHeight;
            // FreeType takes 1/64 points, and at 72 dpi a point is a pixel: 16 pixels give a
            // height of 1024 and a width of 65536.
            const auto width = std::lround(pixelHeight * 64 * Oversampling),
                       height = std::lround(pixelHeight * 64);
            if (FT_Set_Char_Size(*access, width, height, 72, 72))
                return nullptr;
        }
        return *access;
    }

    const std::shared_ptr<FreeTypeFace>& GetFace() const { return face; }

private:
    const std::shared_ptr<FreeTypeFace> face;
    FT_Size size = nullptr;
    float activeHeight = 0;
};

AGGFontRenderer::AGGFontRenderer(Canvas* owner, std::shared_ptr<FreeTypeFace> face,
                                 const FontDescription& description)
    : canvas(owner),
      weight(description.styleFloats[0]),
      slant(description.styleFloats[1]),
      letterSpacing(description.styleFloats[2]),
      widthScale(description.styleFloats[3]),
      forceAutoHint(description.forceAutoHint),
      own(std::make_unique<SizedFace>(std::move(face))),
      pipeline(std::make_unique<Pipeline>()) {}

// Defined here because the header only declares Glyph, Pipeline and SizedFace, which the members
// need complete to be destroyed.
AGGFontRenderer::~AGGFontRenderer() = default;

AGGFontRenderer::Metrics AGGFontRenderer::SetPixelHeight(float newPixelHeight) {
    if (newPixelHeight != pixelHeight) {
        pixelHeight = newPixelHeight;
        // Outlines are scaled and hinted for one size, so none can be kept. References that
        // FindGlyph gave out end here.
        glyphs.clear();
    }
    const FT_Face face = own->Activate(pixelHeight);
    if (!face)
        return {};
    const FT_Size_Metrics& metrics = face->size->metrics;
    // Adding 63/64 makes a later cut to int round up: an ascender of 800 (12.5 pixels) gives
    // 13.48, a descender of -200 (3.125 pixels below the baseline) gives 4.11.
    return {static_cast<float>(metrics.ascender + 63) / 64, static_cast<float>(63 - metrics.descender) / 64};
}

// The number must be below 3, the length of fallbacks.
AGGFontRenderer::SizedFace* AGGFontRenderer::GetFallback(unsigned number) {
    const Font* const font = canvas->GetFallbackFontFaces(number);
    const FreeTypeFont* const freeType = font ? font->GetFreeTypeFont() : nullptr;
    if (!freeType)
        return nullptr;
    auto& fallback = fallbacks[number];
    if (!fallback || fallback->GetFace() != freeType->GetFace())
        fallback = std::make_unique<SizedFace>(freeType->GetFace());
    return fallback.get();
}

// Fills the glyph and returns true, or returns false and leaves it as it was.
bool AGGFontRenderer::LoadGlyph(SizedFace& sizedFace, char16_t unit, Glyph& glyph) {
    const FT_Face face = sizedFace.Activate(pixelHeight);
    if (!face)
        return false;
    const std::uint32_t index = FT_Get_Char_Index(face, unit);
    // Index 0 is a face's sign for a missing glyph. It is taken only while nothing is loaded, so a
    // fallback without the letter can't replace the own face's sign.
    if ((!index && glyph.exists) ||
        FT_Load_Glyph(face, index, forceAutoHint ? FT_LOAD_FORCE_AUTOHINT : FT_LOAD_DEFAULT))
        return false;
    const FT_GlyphSlot slot = face->glyph;
    glyph.exists = true;
    glyph.index = index;
    glyph.advanceX = static_cast<double>(slot->advance.x) / 64;
    glyph.advanceY = static_cast<double>(slot->advance.y) / 64;
    glyph.outline.remove_all();
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
        glyph.isReversed = FT_Outline_Get_Orientation(&slot->outline) == FT_ORIENTATION_POSTSCRIPT;
        Trace(slot->outline, glyph.outline);
    }
    // Without an outline, as for a space, both edges are 0. Otherwise they are rounded outwards.
    const agg::rect_d bounds = glyph.outline.bounding_rect();
    glyph.left = static_cast<int>(std::floor(bounds.x1));
    glyph.right = static_cast<int>(std::ceil(bounds.x2));
    return true;
}

const AGGFontRenderer::Glyph& AGGFontRenderer::FindGlyph(char16_t unit) {
    // The entry stays even if nothing could be loaded, so a letter is searched for once per size.
    // A map doesn't move its nodes, which keeps the callers' pointer to the previous glyph valid
    // while new ones are added.
    const auto [found, isNew] = glyphs.try_emplace(unit);
    Glyph& glyph = found->second;
    if (!isNew)
        return glyph;
    LoadGlyph(*own, unit, glyph);
    glyph.isOwn = true;
    // The search ends at the first index that isn't 0. Only such a find in a fallback makes isOwn
    // false.
    for (unsigned i = 0; !glyph.index && i < 3; ++i)
        if (SizedFace* const fallback = GetFallback(i); fallback && LoadGlyph(*fallback, unit, glyph))
            glyph.isOwn = !glyph.index;
    return glyph;
}

double AGGFontRenderer::GetKerning(const Glyph* previous, const Glyph& glyph) const {
    // Indices count within one face and only the own face is asked, so pairs with a fallback glyph
    // or a missing one get no kerning.
    if (!previous || !previous->index || !previous->isOwn || !glyph.index || !glyph.isOwn)
        return 0;
    const FT_Face face = own->Activate(pixelHeight);
    FT_Vector distance{};
    if (!face || !FT_HAS_KERNING(face) ||
        FT_Get_Kerning(face, previous->index, glyph.index, FT_KERNING_DEFAULT, &distance))
        return 0;
    return static_cast<double>(distance.x) / 64;
}

double AGGFontRenderer::GetExtraAdvance() const {
    // With a width scale of 0.1, 20 pixels of height and a letter spacing of 1, this is 64 * (0.8
    // + 1) = 115.2, or 1.8 pixels.
    return Oversampling * static_cast<double>(0.4F * widthScale * pixelHeight + letterSpacing);
}

int AGGFontRenderer::Measure(const Text& text) {
    const double extra = GetExtraAdvance();
    double x = 0, left = 0, right = 0;
    const Glyph* previous = nullptr;
    for (std::size_t i = 0; i < text.size() && text[i]; ++i) {
        if (text[i] == u'\n') {
            x = 0;
            continue;
        }
        const Glyph& glyph = FindGlyph(text[i]);
        if (!glyph.exists)
            continue;
        // Ink that begins left of the pen widens the result: a left edge of -64 adds one pixel.
        if (i == 0)
            left = std::min(left, static_cast<double>(glyph.left));
        x += GetKerning(previous, glyph);
        previous = &glyph;
        // The last letter counts up to the right edge of its ink, the others with their advance.
        // Reading text[i + 1] relies on the zero at the end. Two letters with advance 640 and
        // right edge 600, without extras or kerning, end at 1240; 1240 / 64 = 19.4 gives 20
        // pixels.
        x += text[i + 1] ? extra + glyph.advanceX : glyph.right;
        right = std::max(right, x);
        left = std::min(left, x);
    }
    return static_cast<int>(std::ceil((right - left) / Oversampling));
}

void AGGFontRenderer::Draw(const Text& text, Point start, const Rect& clip, std::uint32_t color,
                           float opacity, float gamma, const Target& target) {
    auto& rasterizer = pipeline->rasterizer;
    const Rect visible = clip.Intersected(Rect::At({}, target.size));
    if (visible.IsEmpty())
        return;
    rasterizer.clip_box(visible.left, visible.top, visible.right + 1, visible.bottom + 1);
    // Coverage runs from 0 to 1, so a gamma above 1 thins the edges and one below 1 strengthens
    // them: 0.5 becomes 0.25 with gamma 2.
    rasterizer.gamma([gamma](double coverage) { return std::pow(coverage, static_cast<double>(gamma)); });
    const auto alpha = static_cast<unsigned>(std::lrintf(static_cast<float>(color >> 24) * opacity));

    const double extra = GetExtraAdvance(), origin = start.m_x;
    // penX holds the start in pixels plus advances in oversampled units; DrawGlyph takes the two
    // apart again.
    double penX = origin, penY = start.m_y;
    const Glyph* previous = nullptr;
    for (const char16_t unit : text) {
        if (!unit)
            break;
        if (unit == u'\n') {
            penX = origin;
            // A line is 1.25 times the pixel height, so 16 pixels give a step of 20.
            penY += 1.25 * static_cast<double>(pixelHeight);
            continue;
        }
        const Glyph& glyph = FindGlyph(unit);
        if (!glyph.exists)
            continue;
        penX += GetKerning(previous, glyph);
        previous = &glyph;
        DrawGlyph(glyph, penX, penY, origin, color, alpha, target);
        penX += extra + glyph.advanceX;
        penY += glyph.advanceY;
    }
}

void AGGFontRenderer::DrawGlyph(const Glyph& glyph, double penX, double penY, double origin,
                                std::uint32_t color, unsigned alpha, const Target& target) {
    auto& [rasterizer, scanline] = *pipeline;
    const double xScale = (1 + static_cast<double>(widthScale)) / Oversampling;
    // Only x is scaled down, since heights were never oversampled. Without a width scale, a start
    // of 10 and an advance of 640 (penX 650) place the glyph at 650 / 64 + 10 - 10 / 64 = 20. The
    // baseline is rounded to a whole pixel, which keeps the vertical hinting sharp, while x keeps
    // its fraction.
    const agg::trans_affine place(xScale, 0, std::tan(static_cast<double>(slant) / 3), 1,
                                  penX / Oversampling + origin - origin * xScale, std::floor(penY + 0.5));
    agg::conv_curve curves(glyph.outline);
    agg::conv_transform placed(curves, place);
    rasterizer.reset();
    // A negative weight thins the own face's letters, but a fallback's letters are thickened by
    // the same amount.
    const double emboldening = glyph.isOwn ? weight : std::abs(weight);
    if (std::abs(emboldening) >= SmallestWeight) {
        // Stretched in height, so that strokes grow almost only in width.
        const agg::trans_affine stretch = agg::trans_affine_scaling(1, 100),
                                shrink = agg::trans_affine_scaling(1, 0.01);
        agg::conv_transform stretched(placed, stretch);
        agg::conv_contour contour(stretched);
        // The outline is in pixels by now, so the width is too: weight 0.6 at 15 pixels gives 0.3,
        // of which the shrinking leaves 0.003 in height.
        contour.width((glyph.isReversed ? -emboldening : emboldening) * static_cast<double>(pixelHeight) /
                      30);
        agg::conv_transform shrunk(contour, shrink);
        rasterizer.add_path(shrunk);
    } else {
        rasterizer.add_path(placed);
    }

    // False when there is nothing to fill, as for a space or a glyph outside the clip box.
    if (!rasterizer.rewind_scanlines())
        return;
    scanline.reset(rasterizer.min_x(), rasterizer.max_x());
    while (rasterizer.sweep_scanline(scanline)) {
        // The stride counts pixels, not bytes.
        std::uint32_t* const row = target.pixels + static_cast<std::ptrdiff_t>(scanline.y()) * target.stride;
        auto span = scanline.begin();
        // A scanline_u8 has one cover for each pixel of a span, so covers can be indexed by i.
        // Packed scanlines would need other code.
        for (unsigned left = scanline.num_spans(); left; --left, ++span)
            for (int i = 0; i < span->len; ++i) {
                std::uint32_t& pixel = row[span->x + i];
                const unsigned coverage = DivideBy255(alpha * span->covers[i]);
                // A fully transparent pixel that isn't premultiplied may hold any colour, which
                // must not tint the edges. It takes the text's colour whole, with the coverage as
                // its alpha.
                pixel = pixel >> 24 || target.premultiplied
                            ? BlendText(pixel, color, coverage, target.premultiplied)
                            : coverage << 24 | (color & 0xFFFFFF);
            }
    }
}

} // namespace UI
