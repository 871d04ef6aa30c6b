// Turns PNG data into pixels.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace UI {

struct DIBits;

// Colours aren't multiplied by alpha. The adjustment makes the picture lighter (up to 100) or darker (down to
// -100). Null for data that can't be read. [any thread]
std::shared_ptr<DIBits> DecodePNGImage(std::span<const std::uint8_t> data, float adjustment = 0);

} // namespace UI
