/*
 * Loads images and sprite sheets by resource name and keeps the name as source text, which is what
 * gets written later. A sprite sheet takes its frame data from the name and leaves the loading to
 * the image type.
 */
#include "Kelvane/Property/ImageTypes.h"

#include <vector>

namespace Kelvane {

namespace {

const RegisterPropertyTypes<ImagePropertyType, OptionalProperty<ImagePropertyType>, SpriteSheetPropertyType,
                            OptionalProperty<SpriteSheetPropertyType>>
    registration;

} // namespace

std::optional<Parsed<Image>> ImagePropertyType::Read(const std::string& text, const Context* reader) {
    if (text.empty() || !reader || !*reader)
        return std::nullopt;
    auto image = Image::Load(text, ImageLoadMode::Deferred,
                             [reader](const std::string& path) { return (*reader)(String(path)); });
    return image ? std::optional(Parsed<Image>{std::move(image.GetValue()), SourceText{text, {}}})
                 : std::nullopt;
}

std::optional<Parsed<SpriteSheet>> SpriteSheetPropertyType::Read(const std::string& text,
                                                                 const Context* reader) {
    std::vector<String> pieces;
    String(text).Split('[', pieces);
    if (pieces.size() < 2)
        return std::nullopt;
    // A copy, because pieces is filled anew below. For "Knob[64,64,101].png" it holds
    // "64,64,101].png", and blanking the bracket and the letters of the ending leaves three plain
    // numbers.
    String numbers = pieces[1];
    for (const char c : {']', '.', 'p', 'n', 'g'})
        numbers = numbers.Replace(c, ' ');
    numbers.Split(',', pieces);
    if (pieces.size() < 3)
        return std::nullopt;
    auto image = ImagePropertyType::Read(text, reader);
    if (!image)
        return std::nullopt;
    // A piece that isn't a number counts as 0 and doesn't make the read fail.
    const auto number = [&pieces](std::size_t index) { return pieces[index].ToInt().value_or(0); };
    return Parsed<SpriteSheet>{{number(2), number(0), number(1), std::move(image->value)},
                               std::move(image->source)};
}

} // namespace Kelvane
