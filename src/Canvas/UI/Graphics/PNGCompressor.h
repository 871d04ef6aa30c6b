// Makes the bytes of a PNG file.
#pragma once

#include "Canvas/UI/Graphics/PNGEncodeOptions.h"
#include "Canvas/UI/Graphics/PNGRows.h"

#include <atomic>
#include <optional>

namespace UI {

// Nothing when libpng refuses the picture, such as one without pixels, or when it has been cancelled. Stock
// libpng takes neither the distance nor the tuning values. [any thread]
std::optional<std::vector<std::uint8_t>> CompressPNG(const PNGRows& rows, const PNGEncodeOptions& options,
                                                     const std::atomic<bool>* cancelled = nullptr);

// Which of libpng's filters the options ask for.
int GetPNGFilterMask(int filter);

} // namespace UI
