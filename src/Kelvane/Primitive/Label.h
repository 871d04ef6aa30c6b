// One line of text.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/View.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Kelvane::Primitive {

enum class TextAlignment : std::uint32_t { AlignLeft, AlignCenter, AlignRight };

// What stands in the middle: the box around all glyphs, the ascent, or the baseline itself.
enum class BaselinePlacement : std::uint32_t { CenterGlyphBounds, CenterAscent, MidHeight };

// As large as its text; without a parent, a label takes that size with each new font.
class Label : public View,
              public HasParameterizedIntrinsicSize<Label>,
              public HasBaseline<Label>,
              public DrawsWithSkia {
public:
    explicit Label(const Rect& viewFrame = {}) : View(viewFrame) {}

    void Draw(DrawContext& context, const Rect& viewBounds) override;

    const std::string& GetText() const { return text; }

    TextAlignment GetTextAlignment() const { return alignment; }

    void SetText(std::string newText);
    void SetTextColor(const Color& color);

    void SetTextAlignment(TextAlignment newAlignment);
    void SetBaselinePlacement(BaselinePlacement placement);
    void SetFont(const Typeface& font);

    // Without a mode the whole text is drawn. A change shows at the next drawing, which isn't asked for here.
    void SetTruncationMode(std::optional<TextTruncationMode> mode) { truncation = mode; }

    // What a label of this width draws: with an ellipsis in place of what doesn't fit, if there is a mode.
    std::string GetShownText(float width);

    // The size of the whole text.
    Size MeasureContent();
    // The width of another text in this label.
    float MeasureText(const std::string& otherText);
    // The distance of the baseline from the top of a label of this height.
    float GetBaseline(float height) const;

protected:
    // For labels that have more than a text. The border's alpha becomes the opacity of all later drawing.
    void DrawBackground(DrawContext& context, const std::optional<Color>& background,
                        const std::optional<Color>& border) const;

private:
    Platform::Graphics::Font MakeFont() const;
    Typeface typeface;
    std::string text;
    TextAlignment alignment = TextAlignment::AlignCenter;
    Color textColor{0, 0, 0, 1};
    std::optional<TextTruncationMode> truncation;
    BaselinePlacement baselinePlacement = BaselinePlacement::CenterGlyphBounds;
};

} // namespace Kelvane::Primitive
