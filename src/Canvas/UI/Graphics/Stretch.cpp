#include "Canvas/UI/Graphics/Stretch.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/PixelMath.h"

#include <algorithm>
#include <cmath>

namespace UI::Blit {

namespace {

// The source's rows or columns along one axis.
struct Axis {
    Axis(int sourceExtent, int targetExtent)
        : count(sourceExtent), scale(static_cast<float>(sourceExtent) / static_cast<float>(targetExtent)) {}

    int Limit(float position) const { return std::clamp(static_cast<int>(position), 0, count - 1); }

    int count;
    float scale;
};

// One word per channel.
__m128i Widen(std::uint32_t pixel) {
    const __m128i zero = _mm_setzero_si128();
    return _mm_unpacklo_epi16(_mm_unpacklo_epi8(_mm_cvtsi32_si128(static_cast<int>(pixel)), zero), zero);
}

std::uint32_t Narrow(__m128 channels) {
    const __m128i words = _mm_cvtps_epi32(channels);
    const __m128i halves = _mm_packs_epi32(words, words);
    return static_cast<std::uint32_t>(_mm_cvtsi128_si32(_mm_packus_epi16(halves, halves)));
}

// The source's rows or columns that one of the target covers.
struct Footprint {
    Footprint(const Axis& axis, int position) {
        const float start = (static_cast<float>(position) - 0.5f) * axis.scale, end = start + axis.scale;
        first = axis.Limit(start);
        last = axis.Limit(end);
        if (first == last)
            return;
        if (static_cast<float>(last) - start <= end - static_cast<float>(last))
            ++first;
        else
            --last;
    }

    int first;
    int last;
};

class BoxSampler {
public:
    BoxSampler(PixelSource pixels, const Rect& rect, const Axis& xAxis, const Axis& yAxis)
        : source(pixels), corner(rect.GetPosition()), columns(xAxis), rows(yAxis) {}

    void StartRow(int v) { box = Footprint(rows, v); }

    std::uint32_t operator()(int u) const {
        const Footprint across(columns, u);
        if (across.first == across.last && box.first == box.last)
            return *source.At(corner.m_x + across.first, corner.m_y + box.first);
        __m128i sum = _mm_setzero_si128();
        for (int y = box.first; y <= box.last; ++y)
            for (int x = across.first; x <= across.last; ++x)
                sum = _mm_add_epi32(sum, Widen(*source.At(corner.m_x + x, corner.m_y + y)));
        const int count = (across.last - across.first + 1) * (box.last - box.first + 1);
        return Narrow(_mm_mul_ps(_mm_cvtepi32_ps(sum), _mm_set1_ps(1.f / static_cast<float>(count))));
    }

private:
    PixelSource source;
    Point corner;
    Axis columns;
    Axis rows;
    Footprint box{rows, 0};
};

class BilinearSampler {
public:
    BilinearSampler(PixelSource pixels, const Rect& rect, const Axis& xAxis, const Axis& yAxis)
        : source(pixels), corner(rect.GetPosition()), columns(xAxis), rows(yAxis) {}

    void StartRow(int v) { down = Neighbours(rows, v); }

    std::uint32_t operator()(int u) const {
        const Neighbours across(columns, u);
        const auto weigh = [this](int x, int y, float weight) {
            return _mm_mul_ps(_mm_cvtepi32_ps(Widen(*source.At(corner.m_x + x, corner.m_y + y))),
                              _mm_set1_ps(weight));
        };
        __m128 sum = weigh(across.next, down.next, down.second * across.second);
        sum = _mm_add_ps(sum, weigh(across.nearest, down.next, down.second * across.first));
        sum = _mm_add_ps(sum, weigh(across.next, down.nearest, down.first * across.second));
        return Narrow(_mm_add_ps(sum, weigh(across.nearest, down.nearest, down.first * across.first)));
    }

private:
    // Two rows or columns with their shares; centres are mapped onto centres.
    struct Neighbours {
        Neighbours(const Axis& axis, int position) {
            const float place =
                std::max(0.f, (static_cast<float>(position) + 0.5f - 0.5f / axis.scale) * axis.scale);
            nearest = axis.Limit(place);
            next = std::min(nearest + 1, axis.count - 1);
            first = static_cast<float>(nearest + 1) - place;
            second = place - static_cast<float>(nearest);
        }

        int nearest;
        int next;
        float first;
        float second;
    };

    PixelSource source;
    Point corner;
    Axis columns;
    Axis rows;
    Neighbours down{rows, 0};
};

template <typename Sampler>
void Draw(Sampler sampler, PixelTarget target, const Rect& targetRect, const Rect& area, bool hasAlpha,
          std::uint8_t opacity) {
    for (int y = area.top; y <= area.bottom; ++y) {
        sampler.StartRow(y - targetRect.top);
        std::uint32_t* row = target.At(0, y);
        for (int x = area.left; x <= area.right; ++x) {
            const std::uint32_t sample = sampler(x - targetRect.left);
            if (!hasAlpha)
                row[x] = sample;
            else if (opacity == 255)
                row[x] = Composite(sample, row[x], GetAlpha(sample), target.premultiplied);
            else
                row[x] = Blend(sample, row[x], GetWeight(GetAlpha(sample), opacity), target.premultiplied);
        }
    }
}

} // namespace

void StretchBlit(PixelSource source, const Rect& sourceRect, PixelTarget target, const Rect& targetRect,
                 const Rect& clip, bool hasAlpha, std::uint8_t opacity, ScaleFilter filter) {
    const Rect area = targetRect.Intersected(clip);
    if (area.IsEmpty())
        return;
    if (sourceRect.GetSize() == targetRect.GetSize()) {
        const Point offset = sourceRect.GetPosition() - targetRect.GetPosition();
        return AlphaBlend(hasAlpha, source, area.Moved(offset), target, area.GetPosition(), opacity);
    }
    const Rect from{std::max(sourceRect.left, 0), std::min(sourceRect.right, source.stride - 1),
                    std::max(sourceRect.top, 0), sourceRect.bottom};
    if (from.IsEmpty())
        return;
    // The whole rectangle gives the scale, also where only a part of it can be seen.
    const Axis columns(from.GetWidth(), targetRect.GetWidth()),
        rows(from.GetHeight(), targetRect.GetHeight());
    if (filter == ScaleFilter::Box)
        Draw(BoxSampler(source, from, columns, rows), target, targetRect, area, hasAlpha, opacity);
    else if (filter == ScaleFilter::Bilinear)
        Draw(BilinearSampler(source, from, columns, rows), target, targetRect, area, hasAlpha, opacity);
}

void StretchBitmap(const DIBits& source, const Rect& sourceRect, DIBits& destination,
                   const Rect& destinationRect, ScaleFilter filter) {
    destination.hasAlpha = source.hasAlpha;
    const Rect from = sourceRect.Intersected(Rect::At({}, source.GetSize()));
    const Rect to = destinationRect.Intersected(Rect::At({}, destination.GetSize()));
    if (!from.IsEmpty() && !to.IsEmpty())
        StretchBlit(GetSource(source), from, GetTarget(destination), to, to, false, 255, filter);
}

} // namespace UI::Blit
