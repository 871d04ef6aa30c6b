/*
 * Replaces the measuring and drawing steps of the base class with calls to an outline renderer,
 * which works from the text itself and not from the mapped glyphs. ApplySize must run after a
 * change of scale, as it sets the renderer's height.
 */
#include "Canvas/UI/Text/FreeTypeFontAGG.h"

#include "Canvas/UI/Text/AGGFontRenderer.h"

#include <algorithm>
#include <cmath>

namespace UI {

FreeTypeFontAGG::FreeTypeFontAGG(Canvas* owner, FontDescription& given) : FreeTypeFont(owner, given) {
    if (!IsValid())
        return;
    renderer = std::make_unique<AGGFontRenderer>(canvas, face, description);
    // The base constructor leaves the metrics at 1 for this kind of font, so they are filled in
    // here.
    FreeTypeFontAGG::ApplySize();
}

FreeTypeFontAGG::~FreeTypeFontAGG() = default;

void FreeTypeFontAGG::ApplySize() {
    // The renderer measures in scaled pixels; dividing brings the metrics back to scale 1.
    const auto metrics = renderer->SetPixelHeight(size * scale);
    ascent = metrics.ascent / scale;
    descent = metrics.descent / scale;
    height = (metrics.ascent + metrics.descent) / scale;
}

bool FreeTypeFontAGG::RenderGlyphs(Run& run, const Target& target) {
    const Point start{run.box.left + run.penX, run.box.top + run.baseline};
    renderer->Draw(run.text, start, run.clip, run.color, run.opacity, run.gamma,
                   {target.pixels, target.size, target.stride, target.premultiplied});
    return true;
}

std::uint32_t FreeTypeFontAGG::MeasureGlyphs(const Text& text, const GlyphRefs&) {
    return text.empty() ? 1 : static_cast<std::uint32_t>(renderer->Measure(text));
}

float FreeTypeFontAGG::GetGammaForContrast(int contrast) const {
    // Large and heavy text needs less correction.
    const float weight = (std::abs(description.styleFloats[0]) + 1) * size * 0.1F * scale;
    // At full contrast, size 10 with no extra weight corrects by 0.3; size 20 has weight 2 and
    // corrects by 0.075.
    const float correction =
        0.3F * std::sqrt(static_cast<float>(std::abs(contrast)) / 255) / std::max(weight * weight, 1.0F);
    return contrast < 0 ? 1 + correction : 1 - correction;
}

} // namespace UI
