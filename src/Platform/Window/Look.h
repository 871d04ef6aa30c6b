// The colours of what the window layer draws itself, which are the editor's.
#pragma once

#include "Platform/Graphics/Paint.h"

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

} // namespace Platform::Look
