// Windows, bands and the smoothing of displayed spectra.
#include "DSP/Meter/SmoothSpectrumCalculator.h"

#include "DSP/Primitives/BadSamples.h"
#include "DSP/Primitives/KaiserWindow.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <span>
#include <utility>

namespace DSP {

namespace {

// Keeps the newest audio in a sliding buffer of one transform length and, once that is full, turns
// it into smoothed magnitudes on each call. Process runs TakeInput, then Analyse, which passes
// each new magnitude through Follow, and at last HoldPeaks if a hold is set. SetSettings sizes the
// buffers beforehand, so that Process only fills them. Smoothing and timed holds count in calls
// rather than seconds, so both depend on the update rate.
constexpr std::uint32_t bandsOrder = 13;
constexpr float usualRate = 60;

// Lower edges in Hz.
std::vector<float> GetBandEdges(SmoothSpectrumCalculator::Bands bands) {
    // Each edge is 20 Hz times a power of two. In thirds of an octave, edge 3 is 40 Hz and the
    // last, edge 31, about 25803 Hz; in octaves the last is 20480 Hz.
    const auto divideOctaves = [](std::size_t count, double octaves) {
        std::vector<float> edges(count);
        for (std::size_t b = 0; b < count; ++b)
            edges[b] = static_cast<float>(20 * std::exp2(double(b) * octaves));
        return edges;
    };
    switch (bands) {
    case SmoothSpectrumCalculator::Bands::Bins: break;
    case SmoothSpectrumCalculator::Bands::ThirdOctaves: return divideOctaves(32, 1 / 3.0);
    case SmoothSpectrumCalculator::Bands::Octaves: return divideOctaves(11, 1);
    case SmoothSpectrumCalculator::Bands::Critical:
        return {20,   100,  200,  300,  400,  510,  630,  770,  920,  1080, 1270,  1480,  1720,
                2000, 2320, 2700, 3150, 3700, 4400, 5300, 6400, 7700, 9500, 12000, 15500, 20000};
    }
    // No edges means no bands, which the rest of the code takes as one value per bin.
    return {};
}

float GetFallSeconds(SmoothSpectrumCalculator::Response response) {
    switch (response) {
    case SmoothSpectrumCalculator::Response::OneSecond: return 1;
    case SmoothSpectrumCalculator::Response::ThreeSeconds: return 3;
    case SmoothSpectrumCalculator::Response::FiveSeconds: return 5;
    case SmoothSpectrumCalculator::Response::TenSeconds: return 10;
    // Peaks and Average do not use the coefficients that come from this.
    default: return 0;
    }
}

} // namespace

SmoothSpectrumCalculator::SmoothSpectrumCalculator(float rate, std::uint32_t channels)
    : sampleRate(rate), channelCount(channels) {
    SetSettings({});
}

void SmoothSpectrumCalculator::SetSettings(const Settings& newSettings) {
    settings = newSettings;
    // Low bands are narrow and need the longest transform: at 48000 Hz its 8192 samples put the
    // bins 5.9 Hz apart, while the lowest third of an octave spans 5.2 Hz.
    const auto order = settings.bands == Bands::Bins ? settings.fftOrder : bandsOrder;
    // With an unchanged length the collected audio stays, so a new window or response shows at the
    // next call instead of waiting for the buffer to fill again.
    if (!fft || fft->GetOrder() != order) {
        fft = RealFFTSetup::Create(order);
        input.assign(fft->GetLength(), 0);
        inputFill = 0;
        // A real transform of N samples has N / 2 + 1 complex bins, two floats each: 2050 floats
        // and 1025 bins for 2048 samples.
        spectrum.resize(fft->GetLength() + 2);
        power.resize(fft->GetLength() / 2 + 1);
    }
    BuildWindow();
    BuildBands();
    // Needs the bands built above, whose number decides how many values there are.
    values.assign(bands.empty() ? power.size() : bands.size(), 0);
    peaks.assign(values.size(), 0);
    averageCount = 0;
    // Comes last, because it also makes one peak tracker per value.
    UpdateCoefficients();
}

void SmoothSpectrumCalculator::Clear() {
    // SetSettings keeps the audio when the length stays the same, so it has to be dropped here.
    inputFill = 0;
    SetSettings(settings);
}

void SmoothSpectrumCalculator::BuildWindow() {
    const auto length = input.size();
    // The shapes below take a position from 0 at the first sample to exactly 1 at the last, which
    // makes them symmetrical.
    const double last = double(length) - 1;
    window.assign(length, 1);
    const auto fill = [&](auto shape) {
        for (std::size_t n = 0; n < length; ++n)
            window[n] = static_cast<float>(shape(double(n) / last));
    };
    const auto cosine = [](double turns) { return std::cos(2 * std::numbers::pi * turns); };
    switch (settings.window) {
    case Window::Hamming: fill([&](double t) { return 0.54 - 0.46 * cosine(t); }); break;
    case Window::Cosines:
        fill([&](double t) { return 0.58 - 0.5 * cosine(t) - 0.08 * cosine(2 * t); });
        break;
    case Window::Triangle: fill([](double t) { return 1 - std::abs(2 * t - 1); }); break;
    case Window::Kaiser:
        ApplyKaiserWindow(window.data(), static_cast<std::uint32_t>(length), KaiserNormalisation::None,
                          12 * last / double(length));
        break;
    case Window::Hann: fill([&](double t) { return 0.5 - 0.5 * cosine(t); }); break;
    case Window::Rectangle: break;
    }
    // Brings the mean square of the window to 1, so that noise reads the same through each shape.
    // Hann has a mean square of about 3/8 and is scaled by about 1.63; the rectangle stays at 1.
    const double energy = std::inner_product(window.begin(), window.end(), window.begin(), 0.0);
    VectorMath::Scale(window.data(), static_cast<float>(std::sqrt(double(length) / energy)), window.data(),
                      length);
}

void SmoothSpectrumCalculator::BuildBands() {
    bands.clear();
    bandFrequencies.clear();
    const auto edges = GetBandEdges(settings.bands);
    const double nyquist = sampleRate * 0.5;
    const double binWidth = nyquist / double(power.size());
    // The number of bins up to a frequency, at least 1 and at most all of them. It serves as the
    // end of one band and the start of the next, so they share no bin. At 48000 Hz, with 4097
    // bins, the octave from 20 to 40 Hz runs from 4 to 7 and holds bins 4, 5 and 6.
    const auto binsUpTo = [&](double frequency) {
        return static_cast<std::uint32_t>(
            std::min(std::floor(frequency / binWidth) + 1, double(power.size())));
    };
    for (std::size_t b = 0; b < edges.size(); ++b) {
        const bool isLast = b + 1 == edges.size();
        const double upper = isLast ? nyquist : edges[b + 1];
        // A band that the sample rate cuts off would read low: it stays empty.
        bands.push_back(upper <= nyquist && edges[b] < nyquist ? Band{binsUpTo(edges[b]), binsUpTo(upper)}
                                                               : Band());
        // The last band has no upper edge.
        bandFrequencies.push_back(isLast ? edges[b] : std::sqrt(edges[b] * edges[b + 1]));
    }
}

void SmoothSpectrumCalculator::SetUpdateRate(float callsPerSecond) {
    const float rate = std::isfinite(callsPerSecond) && callsPerSecond > 0 ? callsPerSecond : usualRate;
    // An unchanged rate must not get through, as the update would restart the timed peak holds.
    if (std::exchange(updateRate, rate) != rate)
        UpdateCoefficients();
}

void SmoothSpectrumCalculator::UpdateCoefficients() {
    const auto coefficient = [&](float seconds) {
        // After the given seconds the remaining distance has shrunk to exp(-5.756467), about 0.3
        // percent, whatever the rate. One second at 60 calls gives 0.0915 per call. Zero seconds
        // gives 1, a jump straight to the new magnitude.
        return seconds > 0 ? static_cast<float>(1 - std::exp(-5.756467 / (seconds * updateRate))) : 1;
    };
    const float fall = GetFallSeconds(settings.response);
    release = coefficient(fall);
    attack = coefficient(fall / 10);
    ResetPeakTrackers();
}

void SmoothSpectrumCalculator::SetPeakHold(PeakHold newHold) {
    if (newHold == peakHold)
        return;
    const auto isInfinite = [](const PeakHold& hold) {
        return hold && std::holds_alternative<InfinitePeakHold>(*hold);
    };
    // An endless hold only ever raises the peaks, so what an earlier hold left would stay in them.
    // A timed hold needs no clearing: its trackers overwrite the peaks at the next analysis.
    if (isInfinite(newHold) && !isInfinite(peakHold))
        std::fill(peaks.begin(), peaks.end(), 0.0f);
    peakHold = newHold;
    ResetPeakTrackers();
}

void SmoothSpectrumCalculator::ResetPeakTrackers() {
    peakTrackers.clear();
    // Only a hold in seconds gets trackers; HoldPeaks takes their absence as an endless hold. The
    // window counts calls, so 2 seconds at 60 calls are 120 values, and a very short hold still
    // keeps 1.
    if (const float* const seconds = peakHold ? std::get_if<float>(&*peakHold) : nullptr)
        peakTrackers.assign(values.size(),
                            RunningMax<float>(std::size_t(std::max(1L, std::lround(*seconds * updateRate)))));
}

void SmoothSpectrumCalculator::Process(const MultichannelBufferView<const float>& block) {
    // Until the buffer is full, values and peaks stay as they were. Once it is, even a block
    // without frames leads to an analysis of the same audio, so the smoothing goes on.
    if (!TakeInput(block))
        return;
    Analyse();
    if (peakHold)
        HoldPeaks();
}

// Whether there has been enough input.
bool SmoothSpectrumCalculator::TakeInput(const MultichannelBufferView<const float>& block) {
    // The host may have changed its layout.
    const std::uint32_t usedChannels = std::min(channelCount, block.GetChannelCount());
    const auto count = usedChannels ? std::min<std::size_t>(block.GetFrames(), input.size()) : 0;
    if (count > 0) {
        // Moves the newest old samples to the front to make room. With 2048 samples held and 512
        // coming in, the last 1536 move to the start and the block follows them. The target lies
        // before the source, so a forward copy may overlap.
        const auto kept = std::min(inputFill, input.size() - count);
        std::copy(input.begin() + std::ptrdiff_t(inputFill - kept), input.begin() + std::ptrdiff_t(inputFill),
                  input.begin());
        inputFill = kept + count;
        float* const mix = input.data() + kept;
        const auto newest = block.Drop(block.GetFrames() - static_cast<std::uint32_t>(count));
        // With a single channel, Second falls back to the first.
        const bool takesSecond = settings.channels == Channels::Second && usedChannels > 1;
        std::copy_n(newest.GetChannel(takesSecond ? 1 : 0), count, mix);
        if (usedChannels > 1 && settings.channels == Channels::Difference)
            for (std::size_t n = 0; n < count; ++n)
                mix[n] -= newest.GetChannel(1)[n];
        if (usedChannels > 1 && settings.channels == Channels::Mean)
            for (std::uint32_t c = 1; c < usedChannels; ++c)
                VectorMath::Add(mix, newest.GetChannel(c), mix, count);
        // Two equal channels thus have a mean as loud as either. A single channel is divided by 1
        // and passes unchanged in both modes.
        if (settings.channels == Channels::Mean || settings.channels == Channels::Difference)
            VectorMath::Scale(mix, 1.0f / float(usedChannels), mix, count);
        // Has to happen before the samples are stored for analysis: a transform spreads one NaN
        // over all bins, and the smoothing would carry it on.
        std::transform(mix, mix + count, mix, DropBadSample);
    }
    return inputFill == input.size();
}

void SmoothSpectrumCalculator::Analyse() {
    // The product goes to the spectrum, which is then transformed in place. The input has to stay
    // unwindowed, because most of it may be used again at the next call.
    VectorMath::Multiply(input.data(), window.data(), spectrum.data(), input.size());
    fft->Forward(spectrum.data(), spectrum.data());
    // Keeps silence above 0, so that it has a level.
    constexpr float floor = 2e-20f;
    const float scale = 2.0f / float(input.size());
    for (std::size_t k = 0; k < power.size(); ++k)
        power[k] = (spectrum[2 * k] * spectrum[2 * k] + spectrum[2 * k + 1] * spectrum[2 * k + 1] + floor) *
                   scale * scale;

    // The fall comes before the new magnitudes, so that a steady tone is lifted back at once. At
    // 60 calls per second each call leaves 0.794 of a value, and a whole second a millionth.
    if (settings.response == Response::Peaks)
        VectorMath::Scale(values.data(), std::pow(10.0f, -6 / updateRate), values.data(), values.size());
    if (bands.empty()) {
        for (std::size_t k = 0; k < values.size(); ++k)
            Follow(values[k], std::sqrt(power[k]));
    } else {
        // Both ends of the spectrum stand for one frequency, the other bins for two.
        power.front() *= 0.25f;
        power.back() *= 0.25f;
        for (std::size_t b = 0; b < bands.size(); ++b) {
            const auto [first, end] = bands[b];
            // The root of the mean power, not of the sum, so a band does not read higher for being
            // wide: powers of 0.01, 0.01 and 0.04 give 0.141.
            if (first < end)
                Follow(values[b],
                       std::sqrt(VectorMath::Sum(power.data() + first, end - first) / float(end - first)));
        }
        // Fills bands too narrow to hold a bin, once the others are up to date. At 96000 Hz the
        // third of an octave from 25.2 Hz starts and ends at bin 3, and copies the band below it.
        // Going upwards lets a run of such bands pass one value along. Bands above the sample
        // rate's reach have an end of 0 and are left alone.
        for (std::size_t b = 0; b < bands.size(); ++b)
            if (bands[b].firstBin == bands[b].endBin && bands[b].endBin > 0)
                values[b] = values[b > 0 ? b - 1 : 1];
    }
    // Raised only now, as all values of one analysis have to be averaged with the same count.
    ++averageCount;
}

void SmoothSpectrumCalculator::Follow(float& value, float magnitude) const {
    // For Average, a value of 0.3 after two analyses and a magnitude of 0.6 give (0.3 * 2 + 0.6) /
    // 3 = 0.4, so each analysis weighs the same.
    if (settings.response == Response::Peaks)
        value = std::max(value, magnitude);
    else if (settings.response == Response::Average)
        value = (value * averageCount + magnitude) / (averageCount + 1);
    else
        value += (magnitude - value) * (value < magnitude ? attack : release);
}

void SmoothSpectrumCalculator::HoldPeaks() {
    // Holds the smoothed values, not the raw magnitudes. A tracker forgets a peak once its window
    // of calls has passed.
    for (std::size_t i = 0; i < peaks.size(); ++i)
        peaks[i] = peakTrackers.empty() ? std::max(peaks[i], values[i]) : peakTrackers[i].Push(values[i]);
}

} // namespace DSP
