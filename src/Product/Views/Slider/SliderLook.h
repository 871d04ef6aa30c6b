// What the product's slider draws as its track and as its handle: colours or pictures.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Image.h"
#include "Kelvane/Property/CodeOnlyType.h"

#include <optional>
#include <variant>

namespace Kelvane {

struct DrawnHandle {
    Color color;
    std::optional<Color> pressedColor; // while it is dragged
    float diameter = 0;
};

struct ImageHandle {
    Image image;
    std::optional<Image> pressedImage;
};

using SliderHandle = std::variant<DrawnHandle, ImageHandle>;

// The fill covers the track up to the value.
struct DrawnTrack {
    Color trackColor;
    Color fillColor;
    float strokeWidth = 0;
};

struct ImageTrack {
    Image trackImage;
    Image fillImage;
};

using SliderTrack = std::variant<DrawnTrack, ImageTrack>;

struct HandlePropertyType : CodeOnlyType<HandlePropertyType, SliderHandle, CodeOnlyText::Empty> {
    static std::string Key() { return "Kelvane::Slider::Handle"; }
};

struct TrackPropertyType : CodeOnlyType<TrackPropertyType, SliderTrack, CodeOnlyText::Empty> {
    static std::string Key() { return "Kelvane::Slider::Track"; }
};

} // namespace Kelvane
