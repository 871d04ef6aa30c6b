/*
 * Settles at construction whether FreeType or the system's renderer writes a font's text, then
 * passes measuring and drawing on to it. Both paths first let the canvas transform the text.
 * Callers work in points: RenderString scales them to the buffer's pixels, and MeasureString
 * scales its result back. GetStringWidth puts the canvas's cache before MeasureString, and
 * TruncateWithEllipsis tries its candidates through it.
 */
#include "Canvas/UI/Text/Font.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Text/FreeTypeFontAGG.h"
#include "Canvas/UI/Text/StringWidthCache.h"
#include "Canvas/UI/Text/SystemTextRenderer.h"
#include "Platform/Base/Text.h"
#include "Platform/Graphics/Typeface.h"
#include "VyxBase/Util/ConfigFile.h"

#include <atomic>
#include <cmath>

namespace UI {

namespace {

// Both constructors raise the first; the second counts only fonts that hold a SystemTextRenderer.
std::atomic<unsigned> fontCount = 0, systemRendererCount = 0;

bool IsSystemRendererForced() {
    return Util::ConfigFile("com.quellmark").GetBool("ForceSystemFontRenderer", false);
}

} // namespace

Font::Font(Canvas* owner, const FontDescription& given) : canvas(owner), description(given) {
    ++fontCount;
    if (!IsSystemRendererForced() && description.systemRenderer == 0) {
        if (description.rendererKind == 2)
            freeTypeFont = std::make_unique<FreeTypeFontAGG>(canvas, description);
        else
            freeTypeFont = std::make_unique<FreeTypeFont>(canvas, description);
        if (freeTypeFont->IsValid()) {
            ascent = static_cast<int>(freeTypeFont->GetAscent());
            descent = static_cast<int>(freeTypeFont->GetDescent());
            height = static_cast<int>(freeTypeFont->GetHeight());
            return;
        }
        // The other methods test freeTypeFont first, so one that isn't valid has to go before the
        // system's renderer can take over.
        freeTypeFont.reset();
    }
    ++systemRendererCount;
    systemRenderer = std::make_unique<SystemTextRenderer>(description);
    ascent = systemRenderer->GetAscent();
    descent = systemRenderer->GetDescent();
    height = systemRenderer->GetHeight();
}

// Makes neither renderer, so the base class would measure 0 and draw nothing: a derived class has
// to override MeasureString and RenderString.
Font::Font(Canvas* owner, const FontDescription& given, int givenAscent, int givenDescent, int givenHeight)
    : canvas(owner), description(given), ascent(givenAscent), descent(givenDescent), height(givenHeight) {
    description.systemRenderer = 1;
    ++fontCount;
}

std::shared_ptr<const Platform::Graphics::Typeface> Font::GetTypeface() const {
    return description.path.IsEmpty()
               ? nullptr
               : Platform::Graphics::Typeface::FromFile(description.path.GetBytes(),
                                                        static_cast<int>(description.faceIndex.value_or(0)));
}

Font::~Font() {
    // Asks for the renderer, not the description, because the protected constructor sets
    // description.systemRenderer without raising this count.
    if (systemRenderer)
        --systemRendererCount;
    --fontCount;
}

unsigned Font::GetCount() { return fontCount; }

unsigned Font::GetSystemRendererCount() { return systemRendererCount; }

String Font::ApplyTextTransform(const String& text) const {
    return canvas ? canvas->TransformText(text) : text;
}

int Font::MeasureString(const String& text, float scale) const {
    const String shown = ApplyTextTransform(text);
    if (!freeTypeFont)
        return systemRenderer ? systemRenderer->Measure(shown) : 0;
    // The FreeType font keeps the scale of its last use, perhaps that of a buffer, so it is set
    // anew before measuring.
    freeTypeFont->SetScale(scale);
    freeTypeFont->ApplySize();
    FreeTypeFont::GlyphRefs refs;
    // Back to points, rounded up: 45 pixels at scale 2 are 22.5 and give 23.
    return static_cast<int>(std::ceil(static_cast<float>(freeTypeFont->MeasureString(shown, refs)) / scale));
}

int Font::GetStringWidth(const String& text, float scale) const {
    // The key holds the text before its transformation, so with a transformation in force a
    // remembered width could be wrong, and the cache is left out.
    StringWidthCache* const cache =
        canvas && !canvas->HasTextTransform() ? canvas->GetStringWidthCache().get() : nullptr;
    if (!cache)
        return MeasureString(text, scale);
    const FontDescription& key = freeTypeFont ? freeTypeFont->GetDescription() : description;
    if (const auto known = cache->Lookup(text, key, scale))
        return static_cast<int>(*known);
    const int width = MeasureString(text, scale);
    cache->Store(text, key, static_cast<std::uint32_t>(width), scale);
    return width;
}

Rect Font::DrawString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha, Rect clip,
                      const std::shared_ptr<Native::DIBSection>& buffer,
                      const TextAlignment& alignment) const {
    return buffer ? RenderString(point, text, color, alpha, clip, *buffer, alignment) : Rect{};
}

Rect Font::RenderString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha, Rect clip,
                        Native::DIBSection& buffer, const TextAlignment& alignment) const {
    const String shown = ApplyTextTransform(text);
    const float scale = buffer.GetScale();
    const TextAlignment scaled{alignment.horizontal, alignment.vertical,
                               alignment.rect.ScaledForDrawing(scale)};
    const Rect deviceClip = clip.ScaledForDrawing(scale);
    if (freeTypeFont) {
        freeTypeFont->SetScale(scale);
        const Rect drawn =
            freeTypeFont->DrawString(point.Scaled(scale), shown, color, alpha, deviceClip, buffer, scaled);
        return drawn.IsEmpty() ? Rect() : drawn.Scaled(1 / scale);
    }
    if (systemRenderer)
        systemRenderer->Draw(point.Scaled(scale), shown, color, alpha, deviceClip, buffer, scaled);
    // The system's renderer reports no area, so the result is empty even when text was drawn.
    return {};
}

String Font::TruncateWithEllipsis(const String& text, int maxWidth, EllipsisMode mode) const {
    std::optional<String> ellipsis;
    return TruncateWithEllipsis(text, maxWidth, mode, ellipsis);
}

String Font::TruncateWithEllipsis(const String& text, int maxWidth, EllipsisMode mode,
                                  std::optional<String>& ellipsis) const {
    // Shortening always measures at scale 1, whatever buffer the text is meant for.
    const auto measure = [&](const String& candidate) { return GetStringWidth(candidate, 1); };
    if (measure(text) < maxWidth)
        return text;
    // The caller's optional is filled, so it can be passed on to the next call.
    if (!ellipsis)
        ellipsis = String("...");
    if (measure(*ellipsis) > maxWidth)
        return String("");

    const std::string_view bytes = text.GetView();
    const auto join = [&](std::size_t head, std::size_t tail) {
        return String(std::string(bytes.substr(0, head)) + ellipsis->GetBytes() +
                      std::string(bytes.substr(tail)));
    };
    // Both ends grow in turn, the head first.
    std::size_t head = 0, tail = bytes.size();
    // With letters 10 wide, an ellipsis of 9 and a maxWidth of 45, "abcdef" in Middle mode grows
    // from "..." (9) to "a...f" (29) and "ab...ef" (49). That is too wide, so the tail gives back
    // a letter, and "ab...f" (39) is the result. The first round holds the ellipsis alone, known
    // to fit, so the head has a character to give back when a later round is too wide.
    while (true) {
        const bool isWhole = head >= bytes.size();
        if (measure(join(head, tail)) > maxWidth) {
            if (tail < bytes.size()) {
                tail = Platform::GetCharacterEnd(bytes, tail);
                if (measure(join(head, tail)) <= maxWidth)
                    return join(head, tail);
            }
            // Shortening the tail wasn't enough or there is none, so the head gives back its last
            // character too.
            return join(Platform::GetPreviousCharacter(bytes, head), tail);
        }
        if (isWhole)
            return join(head, tail);
        // Head and tail are byte offsets, and a character can take several bytes, hence the
        // helpers instead of steps of 1.
        head = Platform::GetCharacterEnd(bytes, head);
        if (mode == EllipsisMode::Middle)
            tail = Platform::GetPreviousCharacter(bytes, tail);
    }
}

} // namespace UI
