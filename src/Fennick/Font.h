// A font for classic windows that draws text like the toolkit's views.
#pragma once

#include "Canvas/UI/Text/Font.h"
#include "Kelvane/SkiaSupport.h"

namespace Fennick {

// A description whose name ends in ".ttf" means a font file among the program's resources, any other a
// family.
class Font final : public UI::Font {
public:
    Font(UI::Canvas* canvas, const UI::FontDescription& description);

    // The same at every scale.
    int MeasureString(const String& text, float scale) const override;

    UI::Rect DrawString(UI::Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                        UI::Rect clip, const std::shared_ptr<UI::Native::DIBSection>& buffer,
                        const UI::TextAlignment& alignment) const override;

    // Draws nothing.
    UI::Rect RenderString(UI::Point, const String&, std::uint32_t, std::uint8_t, UI::Rect,
                          UI::Native::DIBSection&, const UI::TextAlignment&) const override {
        return {};
    }

    std::shared_ptr<const Platform::Graphics::Typeface> GetTypeface() const override {
        return state.font.typeface;
    }

private:
    struct State {
        Kelvane::Typeface typeface;
        Platform::Graphics::Font font;
    };

    static State MakeState(const UI::FontDescription& description);
    Font(UI::Canvas* canvas, const UI::FontDescription& description, State newState);

    // The text as the font can write it. May change the font's typeface.
    std::string Prepare(const String& text, Platform::Graphics::Font& font) const;

    const State state;
};

} // namespace Fennick
