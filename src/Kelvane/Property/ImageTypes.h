// Pictures among the program's resources as properties, by name.
#pragma once

#include "Kelvane/Image.h"
#include "Kelvane/Property/PropertyType.h"
#include "VyxBase/Util/ResourceReader.h"

#include <string>

namespace Kelvane {

// A picture is written as the text that it was read from; one that only code has set isn't written.
template <typename Type, typename V>
struct PictureType {
    using Value = V;
    using Context = Util::ResourceReader;

    static std::optional<std::string> Write(const Value&, const SourceText* source) {
        return source ? std::optional(source->text) : std::nullopt;
    }
};

struct ImagePropertyType : PictureType<ImagePropertyType, Image> {
    static std::string Key() { return "Kelvane::Image"; }

    static std::optional<Parsed<Image>> Read(const std::string& text, const Context* reader);
};

// The name gives the width, height and number of the frames: "Knob[64,64,101].png".
struct SpriteSheetPropertyType : PictureType<SpriteSheetPropertyType, SpriteSheet> {
    static std::string Key() { return "Kelvane::SpriteSheet"; }

    static std::optional<Parsed<SpriteSheet>> Read(const std::string& text, const Context* reader);
};

} // namespace Kelvane
