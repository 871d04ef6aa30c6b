// Turns the settings of one equaliser band into filter sections.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"
#include "DSP/Shared/EqualizerIIR/BandShape.h"
#include "VyxBase/Util/Types.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

// Nothing here allocates. [any thread, with an IIRDesign of its own]
namespace DSP::Shared::EqualizerIIR {

class SectionCoefficients {
public:
    static constexpr std::uint32_t maxSections =
        std::ranges::max(bandShapes, {}, &BandShapeInfo::sectionCount).sectionCount;

    // Sections beyond the count are unity sections.
    explicit SectionCoefficients(std::uint32_t sectionCount = 0) : count(sectionCount) {
        sections.fill(unitySection);
    }

    std::span<FilterSection> GetSections() & { return {sections.data(), count}; }

    std::span<const FilterSection> GetSections() const& { return {sections.data(), count}; }

    void GetSections() && = delete; // the sections would be gone at once

    bool IsEmpty() const { return count == 0; }

private:
    std::array<FilterSection, maxSections> sections;
    std::uint32_t count;
};

// All that determines the sections of one band: its designs are equal if the keys are. Other bands may have
// other ranges.
struct BandDesignKey {
    float boostFlattenGain = 100; // percent, for all bands
    float narrowWidenQ = 100;     // percent, for all bands
    BandShape shape = BandShape::Bell;
    float frequency = 1000; // Hz
    float gain = 0;         // dB
    float quality = 0.707f;

    friend bool operator==(const BandDesignKey&, const BandDesignKey&) = default;
};

// How far the settings of a band go, unless its owner says otherwise.
struct BandRanges {
    value_range<float> quality{0.2f, 12};
    value_range<float> gain{-30, 15};        // dB
    value_range<float> frequency{20, 20000}; // Hz
};

// Applies the global modifiers.
SectionCoefficients DesignBand(const BandDesignKey& key, IIRDesign& design, const BandRanges& ranges);

SectionCoefficients DesignBandSections(BandShape shape, IIRDesign& design, double frequency, double gain,
                                       double quality, value_range<float> gainRange,
                                       value_range<float> qualityRange);

} // namespace DSP::Shared::EqualizerIIR
