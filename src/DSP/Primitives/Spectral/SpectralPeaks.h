// Finds the peaks of a magnitude spectrum and how far each one stands out.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Utils {

// Only the constructor allocates. [one thread at a time]
class SpectralPeaks {
public:
    struct Peak {
        std::uint32_t bin;
        std::uint32_t leftValley; // the lowest bins between the neighbouring peaks and this one
        std::uint32_t rightValley;
        float area;     // the sum from valley to valley
        float ratio;    // to the surroundings; 0 for an only peak
        float position; // in fractions of bins
    };

    explicit SpectralPeaks(std::uint32_t binCount, std::uint32_t channelCount = 1);

    // Takes as many magnitudes as there are bins, and gives at least one peak, from low to high bins. The
    // result is valid until the next call.
    std::span<const Peak> Analyze(const float* spectrum, std::uint32_t channel = 0);

    std::span<const Peak> GetPeaks(std::uint32_t channel = 0) const { return channels[channel]; }

    // The number of the peak to which the bin belongs: regions part at the valleys.
    std::uint32_t GetRegion(std::uint32_t bin, std::uint32_t channel = 0) const;

private:
    std::uint32_t bins;
    std::vector<std::vector<Peak>> channels;
};

} // namespace Utils
