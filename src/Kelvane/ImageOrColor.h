// What fills an area: a picture or a colour. As a property, it is read as a picture first.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Property/ImageTypes.h"

#include <string>
#include <variant>

namespace Kelvane {

using ImageOrColor = std::variant<Image, Color>;

struct ImageOrColorPropertyType {
    using Value = ImageOrColor;
    using Context = Util::ResourceReader;

    static std::string Key() { return "Image Or Color"; }

    static std::optional<std::string> Write(const ImageOrColor& value, const SourceText* source);
    static std::optional<Parsed<ImageOrColor>> Read(const std::string& text, const Context* reader);
};

} // namespace Kelvane
