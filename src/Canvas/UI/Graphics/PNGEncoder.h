// Writes pictures as PNG files, in the most compact form that their content allows.
#pragma once

#include "Canvas/UI/Graphics/Bitmap.h"
#include "Canvas/UI/Graphics/PNGEncodeOptions.h"
#include "VyxBase/Util/String.h"

#include <functional>

namespace UI {

enum class PNGResult { Written, CannotOpen, Failed, Stopped };

// Gets how far the search has come, in percent; returning false stops it.
using PNGProgress = std::function<bool(float percent)>;

// With optimise it tries many settings and keeps the smallest file, which takes seconds. A file that is there
// is replaced only when the new one is complete. Colours of fully transparent pixels may change in the
// bitmap.
PNGResult EncodePNGFile(const String& path, Bmp::Bitmap& bitmap, bool sixteenBit, bool optimise,
                        const PNGProgress& progress = {}, const PNGEncodeOptions& options = {});

} // namespace UI
