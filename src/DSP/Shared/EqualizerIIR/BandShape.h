// The shapes that a band of the equaliser can have.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace DSP::Shared::EqualizerIIR {

// The numbers are saved and shown to hosts.
enum class BandShape : std::uint32_t {
    Bell,
    LowShelf,
    HighShelf,
    LowPass,
    HighPass,
    LowPass24dB,
    HighPass24dB,
    FlatLowPass,
    FlatHighPass,
    BrickwallLowPass,
    BrickwallHighPass,
    VintageLowShelf,
    VintageHighShelf,
    VintageBell,
    BaxandallBass,
    BaxandallTreble,
    ResonantLowShelf,
    ResonantHighShelf,
    ProportionalBell,
    BandShelf,
};

// What the two global modifiers do to a band: they scale gains, and move cut filters out of the way.
enum class BandFamily { Gain, LowPass, HighPass };

struct BandShapeInfo {
    std::string_view name;
    std::uint32_t sectionCount; // of every design of the shape
    BandFamily family = BandFamily::Gain;
};

inline constexpr std::array bandShapes{
    BandShapeInfo{"Bell", 1},
    BandShapeInfo{"Low Shelf", 1},
    BandShapeInfo{"High Shelf", 1},
    BandShapeInfo{"Low-Pass", 1, BandFamily::LowPass},
    BandShapeInfo{"High-Pass", 1, BandFamily::HighPass},
    BandShapeInfo{"Low-Pass 24dB", 2, BandFamily::LowPass},
    BandShapeInfo{"High-Pass 24dB", 2, BandFamily::HighPass},
    BandShapeInfo{"Flat Low-Pass", 4, BandFamily::LowPass},
    BandShapeInfo{"Flat High-Pass", 4, BandFamily::HighPass},
    BandShapeInfo{"Brickwall Low-Pass", 6, BandFamily::LowPass},
    BandShapeInfo{"Brickwall High-Pass", 6, BandFamily::HighPass},
    BandShapeInfo{"Vintage Low Shelf", 1},
    BandShapeInfo{"Vintage High Shelf", 1},
    BandShapeInfo{"Vintage Bell", 1},
    BandShapeInfo{"Baxandall Bass", 1},
    BandShapeInfo{"Baxandall Treble", 1},
    BandShapeInfo{"Resonant Low Shelf", 1},
    BandShapeInfo{"Resonant High Shelf", 1},
    BandShapeInfo{"Bell (Proportional Q)", 1},
    BandShapeInfo{"Band Shelf", 2},
};

constexpr const BandShapeInfo& GetInfo(BandShape shape) {
    return bandShapes[static_cast<std::uint32_t>(shape)];
}

} // namespace DSP::Shared::EqualizerIIR
