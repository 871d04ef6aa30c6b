// Finds the peaks of a magnitude spectrum and tells how far each one stands out.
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

    explicit SpectralPeaks(std::uint32_t binCount);

    // Takes as many magnitudes as there are bins, and gives at least one peak, from low to high bins. The
    // result is valid until the next call.
    std::span<const Peak> Analyze(const float* spectrum);

private:
    std::uint32_t bins;
    std::vector<Peak> peaks;
};

} // namespace Utils
