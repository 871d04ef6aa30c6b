// The shapes that a band of the equaliser can have.
#pragma once

#include "VyxBase/Util/Types.h"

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

// What "Boost/Flatten Gain" does to a band: it scales the gain, or moves a cut filter out of the way.
enum class BandFamily { Gain, LowPass, HighPass };

// The slopes, in dB per octave, that Q chooses from in shapes where it stands for a slope.
inline constexpr std::array<unsigned, 4> flatSlopes{6, 12, 24, 48};
inline constexpr value_range<float> slopeRange{flatSlopes.front(), flatSlopes.back()};

// The index of the nearest flat slope.
constexpr unsigned FindFlatSlope(float slope) { return slope < 9 ? 0 : slope < 18 ? 1 : slope < 36 ? 2 : 3; }

// All that the program knows of a shape besides its filter.
struct BandShapeInfo {
    std::string_view name;
    std::uint32_t sectionCount; // of every design of the shape
    BandFamily family = BandFamily::Gain;
    value_range<float> meaningOfQ{}; // what Q stands for from end to end; none if it's Q itself or nothing
    bool hasGain = family == BandFamily::Gain;

    constexpr bool HasSlope() const { return meaningOfQ == slopeRange; }

    constexpr bool HasPlainQ() const { return meaningOfQ == value_range<float>(); }
};

inline constexpr std::array bandShapes{
    BandShapeInfo{"Bell", 1},
    BandShapeInfo{"Low Shelf", 1, BandFamily::Gain, {1, 24}},
    BandShapeInfo{"High Shelf", 1, BandFamily::Gain, {1, 24}},
    BandShapeInfo{"Low-Pass", 1, BandFamily::LowPass},
    BandShapeInfo{"High-Pass", 1, BandFamily::HighPass},
    BandShapeInfo{"Low-Pass 24dB", 2, BandFamily::LowPass},
    BandShapeInfo{"High-Pass 24dB", 2, BandFamily::HighPass},
    BandShapeInfo{"Flat Low-Pass", 4, BandFamily::LowPass, slopeRange},
    BandShapeInfo{"Flat High-Pass", 4, BandFamily::HighPass, slopeRange},
    BandShapeInfo{"Brickwall Low-Pass", 6, BandFamily::LowPass},
    BandShapeInfo{"Brickwall High-Pass", 6, BandFamily::HighPass},
    BandShapeInfo{"Vintage Low Shelf", 1, BandFamily::Gain, {0, 1}},
    BandShapeInfo{"Vintage High Shelf", 1, BandFamily::Gain, {0, 1}},
    BandShapeInfo{"Vintage Bell", 1},
    BandShapeInfo{"Baxandall Bass", 1},
    BandShapeInfo{"Baxandall Treble", 1},
    BandShapeInfo{"Resonant Low Shelf", 1, BandFamily::Gain, {0.2f, 2.5f}},
    BandShapeInfo{"Resonant High Shelf", 1, BandFamily::Gain, {0.2f, 2.5f}},
    BandShapeInfo{"Bell (Proportional Q)", 1},
    BandShapeInfo{"Band Shelf", 2},
};

// The shape of a band whose number, or whose user's choice, is unknown.
inline constexpr BandShape fallbackShape = BandShape::ProportionalBell;

constexpr BandShape ToBandShape(std::uint32_t number) {
    return number < bandShapes.size() ? static_cast<BandShape>(number) : fallbackShape;
}

constexpr const BandShapeInfo& GetInfo(BandShape shape) {
    return bandShapes[static_cast<std::uint32_t>(shape)];
}

// Maps a value from one range to another.
constexpr float Rescale(float value, value_range<float> from, value_range<float> to) {
    const float position =
        from.minimum == from.maximum ? 0 : (value - from.minimum) / (from.maximum - from.minimum);
    return position * (to.maximum - to.minimum) + to.minimum;
}

} // namespace DSP::Shared::EqualizerIIR
