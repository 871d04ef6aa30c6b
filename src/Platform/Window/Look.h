// The colours and lines of what the window layer draws itself, which are the editor's.
#pragma once

#include "Platform/Graphics/Canvas.h"

#include <algorithm>
#include <cmath>

namespace Platform::Look {

inline constexpr Graphics::Color ground = 0xFF171A1F;
inline constexpr Graphics::Color field = 0xFF0F1114;
inline constexpr Graphics::Color hovered = 0xFF313A42;
inline constexpr Graphics::Color border = 0xFF566068;
inline constexpr Graphics::Color secondary = 0xFFA5ACB2;
inline constexpr Graphics::Color text = 0xFFEBEBEB;
inline constexpr unsigned disabledAlpha = 135;

constexpr Graphics::Color Fade(Graphics::Color color, bool isEnabled) {
    return isEnabled ? color : (color & 0xFFFFFFu) | disabledAlpha << 24;
}

// In points, on a canvas that is only scaled. Lines are as many whole pixels thick as fit into a point, and
// begin between pixels, so that all look the same.
inline float GetLineWidth(const Graphics::Canvas& canvas) {
    const double scale = canvas.GetMatrix().xx;
    return float(std::max(std::floor(scale), 1.0) / scale);
}

inline float PutOnPixel(const Graphics::Canvas& canvas, float place) {
    const double scale = canvas.GetMatrix().xx;
    return float(std::floor(place * scale + 0.5) / scale);
}

} // namespace Platform::Look
