#include "Kelvane/SkiaSupport.h"

#include <cmath>
#include <map>

namespace Kelvane {

namespace {

// Halves away from zero; of what doesn't fit, the lowest byte counts.
std::uint32_t ToByte(float component) {
    const float scaled = component * 255 + (component < 0 ? -0.5F : 0.5F);
    return std::abs(scaled) < 1e9F ? static_cast<std::uint32_t>(static_cast<int>(scaled)) & 255 : 0;
}

constexpr const char* FallbackFamily = "Arial Unicode MS";
constexpr std::size_t KnownFallbacks = 1000; // texts of hosts and users

// This system has no font of that name, but another one with the characters may do. What was found is kept.
Platform::Graphics::TypefacePointer FindFallback(const std::string& text, bool isItalic) {
    using Found = std::map<std::pair<std::string, bool>, Platform::Graphics::TypefacePointer>;
    static auto& known = *new Found;
    if (known.size() >= KnownFallbacks)
        known.clear();
    const auto [found, isNew] = known.try_emplace({text, isItalic});
    if (!isNew)
        return found->second;
    for (const auto& [other, typeface] : known)
        if (typeface && other.second == isItalic && typeface->HasAllCharacters(text))
            return found->second = typeface;
    return found->second = Platform::Graphics::Typeface::FromCharacters(text, FallbackFamily, 400, isItalic);
}

} // namespace

const std::string& DrawsWithSkia::PrepareText(const std::string& text, Platform::Graphics::Font& font,
                                              const Typeface& typeface) {
    if (!font.typeface || font.typeface->HasAllCharacters(text))
        return text;
    displayText = PrecomposedUTF8(text);
    if (auto fallback = FindFallback(text, typeface.style == 1))
        font.typeface = std::move(fallback);
    return displayText;
}

Platform::Graphics::Color MakeSkiaColor(const Color& color, float opacity) {
    return ToByte(color.alpha * opacity) << 24 | ToByte(color.red) << 16 | ToByte(color.green) << 8 |
           ToByte(color.blue);
}

} // namespace Kelvane
