// The colours of the editor, and of the pictures that tools/pictures draws for it. All but Accent and Shade
// are also variables of resources/UI/StyleSheet.json, by which layout files name them.
#pragma once

#include "Kelvane/Color.h"

namespace OrvelReverb::UIStyle {

using Kelvane::Color;

// From dark to light.
constexpr Color Field = Color::FromRGB(0x0F1114), NearBlack = Color::FromRGB(0x13161A),
                Panel = Color::FromRGB(0x171A1F), Charcoal = Color::FromRGB(0x1E2429),
                DarkGrey = Color::FromRGB(0x313A42), Slate = Color::FromRGB(0x566068),
                Steel = Color::FromRGB(0x74828C), Silver = Color::FromRGB(0xA5ACB2),
                Light = Color::FromRGB(0xEBEBEB);

// The sections of the reverb, and their switches while pressed.
constexpr Color Blue = Color::FromRGB(0x009CD0), LightBlue = Color::FromRGB(0x80CDE7),
                Purple = Color::FromRGB(0xAD3693), LightPurple = Color::FromRGB(0xD59AC8),
                Salmon = Color::FromRGB(0xEF5B5F), LightSalmon = Color::FromRGB(0xF6ADAF);

// For presses, open panes and news.
constexpr Color Accent = Salmon;
constexpr Color Link = Color::FromRGB(0x09B2DE);
// The loaded preset with changes.
constexpr Color Modified = Color::FromRGB(0x7D5D14);
// Where the reverb masks another sound.
constexpr Color Collision = Color::FromRGB(0xB33430);
// Around the blend pad's node.
constexpr Color Sand = Color::FromRGB(0xDCC4B3);
// Over the editor and below a warning.
constexpr Color Shade{0, 0, 0, 0.5f};
// Sliders without pictures, up to their value.
constexpr Color SliderFill = Color::FromRGB(0x1BAED8);

} // namespace OrvelReverb::UIStyle
