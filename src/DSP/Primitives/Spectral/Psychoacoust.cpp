// Tables and steps of the excitation model.
#include "DSP/Primitives/Spectral/Psychoacoust.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>

namespace DSP {

namespace {

// Turns power spectra into excitation on bands a quarter of a Bark wide. Setup builds the tables
// that depend on the settings, and has to come before Process. For each channel, Process gathers
// the weighted power in energy, where onsets and tonality are corrected in place; Spread then
// leaves compressed sums over the neighbouring bands in spreadSum, which Process expands and
// smooths over time. The channels share these arrays and envelope as scratch space, while state,
// histories and smoothers are kept for each channel.
constexpr std::uint32_t bandsPerBark = 4;
constexpr std::uint32_t smootherHalfWidth = 6;

double BarkToHz(double bark) { return 650 * std::sinh(bark / 7); }

float EarWeight(double hz, const Psychoacoust::Settings& settings) {
    // Bin 0 counts as 20 Hz, which keeps the negative power finite, and everything above 20 kHz
    // gets the weight of 20 kHz.
    const double f = std::clamp(hz * 0.001, 0.02, 20.0);
    const double offset = f - 3.3;
    double decibels = -0.001 * std::pow(f, 3.6);
    if (settings.fullEarWeighting)
        decibels += -2.184 * std::pow(f, -0.8) + 6.5 * std::exp(-0.6 * offset * offset);
    else
        decibels += 5.6 * std::exp(-0.75 * offset * offset);
    return static_cast<float>(std::pow(10, decibels / 10 + 9.2) / settings.referenceLevel);
}

// The width of a kernel that has to fit into an array.
std::uint32_t FittingHalfWidth(std::uint32_t wanted, std::size_t size) {
    // For a size of 24 and 12 wanted this gives 11, as a kernel of 2 * 11 + 1 = 23 values still
    // fits. Callers have to rule out sizes below 2, where the subtraction would wrap around.
    return size / 2 > wanted ? wanted : static_cast<std::uint32_t>(size / 2 - 1);
}

// Drops NaN, too.
float DropFaint(float value) { return value >= 1e-20f ? value : 0; }

// Each slot of values belongs to the band that the energy comes from, and shrinks by that band's
// own ratio with every call. Once below 1e-20 it stays 0, which keeps denormal numbers out of the
// loop.
void PassOn(float* __restrict values, const float* ratios, float* __restrict sums, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        sums[i] += values[i] = DropFaint(values[i] * ratios[i]);
}

} // namespace

std::uint32_t Psychoacoust::CountBands(float sampleRate) {
    // Four times the inverse of BarkToHz at half the sample rate, rounded up: 48000 Hz gives
    // 120.46 and so 121 bands.
    return static_cast<std::uint32_t>(std::ceil(28 * std::asinh(double(sampleRate) / 1300)));
}

std::vector<Psychoacoust::BarkBand> Psychoacoust::MakeBarkBands(float sampleRate) {
    std::vector<BarkBand> result(CountBands(sampleRate));
    for (std::size_t b = 0; b < result.size(); ++b) {
        const auto edge = [&](double offset) {
            return static_cast<float>(BarkToHz((double(b) + offset) / bandsPerBark));
        };
        result[b] = {edge(0.5), edge(0), edge(1)};
    }
    return result;
}

void Psychoacoust::Setup(const Settings& newSettings) {
    settings = newSettings;
    const auto bins = settings.fftSize / 2 + 1;
    const auto count = CountBands(settings.sampleRate);
    const double binsPerHz = settings.fftSize / double(settings.sampleRate);

    earWeight.resize(bins);
    for (std::uint32_t k = 0; k < bins; ++k)
        earWeight[k] = EarWeight(k / binsPerHz, settings);

    const auto edge = [&](std::uint32_t band) {
        const double bin = BarkToHz(double(band) / bandsPerBark) * binsPerHz;
        return static_cast<float>(std::clamp(bin, 0.0, double(bins - 1)));
    };
    std::vector<double> centres(count);
    bands.assign(count, {});
    for (std::uint32_t b = 0; b < count; ++b) {
        auto& band = bands[b];
        centres[b] = BarkToHz((b + 0.5) / bandsPerBark);
        band.lowerEdge = edge(b);
        band.upperEdge = edge(b + 1);
        band.lowerBin = static_cast<std::uint32_t>(band.lowerEdge);
        band.upperBin = static_cast<std::uint32_t>(band.upperEdge);
        if (settings.internalNoise)
            band.internalNoise = static_cast<float>(std::pow(10, 0.1456 * std::pow(centres[b] / 1000, -0.8)));
        // 30 ms at 100 Hz, falling towards 8 ms at high frequencies. It is converted to a number
        // of calls below, because Process smooths once per call.
        const double time = 0.008 + 0.022 * 100 / centres[b];
        const double callsPerSecond = double(settings.sampleRate) / settings.blockSize;
        band.release = ToSmoothingCoefficient(static_cast<float>(time * 0.7 * callsPerSecond));
    }
    SetupSpreading(centres);

    for (auto* values :
         {&energy, &spreadSum, &downwards.values, &downwards.ratios, &upwards.values, &upwards.ratios})
        values->assign(count, 0);
    envelope.assign(bins, 0);
    rootSums.assign(bins, 0);
    ratioSums.assign(bins, 0);
    state.Resize(settings.channels, count);
    const auto emphasized = settings.emphasisAmount != 0 ? count : 0;
    emphasisSmoothers.Setup(emphasized * settings.channels, smootherHalfWidth, 0);
    tonalitySmoothers.Setup(count * settings.channels, smootherHalfWidth, 0);
    // Their rows outnumber the channels that a view can hold, so each channel has its rows in one.
    emphasisHistory.Resize(settings.channels, emphasisDepth * emphasized);
    smoothedHistory.Resize(settings.channels, emphasisDepth * emphasized);
    Reset();
}

void Psychoacoust::Reset() {
    state.Clear();
    emphasisHistory.Clear();
    smoothedHistory.Clear();
    emphasisSmoothers.Reset();
    tonalitySmoothers.Reset();
}

void Psychoacoust::SetupSpreading(const std::vector<double>& centres) {
    const auto count = centres.size();
    std::vector<double> row(count);
    std::vector<double> norm(count);
    for (std::size_t masker = 0; masker < count; ++masker) {
        const double centre = centres[masker];
        const double steepness = settings.lowFrequencySpreading && centre <= 200 ? 200 / centre : 1;
        const double lowerSlope = 27 * steepness;
        const double upperSlope = -(24 + 230 / centre) * steepness;

        const auto spread = [&](double upper) {
            double sum = 0;
            for (std::size_t i = 0; i < count; ++i) {
                const double distance = (double(i) - double(masker)) / bandsPerBark;
                const double level = 2 * (i < masker ? lowerSlope : upper) * distance; // twice the dB
                // The factor is ln(10) / 20, so the doubled dB give a ratio of powers: a quarter
                // of a Bark below the masker, 27 dB per Bark make -6.75 dB or 0.21. From -100 dB
                // down, nothing is counted.
                row[i] = level <= -200 ? 0 : std::exp(level * 0.115129254758358);
                sum += row[i];
            }
            for (auto& value : row)
                value /= sum;
            return Spreading{static_cast<float>(row[masker]),
                             masker > 0 ? static_cast<float>(row[masker - 1]) : 0,
                             masker + 1 < count ? static_cast<float>(row[masker + 1]) : 0};
        };
        // Has to come before the base shape: both calls fill the same row, and the norm below
        // needs the row of the base. This is the shape for an energy of 10, its upper slope 2 dB
        // per Bark flatter.
        bands[masker].raised = spread(upperSlope + 2);
        bands[masker].base = spread(upperSlope);
        for (std::size_t i = 0; i < count; ++i)
            norm[i] += std::pow(row[i], 0.4);
    }
    // The exponent undoes the compression by 0.4, so that an energy of 1 in all bands comes out as
    // about 1 after spreading.
    for (std::size_t i = 0; i < count; ++i)
        bands[i].spreadNorm = static_cast<float>(std::pow(norm[i], -2.5));
}

void Psychoacoust::Process(const MultichannelBufferView<const float>& power,
                           const MultichannelBufferView<float>& excitation) {
    for (std::uint32_t c = 0; c < settings.channels; ++c) {
        GatherBands(power.GetChannel(c));
        if (settings.emphasisAmount != 0)
            EmphasizeOnsets(c);
        CorrectTonality(c, power.GetChannel(c));
        Spread();

        float* previous = state.GetChannel(c);
        float* output = excitation.GetChannel(c);
        for (std::size_t i = 0; i < bands.size(); ++i) {
            const float sum = spreadSum[i];
            // The power of 2.5 reverses the compression in Spread: a sum of 4 gives 16 * 2 = 32
            // before the norm.
            const float now = (sum + 1e-18f) * (sum + 1e-18f) * std::sqrt(sum) * bands[i].spreadNorm + 1e-18f;
            const float before = previous[i];
            // Rises at once and falls with the release. If before or now is NaN, so is the first
            // argument, and std::max returns it, so that DropFaint turns it into 0.
            const float next = std::max(before + bands[i].release * (now - before), now);
            // Written so that one broken spectrum is forgotten with the next good one.
            previous[i] = DropFaint(next);
            // With a slowed attack, a rise from 10 to 110 puts out 20 now, while the state already
            // holds 110. On a fall, the output is still the level of the call before.
            output[i] =
                settings.attackSlowed ? before + 0.1f * std::max(0.0f, previous[i] - before) : previous[i];
        }
    }
}

void Psychoacoust::GatherBands(const float* power) {
    VectorMath::Multiply(power, earWeight.data(), envelope.data(), earWeight.size());
    for (std::size_t b = 0; b < bands.size(); ++b) {
        const auto& band = bands[b];
        float sum = (float(band.lowerBin + 1) - band.lowerEdge) * envelope[band.lowerBin] +
                    (band.upperEdge - float(band.upperBin)) * envelope[band.upperBin];
        for (auto k = band.lowerBin + 1; k < band.upperBin; ++k)
            sum += envelope[k];
        energy[b] = sum;
    }
}

void Psychoacoust::EmphasizeOnsets(std::uint32_t channel) {
    const auto count = bands.size();
    float* plain = emphasisHistory.GetChannel(channel);
    float* smoothed = smoothedHistory.GetChannel(channel);
    const auto newest = (emphasisDepth - 1) * count;
    // Drops the oldest row to make room for the newest at the end. The energy is rebuilt below
    // from the row that is then the oldest, so it leaves emphasisDepth - 1 calls late.
    std::copy(plain + count, plain + newest + count, plain);
    std::copy(smoothed + count, smoothed + newest + count, smoothed);
    for (std::size_t b = 0; b < count; ++b)
        plain[newest + b] = std::pow(energy[b], 0.125f);
    if (count < 3)
        std::copy_n(plain + newest, count, smoothed + newest);
    else
        HannSmoothAcross<float>({plain + newest, count}, FittingHalfWidth(12, count), smoothed + newest);

    const float amount = settings.emphasisAmount;
    for (std::size_t b = 0; b < count; ++b) {
        auto& smoother = emphasisSmoothers[channel * count + b];
        const float before = smoother.GetOutput();
        const float now = smoother.Tick(smoothed[newest + b]);
        const float oldest = smoothed[b];
        // With a positive amount, this lifts only while the smoother rises and is still below the
        // oldest value: amount 0.5, oldest 3 and now 2 give 3.5. The eighth power below makes that
        // 3.4 times the energy.
        const float raised = now > before ? std::max(oldest, (1 + amount) * oldest - amount * now) : oldest;
        const float root = plain[b] * (raised + 1e-12f) / (oldest + 1e-12f);
        const float square = root * root;
        energy[b] = square * square * square * square;
    }
}

// Takes energy from bands that sound like tones and gives some to those that sound like noise.
void Psychoacoust::CorrectTonality(std::uint32_t channel, const float* power) {
    const auto bins = earWeight.size();
    if (bins <= 2)
        std::copy_n(power, bins, envelope.begin());
    else
        HannSmoothAcross<float>({power, bins}, FittingHalfWidth(24, bins), envelope.data());
    // In a loop of its own, since the running sums can't be vectorised.
    auto& peakiness = envelope;
    for (std::size_t k = 0; k < bins; ++k)
        peakiness[k] = power[k] / std::max(envelope[k], 1e-12f);
    double rootSum = 0, ratioSum = 0;
    for (std::size_t k = 0; k < bins; ++k) {
        rootSums[k] = rootSum += std::sqrt(peakiness[k]);
        ratioSums[k] = ratioSum += peakiness[k];
    }

    const auto count = bands.size();
    for (std::size_t b = 0; b < count; ++b) {
        // Three nested ranges of bins, so that the middle counts most.
        const auto low = bands[b > 8 ? b - 8 : 0].lowerBin;
        const auto high = bands[std::min(b + 8, count - 1)].upperBin;
        const auto width = high - low;
        double roots = 0, ratios = 0, total = 0;
        // Differences of the running sums give each range without a loop. A width of 16 makes
        // ranges of 16, 8 and 12 bins, so the middle 8 count three times.
        for (const auto margin : {0u, width / 4, width / 8}) {
            roots += rootSums[high - margin] - rootSums[low + margin];
            ratios += ratioSums[high - margin] - ratioSums[low + margin];
            total += width - 2 * margin;
        }
        const double position = std::clamp((double(b) - 8) / 16, 0.0, 1.0);
        // Up to the factor for the position, this is the mean ratio over the squared mean root: 1
        // if all bins are equal, 4 if one of four bins holds everything.
        const double crest = total * ratios / (roots * roots + 1e-20) * (1.3 - 0.3 * position);
        // NaN fails the comparison and gives 0, so it can't get stuck in the smoother. A crest of
        // 4.65 gives 0.5.
        const double tonality = crest > 1.3 ? std::min((crest - 1.3) / 6.7, 1.0) : 0;
        const float smoothed =
            tonalitySmoothers[channel * count + b].Tick(static_cast<float>(std::sqrt(tonality)));
        // Together with the next line, a fourth power: 0 multiplies the energy by 5.06, 0.5 leaves
        // it alone and 1 cuts it to 0.0625.
        const float root = (1.5f - smoothed) * (1.5f - smoothed);
        energy[b] *= root * root;
    }
}

void Psychoacoust::Spread() {
    const auto compress = [](float value) { return std::pow(value, 0.4f); };
    const auto count = bands.size();
    for (std::size_t j = 0; j < count; ++j) {
        const auto& band = bands[j];
        const float total = energy[j] + band.internalNoise;
        // Energies up to 1 get the base shape, 10 gets the raised one, and others lie on the line
        // through both.
        const float level = std::log10(std::max(1.0f, total));
        const auto at = [&](float Spreading::* part) {
            return band.base.*part + (band.raised.*part - band.base.*part) * level;
        };
        const float own = at(&Spreading::own);
        spreadSum[j] = downwards.values[j] = upwards.values[j] = DropFaint(compress(total * own));
        // One neighbour is enough, since the slopes are straight in dB: at distance d, a band adds
        // its own value times the ratio to the power of d. Compressing the ratio, too, lets PassOn
        // work on compressed values.
        downwards.ratios[j] = compress(at(&Spreading::down) / own);
        upwards.ratios[j] = compress(at(&Spreading::up) / own);
    }
    // All bands go each step together: one alone would wait for every product.
    for (std::size_t distance = 1; distance < count; ++distance) {
        // Leaves out the bands whose energy would land beyond the end of the array.
        const auto rest = count - distance;
        PassOn(&downwards.values[distance], &downwards.ratios[distance], &spreadSum[0], rest);
        PassOn(&upwards.values[0], &upwards.ratios[0], &spreadSum[distance], rest);
    }
}

} // namespace DSP
