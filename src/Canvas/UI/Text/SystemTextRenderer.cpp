/*
 * Measures and draws text with a typeface that FindSystemFont chose. Measurements are in whole
 * points; Draw scales them to the buffer's device pixels, has PlaceText find the corner, draws the
 * text in white into a bitmap of its own, and blends the wanted colour into the target by the
 * alpha found there. Measure and Draw must agree on which texts are smooth and which letters are
 * wide, or the text would not sit in the room measured for it.
 */
#include "Canvas/UI/Text/SystemTextRenderer.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Text/SystemFont.h"
#include "Canvas/UI/Text/TextBlend.h"
#include "Platform/Graphics/Canvas.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace UI {

namespace {

Platform::Graphics::TypefacePointer OpenTypeface(const FontDescription& description) {
    const auto found = FindSystemFont(description);
    return found ? Platform::Graphics::Typeface::FromFile(found->file, found->faceIndex) : nullptr;
}

int RoundUp(float value) { return static_cast<int>(std::ceil(value)); }

// Without smooth edges this letter would lose its outer strokes.
bool IsWide(char letter) { return letter == 'w' || letter == 'W'; }

} // namespace

SystemTextRenderer::SystemTextRenderer(const FontDescription& fontDescription)
    : description(fontDescription), font{OpenTypeface(fontDescription), fontDescription.size} {}

int SystemTextRenderer::GetAscent() const { return RoundUp(-font.GetMetrics().ascent); }

int SystemTextRenderer::GetDescent() const { return RoundUp(font.GetMetrics().descent); }

int SystemTextRenderer::GetHeight() const {
    const auto metrics = font.GetMetrics();
    // Rounds the sum once, so it can be less than ascent and descent together: 9.2 and 2.3 without
    // leading give 12, while rounded singly they give 10 and 3.
    return RoundUp(metrics.descent - metrics.ascent + metrics.leading);
}

bool SystemTextRenderer::IsSmooth(const String& text) const {
    return description.antialias == 1 && text != "+" && text != "-" && text != "_";
}

int SystemTextRenderer::Measure(const String& text) const {
    if (text.IsEmpty())
        return 0;
    const int width = RoundUp(font.GetTextBounds(text.GetView()).right);
    if (IsSmooth(text))
        return width;
    // A wide first letter and a wide last letter add a point each, so "w" alone gets 2. Draw
    // shifts the text into the first of them.
    return width + IsWide(text[0]) + IsWide(text[text.GetLength() - 1]);
}

void SystemTextRenderer::Draw(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                              const Rect& clip, Native::DIBSection& buffer,
                              const TextAlignment& alignment) const {
    if (text.IsEmpty() || !buffer.HasPixels())
        return;
    const float scale = buffer.GetScale();
    const Size extent = Size{Measure(text), GetHeight()}.Scaled(scale);
    const Point start = PlaceText(point, extent, alignment, scale);
    const bool isSmooth = IsSmooth(text);
    const int shift = !isSmooth && IsWide(text[0]) ? RoundToInt(scale) : 0;

    // Letters may reach beyond what they measure.
    const int margin = RoundUp(font.size * scale);
    // Cutting to the clip and to the buffer keeps the rows and columns written below inside the
    // target.
    const Rect box =
        Rect::At(start, extent).Inset(-margin).Intersected(clip).Intersected(Rect::At({}, buffer.GetSize()));
    if (box.IsEmpty())
        return;
    // Begins as zeros, so pixels that no letter touches have no coverage and are skipped when
    // blending.
    std::vector<std::uint32_t> words(std::size_t(box.GetWidth()) * box.GetHeight());
    Platform::Graphics::Canvas canvas({words.data(), box.GetWidth(), box.GetHeight(), box.GetWidth()});
    const Platform::Graphics::Font scaled{font.typeface, font.size * scale};
    const auto x = static_cast<float>(start.m_x + shift - box.left),
               y = static_cast<float>(start.m_y - box.top);
    // The ascent is negative, so subtracting it goes down from the top of the text.
    const float baseline = y - scaled.GetMetrics().ascent;
    canvas.DrawText(text.GetView(), {x, baseline}, scaled, {.color = 0xFFFFFFFF});
    if (description.underline) {
        // Size 28 gives a thickness of 2, and size 6 still gives 1. With size 28 and a baseline of
        // 30, the line covers 32 to 34.
        const float thickness = std::max(1.0F, std::round(scaled.size / 14));
        const float top = std::round(baseline) + thickness;
        canvas.DrawRect({x, top, x + scaled.MeasureText(text.GetView()), top + thickness},
                        {.color = 0xFFFFFFFF});
    }

    for (int row = 0; row < box.GetHeight(); ++row) {
        std::uint32_t* const pixels = buffer.GetRow(box.top + row) + box.left;
        const std::uint32_t* const drawn = &words[std::size_t(row) * box.GetWidth()];
        for (int column = 0; column < box.GetWidth(); ++column) {
            // Without smooth edges, an alpha of 128 or more counts as full coverage and anything
            // less as none.
            const unsigned coverage = isSmooth ? drawn[column] >> 24 : drawn[column] >> 31 ? 255 : 0;
            if (coverage)
                pixels[column] =
                    BlendText(pixels[column], color, DivideBy255(coverage * alpha), buffer.IsPremultiplied());
        }
    }
}

} // namespace UI
