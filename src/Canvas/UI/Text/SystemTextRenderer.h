// Writes the text of fonts whose file can't be read by name or that ask for the system's own way.
#pragma once

#include "Canvas/UI/Text/FontDescription.h"
#include "Canvas/UI/Text/TextAlignment.h"
#include "Platform/Graphics/Font.h"

#include <cstdint>

namespace UI {

namespace Native {
class DIBSection;
}

// [main thread]
class SystemTextRenderer {
public:
    explicit SystemTextRenderer(const FontDescription& fontDescription);

    // In whole points.
    int GetAscent() const;
    int GetDescent() const;
    int GetHeight() const;

    // In points, up to the last letter's edge.
    int Measure(const String& text) const;

    // All but the text's own size is in device pixels.
    void Draw(Point point, const String& text, std::uint32_t color, std::uint8_t alpha, const Rect& clip,
              Native::DIBSection& buffer, const TextAlignment& alignment) const;

private:
    bool IsSmooth(const String& text) const;

    const FontDescription description;
    const Platform::Graphics::Font font;
};

} // namespace UI
