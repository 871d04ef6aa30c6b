// The power spectrum of one instant.
#pragma once

#include "DSP/Meter/ResultBase.h"

#include <array>

namespace DSP::Meter {

class PowerSpectrumResult final : public ResultBase {
public:
    static constexpr std::uint32_t maxBins = 8193;

    std::uint32_t GetDataSize() const override { return sizeof *this; }

    std::uint32_t uBins = 0;             // in use
    std::uint32_t uNumSamples = 0;       // from one spectrum to the next
    std::int32_t nSampleIdx = 0;         // low half of the position on the timeline; -1 without one
    std::array<float, maxBins> fPower{}; // linear, from 0 Hz to half the sample rate
};

} // namespace DSP::Meter
