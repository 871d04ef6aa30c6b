// How a picture is sampled when it is drawn at another size.
#pragma once

#include <cstdint>

namespace UI::Blit {

enum class ScaleFilter : std::uint8_t {
    Box,      // the average of the pixels covered; blocks when enlarged
    Bilinear, // mixes the four nearest pixels
};

} // namespace UI::Blit
