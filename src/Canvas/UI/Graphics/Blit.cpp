#include "Canvas/UI/Graphics/Blit.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/PixelMath.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace UI::Blit {

namespace {

// Calls the function with each pair of rows and their length. Raw pixels have no known height.
template <typename Function>
void ForEachRow(PixelSource source, Rect rect, PixelTarget target, Point point, Function function) {
    constexpr int anyHeight = std::numeric_limits<int>::max();
    Rect destination = Rect::At(point, rect.GetSize());
    ClipBlitRects(rect, destination, {source.stride, anyHeight}, {target.stride, anyHeight}, nullptr);
    if (destination.IsEmpty())
        return;
    for (int y = 0; y < rect.GetHeight(); ++y)
        function(source.At(rect.left, rect.top + y), target.At(destination.left, destination.top + y),
                 rect.GetWidth());
}

void CopyRow(const std::uint32_t* source, std::uint32_t* pixels, int count) {
    std::memmove(pixels, source, static_cast<std::size_t>(count) * sizeof *pixels);
}

template <typename Function>
void ForEachPixel(PixelSource source, const Rect& rect, PixelTarget target, Point point, Function function) {
    ForEachRow(source, rect, target, point, [&](const std::uint32_t* from, std::uint32_t* to, int count) {
        for (int x = 0; x < count; ++x)
            to[x] = function(from[x], to[x]);
    });
}

// Four pixels at a time, with 16 bits per channel.

__m128i Load(const std::uint32_t* pixels) {
    return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels));
}

void Store(std::uint32_t* pixels, __m128i value) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels), value);
}

bool AreAll(__m128i lanes, int value) {
    return _mm_movemask_epi8(_mm_cmpeq_epi32(lanes, _mm_set1_epi32(value))) == 0xFFFF;
}

__m128i Select(__m128i mask, __m128i a, __m128i b) {
    return _mm_or_si128(_mm_and_si128(mask, a), _mm_andnot_si128(mask, b));
}

// (source * sourceWeight + pixels * weight + 128) / 256 for each channel, opaque. Weights are the same for
// all channels of a pixel, in both halves of its 32 bits.
__m128i Mix(__m128i source, __m128i sourceWeight, __m128i pixels, __m128i weight) {
    const __m128i zero = _mm_setzero_si128(), half = _mm_set1_epi16(128);
    const auto mixHalf = [&](__m128i s, __m128i sw, __m128i p, __m128i pw) {
        // Only pixels that claim to be premultiplied and aren't reach the limit.
        return _mm_srli_epi16(
            _mm_adds_epu16(_mm_adds_epu16(_mm_mullo_epi16(s, sw), _mm_mullo_epi16(p, pw)), half), 8);
    };
    const __m128i low =
        mixHalf(_mm_unpacklo_epi8(source, zero), _mm_unpacklo_epi32(sourceWeight, sourceWeight),
                _mm_unpacklo_epi8(pixels, zero), _mm_unpacklo_epi32(weight, weight));
    const __m128i high =
        mixHalf(_mm_unpackhi_epi8(source, zero), _mm_unpackhi_epi32(sourceWeight, sourceWeight),
                _mm_unpackhi_epi8(pixels, zero), _mm_unpackhi_epi32(weight, weight));
    return _mm_or_si128(_mm_packus_epi16(low, high), _mm_set1_epi32(static_cast<int>(Opaque)));
}

__m128i InBothHalves(__m128i lanes) { return _mm_or_si128(lanes, _mm_slli_epi32(lanes, 16)); }

// WithOpacity is for an opacity below 255; without it only the pixels' alpha counts.
template <bool WithOpacity>
void BlendRow(const std::uint32_t* source, std::uint32_t* pixels, int count, float opacity,
              bool premultiplied) {
    const auto weigh = [opacity](unsigned alpha) { return WithOpacity ? GetWeight(alpha, opacity) : alpha; };
    const auto blendPixel = [&](int x) {
        pixels[x] = Blend(source[x], pixels[x], weigh(GetAlpha(source[x])), premultiplied);
    };
    const __m128i full = _mm_set1_epi32(255);
    int x = 0;
    for (; x + 4 <= count; x += 4) {
        const __m128i s = Load(source + x);
        __m128i weight = _mm_srli_epi32(s, 24);
        if (AreAll(weight, 0))
            continue;
        if constexpr (WithOpacity)
            weight = _mm_cvtps_epi32(_mm_mul_ps(
                _mm_mul_ps(_mm_cvtepi32_ps(weight), _mm_set1_ps(AboveInverse)), _mm_set1_ps(opacity)));
        if (AreAll(weight, 255)) {
            Store(pixels + x, s);
            continue;
        }
        const __m128i d = Load(pixels + x);
        if (premultiplied && !AreAll(_mm_srli_epi32(d, 24), 255)) {
            for (int i = x; i < x + 4; ++i)
                blendPixel(i);
            continue;
        }
        const __m128i mixed = Mix(s, InBothHalves(weight), d, InBothHalves(_mm_sub_epi32(full, weight)));
        const __m128i unseen = _mm_cmpeq_epi32(weight, _mm_setzero_si128());
        Store(pixels + x, Select(_mm_cmpeq_epi32(weight, full), s, Select(unseen, d, mixed)));
    }
    for (; x < count; ++x)
        blendPixel(x);
}

void BlendPremultipliedRow(const std::uint32_t* source, std::uint32_t* pixels, int count) {
    const __m128i full = _mm_set1_epi32(255), fullWeight = _mm_set1_epi16(255);
    const auto blend = [&](__m128i s, __m128i d) {
        const __m128i alpha = _mm_srli_epi32(s, 24);
        const __m128i mixed = Mix(s, fullWeight, d, InBothHalves(_mm_sub_epi32(full, alpha)));
        const __m128i unseen = _mm_cmpeq_epi32(alpha, _mm_setzero_si128());
        return Select(_mm_cmpeq_epi32(alpha, full), s, Select(unseen, d, mixed));
    };
    int x = 0;
    for (; x + 4 <= count; x += 4) {
        const __m128i s = Load(source + x);
        const __m128i alpha = _mm_srli_epi32(s, 24);
        if (AreAll(alpha, 0))
            continue;
        Store(pixels + x, AreAll(alpha, 255) ? s : blend(s, Load(pixels + x)));
    }
    for (; x < count; ++x) {
        const __m128i result = blend(_mm_cvtsi32_si128(static_cast<int>(source[x])),
                                     _mm_cvtsi32_si128(static_cast<int>(pixels[x])));
        pixels[x] = static_cast<std::uint32_t>(_mm_cvtsi128_si32(result));
    }
}

// Triangular noise of about half a step to either side, the same in every call.
class DitherNoise {
public:
    int Next() {
        const int first = Step(), second = Step();
        return static_cast<std::int8_t>(
            RoundToEven(static_cast<float>(first - second) * 128.f * std::bit_cast<float>(0x38000100u)));
    }

private:
    int Step() {
        state = state * 214013 + 2531011;
        return static_cast<int>(state >> 16 & 0x7FFF);
    }

    std::uint64_t state = 1;
};

std::uint32_t LerpWithNoise(std::uint32_t source, std::uint32_t pixel, unsigned weight, int noise) {
    const unsigned rest = 255 - weight;
    const auto add = static_cast<std::uint32_t>(noise);
    const std::uint32_t redBlue =
        ((source & RedBlue) * weight + (pixel & RedBlue) * rest + add * 0x10001 + 0x00800080) >> 8;
    const std::uint32_t green =
        ((source & Green) * weight + (pixel & Green) * rest + add * 0x100 + 0x00008000) >> 8;
    return (redBlue & RedBlue) | (green & Green) | Opaque;
}

using BlendFunction = void(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target,
                           Point point, std::uint8_t opacity);

// Blends only what lies in both buffers.
template <typename Source, typename Destination>
void BlendClipped(BlendFunction& blend, bool hasAlpha, const Source& source, Rect sourceRect,
                  Destination& destination, Point point, std::uint8_t opacity, const Rect* clip) {
    Rect place = Rect::At(point, sourceRect.GetSize());
    ClipBlitRects(sourceRect, place, source.GetSize(), destination.GetSize(), clip);
    if (!place.IsEmpty())
        blend(hasAlpha, GetSource(source), sourceRect, GetTarget(destination), place.GetPosition(), opacity);
}

} // namespace

void ClipBlitRects(Rect& source, Rect& destination, Size sourceSize, Size destinationSize, const Rect* clip) {
    const Point offset = source.GetPosition() - destination.GetPosition();
    destination = source.Intersected(Rect::At({}, sourceSize)).Moved(Point() - offset);
    destination = destination.Intersected(Rect::At({}, destinationSize));
    if (clip)
        destination = destination.Intersected(*clip);
    source = destination.Moved(offset);
}

PixelSource GetSource(const Native::DIBSection& buffer) { return {buffer.GetPixels(), buffer.GetStride()}; }

PixelSource GetSource(const DIBits& bitmap) { return {bitmap.pixels.get(), bitmap.stride}; }

PixelTarget GetTarget(Native::DIBSection& buffer) {
    return {buffer.GetPixels(), buffer.GetStride(), buffer.IsPremultiplied()};
}

PixelTarget GetTarget(DIBits& bitmap) { return {bitmap.pixels.get(), bitmap.stride}; }

void AlphaBlend(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target, Point point,
                std::uint8_t opacity) {
    if (opacity == 0)
        return;
    if (opacity == 255 && !hasAlpha)
        return ForEachRow(source, sourceRect, target, point, CopyRow);
    const auto row = opacity == 255 ? BlendRow<false> : BlendRow<true>;
    ForEachRow(source, sourceRect, target, point,
               [&](const std::uint32_t* from, std::uint32_t* to, int count) {
                   row(from, to, count, opacity, target.premultiplied);
               });
}

void BlendPremultiplied(PixelSource source, const Rect& sourceRect, PixelTarget target, Point point) {
    ForEachRow(source, sourceRect, target, point, BlendPremultipliedRow);
}

void BlendKeepAlpha(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target,
                    Point point, std::uint8_t opacity) {
    if (opacity < 255 || !hasAlpha)
        return AlphaBlend(hasAlpha, source, sourceRect, target, point, opacity);
    ForEachPixel(source, sourceRect, target, point, [&target](std::uint32_t s, std::uint32_t d) {
        const unsigned alpha = GetAlpha(s);
        if (alpha == 0)
            return d;
        if (IsLayerPixel(target.premultiplied, d))
            return UI::BlendPremultiplied(d, s, alpha);
        const std::uint32_t colour = alpha >= 128 ? s : Lerp(s, d, 2 * alpha);
        return (colour & ~Opaque) | std::max(alpha, GetAlpha(d)) << 24;
    });
}

void BlendDithered(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target, Point point,
                   std::uint8_t opacity) {
    if (opacity > 0) // at 255, too, alpha counts whatever the source says
        return AlphaBlend(true, source, sourceRect, target, point, opacity);
    if (!hasAlpha)
        return ForEachRow(source, sourceRect, target, point, CopyRow);
    DitherNoise noise;
    ForEachPixel(source, sourceRect, target, point, [&](std::uint32_t s, std::uint32_t d) {
        const unsigned alpha = GetAlpha(s);
        if (alpha == 0 || alpha == 255 || IsLayerPixel(target.premultiplied, d))
            return Blend(s, d, alpha, target.premultiplied);
        return LerpWithNoise(s, d, alpha, noise.Next());
    });
}

void CopyToNativeBuffer(PixelSource source, const Rect& sourceRect, PixelTarget target, Point point) {
    ForEachPixel(source, sourceRect, target, point, [&target](std::uint32_t s, std::uint32_t d) {
        return Composite(s, d, GetAlpha(s), target.premultiplied);
    });
}

void BlendBitmap(const Native::DIBSection& source, const Rect& sourceRect, Native::DIBSection& destination,
                 Point point, bool hasAlpha, std::uint8_t opacity, const Rect* clip) {
    BlendClipped(AlphaBlend, hasAlpha, source, sourceRect, destination, point, opacity, clip);
}

void BlendBitmapToPixelBuffer(const DIBits& source, const Rect& sourceRect, Native::DIBSection& destination,
                              Point point, std::uint8_t opacity, const Rect* clip) {
    BlendClipped(AlphaBlend, source.hasAlpha, source, sourceRect, destination, point, opacity, clip);
}

void CopyPixelBufferToBitmap(const Native::DIBSection& source, const Rect& sourceRect, DIBits& destination,
                             Point point, bool hasAlpha, std::uint8_t opacity, const Rect* clip) {
    BlendClipped(AlphaBlend, hasAlpha, source, sourceRect, destination, point, opacity, clip);
}

void BlendPixelBufferKeepAlpha(const Native::DIBSection& source, const Rect& sourceRect,
                               Native::DIBSection& destination, Point point, bool hasAlpha,
                               std::uint8_t opacity, const Rect* clip) {
    BlendClipped(BlendKeepAlpha, hasAlpha, source, sourceRect, destination, point, opacity, clip);
}

void BlendBitmapDithered(const DIBits& source, const Rect& sourceRect, Native::DIBSection& destination,
                         Point point, std::uint8_t opacity, const Rect* clip) {
    BlendClipped(BlendDithered, source.hasAlpha, source, sourceRect, destination, point, opacity, clip);
}

} // namespace UI::Blit
