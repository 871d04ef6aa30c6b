// How strongly a sound excites the inner ear, in bands a quarter of a Bark wide.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"
#include "DSP/Primitives/Spectral/RunningHann.h"

#include <array>
#include <cstdint>
#include <vector>

namespace DSP {

// Ear weighting, pitch scale, spreading and time constants follow the FFT ear model of ITU-R BS.1387. Only
// Setup allocates. [one thread at a time]
class Psychoacoust {
public:
    struct Settings {
        std::uint32_t channels = 1;
        float sampleRate = 0;
        std::uint32_t blockSize = 0;        // samples from one call of Process to the next
        std::uint32_t fftSize = 0;          // behind the power spectra
        float referenceLevel = 1;           // the power that counts as 92 dB
        bool internalNoise = false;         // adds the noise of the ear itself
        bool fullEarWeighting = false;      // with its low-frequency term
        bool lowFrequencySpreading = false; // steeper slopes below 200 Hz
        bool attackSlowed = false;          // the output is a call late, except for a tenth of each rise
        float emphasisAmount = 0;           // of onsets; anything but 0 also delays the result by six calls

        bool operator==(const Settings&) const = default;
    };

    struct BarkBand {
        float centreHz = 0;
        float lowerHz = 0;
        float upperHz = 0;
    };

    // Also forgets all history.
    void Setup(const Settings& newSettings);

    // Forgets the sound so far.
    void Reset();

    // The input holds fftSize / 2 + 1 power values per channel, the output gets one value for each band.
    void Process(const MultichannelBufferView<const float>& power,
                 const MultichannelBufferView<float>& excitation);

    const Settings& GetSettings() const { return settings; }

    // From 0 Hz to half the sample rate.
    std::uint32_t GetBandCount() const { return static_cast<std::uint32_t>(bands.size()); }

    static std::uint32_t CountBands(float sampleRate);
    static std::vector<BarkBand> MakeBarkBands(float sampleRate);

    std::vector<BarkBand> MakeBarkBands() const { return MakeBarkBands(settings.sampleRate); }

private:
    // What a band passes to itself and, each time, on to its lower and upper neighbour.
    struct Spreading {
        float own = 0;
        float down = 0;
        float up = 0;
    };

    struct Band {
        float lowerEdge = 0; // as fractional bins
        float upperEdge = 0;
        std::uint32_t lowerBin = 0; // the edges truncated
        std::uint32_t upperBin = 0;
        float internalNoise = 0;
        Spreading base;
        Spreading raised; // with the upper slope of a masker ten times as strong
        float spreadNorm = 0;
        float release = 0; // share of a fall that each call follows
    };

    // What all bands pass on in one direction.
    struct Slopes {
        std::vector<float> values; // as far as they have come
        std::vector<float> ratios; // from one band to the next
    };

    void SetupSpreading(const std::vector<double>& centres);
    void GatherBands(const float* power);
    void EmphasizeOnsets(std::uint32_t channel);
    void CorrectTonality(std::uint32_t channel, const float* power);
    void Spread();

    Settings settings;
    Platform::LargePageVector<float> earWeight; // one per bin
    std::vector<Band> bands;

    // Of the current call.
    std::vector<float> energy;                  // one per band
    std::vector<float> spreadSum;               // one per band
    Platform::LargePageVector<float> envelope;  // one per bin
    Platform::LargePageVector<double> rootSums; // running sums over the bins
    Platform::LargePageVector<double> ratioSums;
    Slopes downwards;
    Slopes upwards;

    static constexpr std::uint32_t emphasisDepth = 7;
    MultichannelBuffer<float> emphasisHistory; // emphasisDepth rows per channel, the oldest first
    MultichannelBuffer<float> smoothedHistory;
    MultichannelBuffer<float> state;       // the excitation carried from call to call
    RunningHanns<float> emphasisSmoothers; // band after band, channel after channel
    RunningHanns<float> tonalitySmoothers;
};

} // namespace DSP
