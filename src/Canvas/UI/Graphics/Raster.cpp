/*
 * Draws rectangles, frames, rounded shapes and lines into a buffer of 32-bit pixels. Bounds of
 * rectangles are inclusive on all sides, and the clip is kept either by intersecting areas with it
 * or by testing single pixels. FillRect is the base: the rounded shapes build their solid parts
 * from it and leave partly covered pixels to EdgePainter. Where the target is premultiplied and a
 * pixel isn't opaque, partial blends go through BlendPremultiplied; other pixels get the formula
 * of their own operation.
 */
#include "Canvas/UI/Graphics/Raster.h"

#include "Canvas/UI/Graphics/PixelMath.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

namespace UI::Raster {

namespace {

// Takes each pixel down by the opacity, then adds the colour's share; both divide by 255.
class Tint {
public:
    Tint(std::uint32_t tintColour, unsigned tintOpacity, bool layer)
        : colour(tintColour), opacity(tintOpacity), premultiplied(layer) {
        // The colour's part is worked out once: 200 at opacity 128 adds 200 * 128 / 255 = 100. The
        // alpha byte adds the opacity itself.
        std::array<std::uint8_t, 16> shares{};
        for (unsigned i = 0; i < 16; ++i)
            shares[i] = static_cast<std::uint8_t>(i % 4 == 3 ? opacity
                                                             : (colour >> i % 4 * 8 & 0xFF) * opacity / 255);
        added = _mm_loadu_si128(reinterpret_cast<const __m128i*>(shares.data()));
        // At opacity 128 an old channel of 100 keeps (12800 + 1 + 50) >> 8 = 50. FillRect passes
        // only opacities from 1 to 254: 0 would give a factor of 256, with which a channel of 255
        // overflows its 16 bits.
        const auto rest = static_cast<short>(256 - opacity);
        kept = _mm_set_epi16(255, rest, rest, rest, 255, rest, rest, rest); // alpha stays
    }

    void Fill(std::uint32_t* pixels, int count) const {
        int x = 0;
        for (; x + 4 <= count; x += 4) {
            const __m128i old = _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels + x));
            // Four pixels are done together only if all are opaque; otherwise FillPixel chooses
            // the formula for each.
            if (premultiplied &&
                _mm_movemask_epi8(_mm_cmpeq_epi32(_mm_srli_epi32(old, 24), _mm_set1_epi32(255))) != 0xFFFF)
                for (int i = x; i < x + 4; ++i)
                    FillPixel(pixels[i]);
            else
                _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels + x), Apply(old));
        }
        for (; x < count; ++x)
            FillPixel(pixels[x]);
    }

private:
    void FillPixel(std::uint32_t& pixel) const {
        if (Blit::IsLayerPixel(premultiplied, pixel))
            pixel = BlendPremultiplied(pixel, colour, opacity);
        else
            pixel = static_cast<std::uint32_t>(
                _mm_cvtsi128_si32(Apply(_mm_cvtsi32_si128(static_cast<int>(pixel)))));
    }

    __m128i Apply(__m128i pixels) const {
        const __m128i zero = _mm_setzero_si128();
        const auto scale = [this](__m128i channels) {
            // Adding 1 and the product's high byte before the shift divides by 255 exactly: 255 *
            // 255 leads to 65280 >> 8 = 255, so the factor 255 keeps alpha unchanged.
            const __m128i product = _mm_mullo_epi16(channels, kept);
            return _mm_srli_epi16(
                _mm_add_epi16(_mm_add_epi16(product, _mm_set1_epi16(1)), _mm_srli_epi16(product, 8)), 8);
        };
        // The sum has to saturate: white over white gives opacity + (256 - opacity) = 256, which
        // would wrap to 0. It also keeps opaque pixels opaque.
        return _mm_adds_epu8(
            _mm_packus_epi16(scale(_mm_unpacklo_epi8(pixels, zero)), scale(_mm_unpackhi_epi8(pixels, zero))),
            added);
    }

    std::uint32_t colour;
    unsigned opacity;
    bool premultiplied;
    __m128i added;
    __m128i kept;
};

// One pixel of an anti-aliased edge.
class EdgePainter {
public:
    EdgePainter(PixelTarget edgeTarget, const Rect& clipRect, std::uint32_t edgeColour)
        : target(edgeTarget), clip(clipRect), colour(edgeColour) {}

    void operator()(int x, int y, unsigned alpha) const {
        if (!clip.Contains(Point{x, y}))
            return;
        std::uint32_t& pixel = *target.At(x, y);
        pixel = Blit::Composite(colour, pixel, alpha, target.premultiplied);
    }

private:
    PixelTarget target;
    Rect clip;
    std::uint32_t colour;
};

unsigned ToAlpha(float value) { return static_cast<std::uint8_t>(Blit::RoundToEven(value)); }

} // namespace

void FillRect(PixelTarget target, const Rect& clip, const Rect& rect, std::uint32_t colour,
              std::uint8_t opacity) {
    const Rect area = rect.Intersected(clip);
    // RoundRect also passes parts that end before they start, and relies on their being dropped
    // here.
    if (area.IsEmpty() || opacity == 0)
        return;
    const int width = area.GetWidth();
    if (opacity == 255) {
        for (int y = area.top; y <= area.bottom; ++y)
            std::fill_n(target.At(area.left, y), width, colour);
        return;
    }
    const Tint tint(colour, opacity, target.premultiplied);
    for (int y = area.top; y <= area.bottom; ++y)
        tint.Fill(target.At(area.left, y), width);
}

void FrameRect(PixelTarget target, const Rect& clip, const Rect& rect, std::uint32_t colour,
               std::uint8_t opacity) {
    const Rect area = rect.Intersected(clip);
    if (area.IsEmpty() || opacity == 0)
        return;
    // An edge is drawn only if its own line lies inside the clip, never along the clip's border. A
    // rectangle of one row or column has a single such edge, or it would be blended twice.
    const bool hasTop = clip.top <= rect.top,
               hasBottom = rect.bottom <= clip.bottom && rect.bottom != rect.top;
    const bool hasLeft = clip.left <= rect.left,
               hasRight = rect.right <= clip.right && rect.right != rect.left;
    const auto paint = [&](const Rect& edge) {
        for (int y = edge.top; y <= edge.bottom; ++y)
            for (int x = edge.left; x <= edge.right; ++x) {
                std::uint32_t& pixel = *target.At(x, y);
                // The last case needs weights that add up to 256, as Mix shifts by 8: 200 over 100
                // at opacity 128 gives (25600 + 12800 + 128) >> 8 = 150.
                if (opacity == 255)
                    pixel = colour;
                else if (Blit::IsLayerPixel(target.premultiplied, pixel))
                    pixel = BlendPremultiplied(pixel, colour, opacity);
                else
                    pixel = Blit::Mix(colour, opacity, pixel, 256u - opacity);
            }
    };
    if (hasTop)
        paint({area.left, area.right, rect.top, rect.top});
    if (hasBottom)
        paint({area.left, area.right, rect.bottom, rect.bottom});
    // Corners only once, or they would stand out.
    const int top = area.top + (hasTop ? 1 : 0), bottom = area.bottom - (hasBottom ? 1 : 0);
    if (hasLeft)
        paint({rect.left, rect.left, top, bottom});
    if (hasRight)
        paint({rect.right, rect.right, top, bottom});
}

void RoundRect(PixelTarget target, const Rect& clip, const Rect& rect, int radius, bool filled,
               std::uint32_t colour, std::uint8_t opacity) {
    const Rect area = rect.Intersected(clip);
    if (area.IsEmpty())
        return;
    const auto fill = [&](const Rect& part) { FillRect(target, clip, part, colour, opacity); };
    // The space between inner and rect is split into four straight bands and four corners. The
    // parts mustn't overlap, or a translucent colour would show twice there.
    const Rect inner = rect.Inset(radius);
    if (radius > 0) {
        fill({rect.left, inner.left - 1, inner.top, inner.bottom});
        fill({inner.right + 1, rect.right, inner.top, inner.bottom});
        fill({inner.left, inner.right, rect.top, inner.top - 1});
        fill({inner.left, inner.right, inner.bottom + 1, rect.bottom});

        // Rows next to the straight bands, then columns for what remains of the corner. Positions count from
        // the inner rectangle outwards.
        const EdgePainter edge(target, clip, colour);
        // The diagonal meets the arc at about 0.71 of the radius, so this many rows reach past it
        // and the columns can close the rest. Radius 4 gives 3 rows.
        const int steps = static_cast<int>(std::ceil(0.75f * static_cast<float>(radius)));
        for (int i = 0; i < steps; ++i) {
            // Measured at the middle of the row. For radius 4 and i = 0, x is sqrt(16 - 0.25) =
            // 3.97: three full pixels, and a fourth at 97 percent of the opacity.
            const float across = static_cast<float>(i) + 0.5f;
            const float x =
                std::sqrt(static_cast<float>(radius) * static_cast<float>(radius) - across * across);
            const int whole = static_cast<int>(x);
            const unsigned alpha = ToAlpha((x - static_cast<float>(whole)) * static_cast<float>(opacity));
            const int above = inner.top - 1 - i, below = inner.bottom + 1 + i;
            for (const int y : {above, below}) {
                fill({inner.left - whole, inner.left - 1, y, y});
                edge(inner.left - 1 - whole, y, alpha);
                fill({inner.right + 1, inner.right + whole, y, y});
                edge(inner.right + 1 + whole, y, alpha);
            }
            // The rows have covered this column already, and painting it again would blend twice.
            // At radius 10, i = 7 reaches only 6 of the 8 rows.
            if (whole < steps)
                continue;
            const int before = inner.left - 1 - i, after = inner.right + 1 + i;
            for (const int column : {before, after}) {
                // Begins just beyond the rows, and is empty when whole equals steps.
                fill({column, column, inner.top - whole, inner.top - 1 - steps});
                edge(column, inner.top - 1 - whole, alpha);
                fill({column, column, inner.bottom + 1 + steps, inner.bottom + whole});
                edge(column, inner.bottom + 1 + whole, alpha);
            }
        }
    }
    // Without this the bands and corners are still drawn; only the middle stays open.
    if (filled)
        fill(inner);
}

void RoundRectFrame(PixelTarget target, const Rect& clip, const Rect& rect, int radius, int thickness,
                    std::uint32_t colour, std::uint8_t opacity) {
    const Rect area = rect.Intersected(clip);
    if (area.IsEmpty())
        return;
    const auto fill = [&](const Rect& part) { FillRect(target, clip, part, colour, opacity); };
    const Rect inner = rect.Inset(radius);
    fill({rect.left, rect.left + thickness - 1, inner.top, inner.bottom});
    fill({rect.right - thickness + 1, rect.right, inner.top, inner.bottom});
    fill({inner.left, inner.right, rect.top, rect.top + thickness - 1});
    fill({inner.left, inner.right, rect.bottom - thickness + 1, rect.bottom});
    if (radius <= 0)
        return;

    const EdgePainter edge(target, clip, colour);
    // One point stands for eight: it is mirrored into the four corners, then again with x and y
    // swapped.
    const auto paintOctants = [&](int x, int y, unsigned alpha) {
        for (const int along : {inner.left - x, inner.right + x}) {
            edge(along, inner.top - y, alpha);
            edge(along, inner.bottom + y, alpha);
        }
        if (x == y) // on the diagonal the octants meet
            return;
        for (const int along : {inner.left - y, inner.right + y}) {
            edge(along, inner.top - x, alpha);
            edge(along, inner.bottom + x, alpha);
        }
    };
    int y = radius;
    double previous = 0;
    for (int x = 0; x < y; ++x) {
        const float height = std::sqrt(static_cast<float>(radius) * static_cast<float>(radius) -
                                       static_cast<float>(x) * static_cast<float>(x));
        // How far the arc lies inside the outer pixel, from 0 to 255. When the height reaches or
        // passes a whole number, this falls back and y moves in by one. Radius 5 gives 0, 26 and
        // 106 for x = 0 to 2; at x = 3 the height is exactly 4, so the value returns to 0 and y
        // becomes 4.
        const double inwards = std::floor(255. * static_cast<double>(std::ceil(height) - height) + 0.5);
        if (inwards < previous)
            --y;
        previous = inwards;
        if (x == 0 && thickness > 0)
            continue; // the straight edges end there
        // Both pixels share the opacity: at 255 with 106 inwards, the outer one gets 149 and the
        // inner one 106.
        paintOctants(x, y, ToAlpha(static_cast<float>((255 - inwards) / 255 * opacity)));
        paintOctants(x, y - 1, ToAlpha(static_cast<float>(inwards / 255 * opacity)));
    }
}

void DrawLine(PixelTarget target, const Rect& clip, Point from, Point to, std::uint32_t colour,
              std::uint8_t opacity) {
    // This takes single points too, so below dx, dy and steps are at least 1.
    if (from.m_x == to.m_x || from.m_y == to.m_y)
        return FillRect(target, clip,
                        {std::min(from.m_x, to.m_x), std::max(from.m_x, to.m_x), std::min(from.m_y, to.m_y),
                         std::max(from.m_y, to.m_y)},
                        colour, opacity);
    if (opacity == 0)
        return;
    // The longer axis moves in every round, the shorter one when its error fills up. From (0, 0)
    // to (4, 2) this visits (0, 0), (1, 1), (2, 1), (3, 2) and (4, 2).
    const int dx = std::abs(to.m_x - from.m_x), dy = std::abs(to.m_y - from.m_y), steps = std::max(dx, dy);
    const int stepX = to.m_x > from.m_x ? 1 : -1, stepY = to.m_y > from.m_y ? 1 : -1;
    int errorX = steps / 2, errorY = steps / 2;
    Point at = from;
    for (int i = 0; i <= steps; ++i) {
        // Pixels outside are passed over while the errors run on, so the clip doesn't change the
        // line's course.
        if (clip.Contains(at)) {
            std::uint32_t& pixel = *target.At(at.m_x, at.m_y);
            pixel = Blit::Blend(colour, pixel, opacity, target.premultiplied);
        }
        if ((errorX += dx) >= steps) {
            errorX -= steps;
            at.m_x += stepX;
        }
        if ((errorY += dy) >= steps) {
            errorY -= steps;
            at.m_y += stepY;
        }
    }
}

} // namespace UI::Raster
