/*
 * Derives four measures from a recorded click response. The constructor sums up the energy still
 * to come at each sample and finds the first echo; onset and decay are read from that energy
 * curve, density and flutter from stretches of samples counted from the first echo. The response
 * must hold at least one sample, and reach past the stretches that are read: up to about 130 ms
 * behind the first echo for density and 612 ms for flutter.
 */
#include "Product/Context/ClickResponse.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace OrvelReverb {

// The size comes from response, as samples has been moved from by then; response must therefore
// stay declared before energyLeft.
ClickResponse::ClickResponse(std::vector<float> samples, float sampleRate)
    : rate(sampleRate), response(std::move(samples)), energyLeft(response.size() + 1) {
    // Summed from the end, with a last entry of 0: the samples 3, 4 give 25, 16, 0.
    for (std::size_t i = response.size(); i-- > 0;)
        energyLeft[i] = energyLeft[i + 1] + double(response[i]) * response[i];
    const auto isQuieter = [](float a, float b) { return std::abs(a) < std::abs(b); };
    const float peak = std::abs(std::ranges::max(response, isQuieter));
    // Echoes below a hundredth of the peak, or -40 dB, don't count as the start. In silence the
    // peak is 0 and the very first sample qualifies.
    const auto first =
        std::ranges::find_if(response, [peak](float sample) { return std::abs(sample) >= 0.01f * peak; });
    start = std::size_t(first - response.begin());
}

float ClickResponse::FindFall(double decibels) const {
    const double wanted = energyLeft[0] * std::pow(10, decibels / 10);
    // The curve never rises, so the number of entries at or above the wanted energy is also the
    // index where it falls below.
    return float(std::ranges::count_if(energyLeft, [wanted](double energy) { return energy >= wanted; })) /
           rate;
}

float ClickResponse::GetOnset() const { return FindFall(-0.05) * 1000; }

// Measures the 20 dB from -5 to -25 and extends them to 60: a fall that takes 0.5 s gives a decay
// of 1.5 s.
float ClickResponse::GetDecay() const { return (FindFall(-25) - FindFall(-5)) * 3; }

float ClickResponse::GetDensity() const {
    // Averages nine windows, centred from 80 to 120 ms in steps of 5 ms.
    constexpr int count = 9;
    float sum = 0;
    for (int i = 0; i < count; ++i)
        sum += GetDensityAt(0.08f + 0.005f * float(i));
    return sum / count;
}

// How much of 20 ms exceeds their RMS value, under a Hann window; noise has 1.
float ClickResponse::GetDensityAt(float time) const {
    constexpr float shareOfNoise = 0.3173f;
    const auto length = std::size_t(0.02f * rate);
    const float* const samples = response.data() + start + std::size_t(time * rate) - length / 2;
    std::vector<float> window(length);
    // The weights add up to 1, which makes power a weighted mean square and above a share between
    // 0 and 1.
    for (std::size_t i = 0; i < length; ++i)
        window[i] = (1 - std::cos(2 * std::numbers::pi_v<float> * float(i) / float(length))) / float(length);
    float power = 0, above = 0;
    for (std::size_t i = 0; i < length; ++i)
        power += window[i] * samples[i] * samples[i];
    for (std::size_t i = 0; i < length; ++i)
        above += samples[i] * samples[i] > power ? window[i] : 0;
    return above / shareOfNoise;
}

float ClickResponse::GetFlutter() const {
    constexpr std::size_t first = 60, longest = 500, around = 50, shortestGap = 15, longestGap = 79; // ms
    // Decay in s times 900 is the time in ms for 54 dB of fall, so short reverbs are measured over
    // less: 0.33 s gives 297 ms.
    const std::size_t count = std::min(longest, std::size_t(900 * GetDecay()));
    std::vector<double> levels(count + 2 * around), swing(count);
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = 10 * std::log10(GetHighsAt(first - around + i));
    for (std::size_t i = 0; i < count; ++i) {
        const auto* const begin = levels.data() + i;
        constexpr std::size_t width = 2 * around + 1;
        // Subtracting the mean of the 101 ms around removes the steady decay, which would
        // otherwise outweigh the swing.
        swing[i] = begin[around] - std::accumulate(begin, begin + width, 0.) / width;
    }
    double greatest = 0;
    // Compares the swing with itself, shifted by 15 to 79 ms; a regular repetition gives a large
    // sum at its own interval. The gap may not exceed count, or the iterator would pass the end.
    for (std::size_t gap = shortestGap; gap <= std::min(longestGap, count); ++gap)
        greatest =
            std::max(greatest, std::inner_product(swing.begin() + gap, swing.end(), swing.begin(), 0.));
    return float(std::sqrt(greatest / double(count)));
}

// The energy of the changes from sample to sample, in the 5 ms around.
double ClickResponse::GetHighsAt(std::size_t millisecond) const {
    const auto length = std::size_t(rate / 1000);
    // Begins 2 ms early so that the 5 ms lie around the given one; the millisecond must be at
    // least 2, and GetFlutter() starts at 10.
    const float* const samples = response.data() + start + (millisecond - 2) * length;
    double energy = 1e-20; // so that silence has a level, too
    for (std::size_t i = 0; i < 5 * length; ++i)
        energy += std::pow(double(samples[i + 1]) - samples[i], 2);
    return energy;
}

} // namespace OrvelReverb
