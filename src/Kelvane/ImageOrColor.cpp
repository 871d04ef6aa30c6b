/*
 * Converts a picture or colour to text and back through the property type of each. The text
 * doesn't say which of the two it holds, so Read finds out by trying.
 */
#include "Kelvane/ImageOrColor.h"

#include "Kelvane/Property/ColorType.h"

namespace Kelvane {

namespace {

// Exists only for its constructor, which runs during static initialisation.
const RegisterPropertyTypes<ImageOrColorPropertyType, OptionalProperty<ImageOrColorPropertyType>>
    registration;

} // namespace

std::optional<std::string> ImageOrColorPropertyType::Write(const ImageOrColor& value,
                                                           const SourceText* source) {
    if (const auto* color = std::get_if<Color>(&value))
        return ColorPropertyType::ToString(*color);
    return ImagePropertyType::Write(std::get<Image>(value), source);
}

std::optional<Parsed<ImageOrColor>> ImageOrColorPropertyType::Read(const std::string& text,
                                                                   const Context* reader) {
    if (auto image = ImagePropertyType::Read(text, reader))
        return Parsed<ImageOrColor>{std::move(image->value), std::move(image->source)};
    const auto color = ColorPropertyType::FromString(text);
    // A colour has no source to keep; text that is neither gives an empty result.
    return color ? std::optional(Parsed<ImageOrColor>{*color, {}}) : std::nullopt;
}

} // namespace Kelvane
