// A frame around a part of a window, which has to draw it.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <array>
#include <cstdint>
#include <optional>

namespace UI {

class DrawContext;
class Window;

enum class BorderStyle : std::uint32_t {
    None,
    Outline,
    ShadowFromTop,
    ShadowFromTopLeft,
    RoundedRect,
    RoundedRectShadowBottomRight,
};

inline constexpr std::array BorderStyleNames{"None",
                                             "Outline",
                                             "Shadow From Top",
                                             "Shadow From Top Left",
                                             "Rounded Rect",
                                             "Rounded Rect Shadow Bottom Right"};

class Borders {
public:
    using BorderStyle = UI::BorderStyle;

    // The colour of the palette's entry, if there is one, wins over the other.
    Borders(Window& bordered, BorderStyle borderStyle, std::optional<unsigned> borderColor = {},
            const Rect& place = {0, 99, 0, 99}, std::optional<String> paletteEntry = {});

    // As translucent as the window.
    void Draw(DrawContext& context) const;
    // Call this after a change of the palette.
    void ApplyAppearance();

    // The window may change these at any time.
    Rect rect;                     // in the window
    std::optional<unsigned> color; // 0xAARRGGBB; nothing is drawn without one
    BorderStyle style;

private:
    Window& window;
    const std::optional<String> paletteColor;
};

} // namespace UI
