// The toolkit's font as a value: families to try, a size and a style.
#pragma once

#include "Platform/Graphics/Typeface.h"

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

namespace Kelvane {

// Other values mean SansSerif.
enum class GenericFamily : std::int32_t { Serif = 0, SansSerif = 1, Monospace = 2 };

// A font file among the program's resources, such as "UI/fonts/Roboto-Regular.ttf". It has its own weight and
// style, whatever is asked for.
struct FontResource {
    std::string name;

    friend bool operator==(const FontResource&, const FontResource&) = default;
};

struct Typeface {
    using Family = std::variant<GenericFamily, std::string, FontResource>;
    using FontSource = std::variant<Family, std::vector<Family>>;

    // With the default size and style.
    static Typeface FromFontSource(FontSource source);

    std::vector<Family> families{GenericFamily::SansSerif}; // the first that isn't a missing resource counts
    float size = 12;                                        // points
    std::uint32_t bold = 0;                                 // not 0: weight 700 instead of 400
    std::uint32_t style = 0;                                // 1: italic

    friend bool operator==(const Typeface&, const Typeface&) = default;
};

// A font of one family.
struct SingleFamilyFont {
    float size = 12;
    std::uint32_t style = 0;
    std::uint32_t bold = 0;
    std::variant<GenericFamily, std::string> family = GenericFamily::SansSerif;
};

// Remembers what it found. Null only on a system without any font. [main thread]
Platform::Graphics::TypefacePointer ResolveTypeface(const Typeface& typeface);
Platform::Graphics::TypefacePointer MakeNamedTypeface(const std::string& family, std::uint32_t bold,
                                                      std::uint32_t style);
Platform::Graphics::TypefacePointer MakeSkTypeface(const SingleFamilyFont& font);

// The text in canonical composition, or unchanged if it isn't valid UTF-8.
std::string PrecomposedUTF8(const std::string& text);

} // namespace Kelvane
