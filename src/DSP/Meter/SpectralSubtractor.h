// Removes from a power spectrum the share that another signal has in it.
#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace DSP {

enum class SpectralSubtractionMode : unsigned {
    Power,
    Linear,             // of magnitudes; squares the difference whatever its sign
    LinearWithThreshold // of magnitudes, and with care where the masker is weak
};

// Throws std::runtime_error for a number that isn't a mode.
SpectralSubtractionMode ToSpectralSubtractionMode(unsigned number);

// Estimates how strong the masker is in the source from the masker's highest peaks, and follows that gain
// slowly. Only construction allocates. [one thread at a time]
class SpectralSubtractor {
public:
    // The time constant is in seconds for transforms laid end to end; overlapping ones shorten it.
    SpectralSubtractor(std::uint32_t fftSize, float sampleRate, float timeConstant);

    struct Spectra {
        std::span<const float> source; // what is left, limited to 1
        std::span<const float> masker; // as strong as it was found in the source
    };

    // Linear power, one value per bin. Spectra of another size change nothing. The result is valid until the
    // next call.
    Spectra Process(std::span<const float> source, std::span<const float> masker);

    void SetMode(SpectralSubtractionMode newMode) { mode = newMode; }

    // Without it the masker is subtracted as it is.
    void SetGainEstimation(bool enable) { estimatesGain = enable; }

    // The factor that the last call applied to the masker.
    float GetGain() const { return estimatesGain ? gain : 1; }

    // Forgets the gain.
    void Reset() { smoothedGain = 1; }

private:
    void FollowGain(std::span<const float> source, std::span<const float> masker);
    void Subtract();

    const float smoothing;
    std::vector<float> remaining;
    std::vector<float> scaled;
    std::vector<std::pair<float, std::uint32_t>> peaks; // height and bin
    SpectralSubtractionMode mode = SpectralSubtractionMode::Power;
    bool estimatesGain = true;
    float smoothedGain = 1;
    float gain = 1;
};

} // namespace DSP
