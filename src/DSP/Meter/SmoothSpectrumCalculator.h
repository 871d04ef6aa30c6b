// Turns running audio into a calm spectrum for display.
#pragma once

#include "DSP/Meter/RunningMax.h"
#include "DSP/Primitives/MultichannelBufferView.h"
#include "DSP/Primitives/RealFFTSetup.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace DSP {

// Every call of Process analyses the newest audio, once there has been enough of it. Process allocates
// nothing. [main thread]
class SmoothSpectrumCalculator {
public:
    enum class Window { Hamming, Cosines, Triangle, Kaiser, Hann, Rectangle };
    // The seconds are those of a fall; rises are ten times as fast.
    enum class Response { Peaks, OneSecond, ThreeSeconds, FiveSeconds, TenSeconds, Average };
    enum class Bands { Bins, ThirdOctaves, Critical, Octaves };
    enum class Channels { Mean, Difference, First, Second };

    struct Settings {
        Window window = Window::Hann;
        Response response = Response::Peaks;
        Bands bands = Bands::Bins;
        Channels channels = Channels::Mean;
        std::uint32_t fftOrder = 11; // from 9 to 13; bands other than bins always take 13
    };

    struct InfinitePeakHold {
        friend bool operator==(InfinitePeakHold, InfinitePeakHold) = default;
    };

    using PeakHold = std::optional<std::variant<InfinitePeakHold, float>>; // seconds

    SmoothSpectrumCalculator(float rate, std::uint32_t channels);

    const Settings& GetSettings() const { return settings; }

    // Also clears the results.
    void SetSettings(const Settings& newSettings);

    // Forgets the audio and the results.
    void Clear();

    // How often per second Process is called. 60 at first, and for an invalid rate.
    void SetUpdateRate(float callsPerSecond);

    void SetPeakHold(PeakHold newHold);

    bool HoldsPeaks() const { return peakHold.has_value(); }

    void Process(const MultichannelBufferView<const float>& block);

    // Linear magnitudes: one per bin or band.
    const std::vector<float>& GetValues() const { return values; }

    const std::vector<float>& GetPeaks() const { return peaks; }

    // The middle of each band in Hz, or the last one's lower edge; nothing for bins, which are evenly spaced.
    const std::vector<float>& GetBandFrequencies() const { return bandFrequencies; }

private:
    // The bins of a band; without any it takes a neighbour's value, or 0 where the sample rate cuts it off.
    struct Band {
        std::uint32_t firstBin = 0;
        std::uint32_t endBin = 0;
    };

    void UpdateCoefficients();
    void BuildWindow();
    void BuildBands();
    void ResetPeakTrackers();

    bool TakeInput(const MultichannelBufferView<const float>& block);
    void Analyse();
    void Follow(float& value, float magnitude) const;
    void HoldPeaks();

    const float sampleRate;
    const std::uint32_t channelCount;
    Settings settings;
    float updateRate = 60;
    PeakHold peakHold;

    std::unique_ptr<RealFFTSetup> fft;
    std::vector<float> window;
    std::vector<Band> bands; // empty when the values are those of the bins
    std::vector<float> bandFrequencies;

    std::vector<float> input; // the newest
    std::size_t inputFill = 0;
    std::vector<float> spectrum;
    std::vector<float> power;
    std::vector<float> values;
    std::vector<float> peaks;
    std::vector<RunningMax<float>> peakTrackers; // while the hold has an end
    float averageCount = 0;                      // analyses in the average so far
    float attack = 1;
    float release = 1;
};

} // namespace DSP
