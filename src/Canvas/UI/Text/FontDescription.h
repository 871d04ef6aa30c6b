// Which font a text of the classic windows is written in.
#pragma once

#include "VyxBase/Util/String.h"

#include <array>
#include <cstdint>
#include <optional>

namespace UI {

struct FontDescription {
    String path{};                            // of the font file; empty: found by name
    std::optional<std::uint32_t> faceIndex{}; // in a file with several faces
    String name{""};                          // family or PostScript name
    String fallbackName{};                    // tried when the name isn't found
    float size = 12;                          // points

    // Weight, slant, letter spacing and width scale, for the outline renderer alone.
    std::array<float, 4> styleFloats{};

    std::uint32_t systemRenderer = 0; // not 0: the system's text instead of our own
    std::uint32_t antialias = 0;      // 1: smooth edges
    std::uint32_t rendererKind = 0;   // 0: hinted for black and white, 1: plain glyphs, 2: outlines

    bool forceAutoHint = false;
    bool kerning = true;
    bool condensed = false;
    bool bold = false;
    bool italic = false;
    bool underline = false;

    // A CRC-16 in the upper half. Fallback name, style floats, kerning and condensed take no part.
    std::uint32_t ComputeHash() const;

    friend bool operator==(const FontDescription&, const FontDescription&) = default;
};

} // namespace UI
