// The font of the classic windows: all text that they measure, shorten or draw goes through it.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Text/FontDescription.h"
#include "Canvas/UI/Text/TextAlignment.h"
#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Platform::Graphics {
class Typeface;
}

namespace UI {

class Canvas;
class FreeTypeFont;
class SystemTextRenderer;

namespace Native {
class DIBSection;
}

enum class EllipsisMode : std::uint32_t { End = 0, Middle = 1 };

// Lengths are in points. A font never changes; it belongs to the canvas that made it. [main thread]
class Font : noncopyable, public Trackable {
public:
    // Never fails: where no font file can be read, the system's renderer writes the text.
    Font(Canvas* canvas, const FontDescription& description);
    virtual ~Font();

    const FontDescription& GetDescription() const { return description; }

    int GetAscent() const { return ascent; }

    int GetDescent() const { return descent; }

    int GetHeight() const { return height; }

    // The width on a buffer of this scale.
    virtual int MeasureString(const String& text, float scale) const;
    // The same, remembered by the canvas.
    int GetStringWidth(const String& text, float scale) const;

    // The colour is 0xAARRGGBB. Returns what was drawn on, empty when there is nothing to report.
    virtual Rect DrawString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                            Rect clip, const std::shared_ptr<Native::DIBSection>& buffer,
                            const TextAlignment& alignment = {}) const;
    virtual Rect RenderString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                              Rect clip, Native::DIBSection& buffer,
                              const TextAlignment& alignment = {}) const;

    // The text itself when it is narrower than maxWidth, else shortened with an ellipsis: "..." unless the
    // caller has another one. Empty when that doesn't fit.
    String TruncateWithEllipsis(const String& text, int maxWidth,
                                EllipsisMode mode = EllipsisMode::End) const;
    String TruncateWithEllipsis(const String& text, int maxWidth, EllipsisMode mode,
                                std::optional<String>& ellipsis) const;

    // What the canvas makes of a text before it is measured or drawn.
    String ApplyTextTransform(const String& text) const;

    // Null when the system's renderer, or a derived class, writes the text.
    FreeTypeFont* GetFreeTypeFont() const { return freeTypeFont.get(); }

    // For others that draw text in this font. Null when no file is known.
    virtual std::shared_ptr<const Platform::Graphics::Typeface> GetTypeface() const;

    // How many fonts there are, and how many of them use the system's renderer.
    static unsigned GetCount();
    static unsigned GetSystemRendererCount();

protected:
    // For fonts that draw by themselves.
    Font(Canvas* canvas, const FontDescription& description, int ascent, int descent, int height);

private:
    Canvas* const canvas;
    FontDescription description;
    int ascent = 1;
    int descent = 1;
    int height = 1;
    std::unique_ptr<FreeTypeFont> freeTypeFont;
    std::unique_ptr<SystemTextRenderer> systemRenderer;
};

} // namespace UI
