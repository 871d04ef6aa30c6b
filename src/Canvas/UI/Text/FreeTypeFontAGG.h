// Writes text from the outlines of its letters, which can be heavier, slanted, wider or farther apart.
#pragma once

#include "Canvas/UI/Text/FreeTypeFont.h"

namespace UI {

class AGGFontRenderer;

// Letters stand at fractions of a pixel, and are hinted in height alone.
class FreeTypeFontAGG final : public FreeTypeFont {
public:
    FreeTypeFontAGG(Canvas* canvas, FontDescription& description);
    ~FreeTypeFontAGG() override;

    void ApplySize() override;

private:
    bool RenderGlyphs(Run& run, const Target& target) override;
    std::uint32_t MeasureGlyphs(const Text& text, const GlyphRefs& refs) override;
    float GetGammaForContrast(int contrast) const override;

    std::unique_ptr<AGGFontRenderer> renderer; // null when the font isn't valid
};

} // namespace UI
