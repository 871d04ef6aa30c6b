/*
 * Writes colours as text and reads them back from several forms. FromString chooses the form by
 * how many pieces the text has at commas and at spaces, then leaves the numbers to the helpers
 * above it. A piece that isn't a number makes the whole result empty.
 */
#include "Kelvane/Property/ColorType.h"

#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/SkiaSupport.h"
#include "VyxBase/Util/String.h"

#include <fmt/format.h>

namespace Kelvane {

namespace {

// Takes the alpha as an optional, so callers can pass on a failed conversion unchecked.
std::optional<Color> ReadHexadecimal(const std::string& rgb, std::optional<double> alpha) {
    const auto value = String(rgb).ToUnsigned(16);
    if (!value || !alpha)
        return std::nullopt;
    return Color::FromRGB(*value).WithAlpha(static_cast<float>(*alpha));
}

std::optional<Color> ReadColorAndAlpha(const std::vector<std::string>& pieces) {
    return ReadHexadecimal(pieces[0], String(pieces[1]).ToDouble());
}

// Needs at least four pieces, which the caller has to ensure.
std::optional<Color> ReadComponents(const std::vector<std::string>& pieces) {
    Color color;
    float* const components[] = {&color.red, &color.green, &color.blue, &color.alpha};
    for (std::size_t i = 0; i < std::size(components); ++i) {
        const auto number = String(pieces[i]).ToDouble();
        if (!number)
            return std::nullopt;
        *components[i] = static_cast<float>(*number);
    }
    return color;
}

} // namespace

std::string ColorPropertyType::ToString(const Color& value) {
    // The mask removes Skia's alpha byte, and the padding keeps leading zeros, so blue is
    // "0000ff".
    auto text = fmt::format("{:06x}", MakeSkiaColor(value) & 0xFFFFFF);
    // Keeps up to three significant digits: 128 / 255 becomes "0.502". Opaque colours get no
    // alpha, which reads back as 1.
    if (value.alpha < 1)
        text += fmt::format(" {:.3g}", static_cast<double>(value.alpha)); // "." in every locale
    return text;
}

std::optional<Color> ColorPropertyType::FromString(const std::string& text) {
    const auto atCommas = TextForms::SplitAtCommas(text), atSpaces = TextForms::SplitAtSpaces(text);
    if (atCommas.size() == 1 && atSpaces.size() == 1) {
        const auto point = text.find('.');
        if (point == std::string::npos)
            return ReadHexadecimal(atCommas[0], 1);
        // After a point the alpha is hexadecimal, unlike in the other forms: ".80" is 128 / 255,
        // about 0.502.
        const auto alpha = String(text.substr(point + 1)).ToUnsigned(16);
        return alpha ? ReadHexadecimal(TextForms::SplitAtCommas(text.substr(0, point))[0], *alpha / 255.0)
                     : std::nullopt;
    }
    // Commas go first, as "ff8000, 0.5" has a space too, and a split there would leave the comma
    // on the colour.
    if (atCommas.size() == 2)
        return ReadColorAndAlpha(atCommas);
    if (atSpaces.size() == 2)
        return ReadColorAndAlpha(atSpaces);
    return atCommas.size() == 4 ? ReadComponents(atCommas) : std::nullopt;
}

} // namespace Kelvane
