/*
 * Converts between frequency responses and impulse responses with real transforms of n samples.
 * The constructor and the Add methods register sizes; each operation then looks its transform up
 * through Find and returns without writing if there is none. DesignFromMagnitude goes from bins to
 * windowed taps, while AnalyseSpectrum and GroupDelay go from samples to values per bin. The phase
 * analysis unwraps first and then removes delay and whole turns, using medians over bins with
 * enough energy.
 */
#include "DSP/Primitives/Fir.h"

#include "DSP/Primitives/KaiserWindow.h"
#include "DSP/Primitives/ScratchBuffer.h"
#include "DSP/Primitives/Spectral/RunningHann.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr double turn = 2 * std::numbers::pi;

// The binary logarithm, rounded up: 1024 gives 10, but so does 1000. Find therefore compares the
// length of the transform with the size asked for.
std::uint32_t orderOf(std::uint32_t size) { return size < 2 ? 0 : std::uint32_t(std::bit_width(size - 1)); }

void copyPadded(const float* input, std::uint32_t inputLength, float* out, std::uint32_t n) {
    const std::uint32_t copied = std::min(inputLength, n);
    std::copy_n(input, copied, out);
    std::fill(out + copied, out + n, 0.0f);
}

// Each value is compared with its predecessor after correction, so the order matters. After 3.0, a
// value of -3.0 is -0.95 turns away, rounds to -1 and becomes 3.28.
void unwrap(std::vector<double>& phase) {
    for (std::size_t k = 1; k < phase.size(); ++k)
        phase[k] -= turn * std::round((phase[k] - phase[k - 1]) / turn);
}

// The phase of a measured response is trustworthy only where there is energy. Straight lines are fitted to it
// by medians over every eighth bin, of the trustworthy ones if there are enough.
class PhaseProbe {
public:
    explicit PhaseProbe(std::vector<double> magnitudes)
        : magnitude(std::move(magnitudes)), loudest(*std::max_element(magnitude.begin(), magnitude.end())) {}

    double MedianSlope(const std::vector<double>& phase) {
        return Median([&](std::size_t bin) { return phase[bin + 1] - phase[bin]; });
    }

    double MedianValue(const std::vector<double>& phase) {
        return Median([&](std::size_t bin) { return phase[bin]; });
    }

private:
    static constexpr std::size_t first = 4, step = 8, enough = 8;

    // The second test accepts bins near unity gain even beside a strong resonance: with a peak of
    // 10 the first one demands 3, yet a flat part at 1 still counts.
    bool IsReliable(std::size_t bin) const {
        return magnitude[bin] >= 0.3 * loudest || std::abs(magnitude[bin] - 1) < double(0.1f);
    }

    template <typename Function>
    double Median(const Function& value) {
        found.clear();
        const std::size_t last = magnitude.size() - 1;
        const auto collect = [&](std::size_t bin) {
            // A NaN has no place in an order, and nth_element needs one.
            if (const double v = value(bin); !std::isnan(v))
                found.push_back(v);
        };
        for (std::size_t bin = first; bin < last; bin += step)
            if (IsReliable(bin))
                collect(bin);
        if (found.size() < enough)
            for (std::size_t bin = first; bin < last; bin += step)
                collect(bin);
        if (found.empty())
            return 0;
        const auto middle = found.begin() + std::ptrdiff_t(found.size() / 2);
        std::nth_element(found.begin(), middle, found.end());
        return *middle;
    }

    const std::vector<double> magnitude;
    const double loudest;
    std::vector<double> found;
};

void removeSlope(std::vector<double>& phase, double slope) {
    for (std::size_t k = 1; k < phase.size(); ++k)
        phase[k] -= double(k) * slope;
}

std::vector<double> smooth(const std::vector<double>& phase, std::uint32_t inputLength) {
    const auto wanted = static_cast<std::uint32_t>(std::lround(float(inputLength) * 8.0f / 1024.0f));
    // The inner maximum keeps the unsigned subtraction from wrapping for very short spectra. With
    // 513 bins the limit is 255.
    const auto widest = static_cast<std::uint32_t>(std::max<std::size_t>(phase.size() / 2, 1) - 1);
    std::vector<double> result(phase.size());
    DSP::HannSmoothAcross<double>(phase, std::min(wanted, widest), result.data());
    return result;
}

// What is left of the phase without the delay of the whole response and without whole turns.
std::vector<double> excessPhase(const float* spectrum, std::size_t bins, std::uint32_t inputLength) {
    std::vector<double> magnitude(bins), phase(bins);
    for (std::size_t k = 0; k < bins; ++k) {
        const float re = spectrum[2 * k], im = spectrum[2 * k + 1];
        magnitude[k] = std::sqrt(re * re + im * im);
        phase[k] = std::atan2(im, re);
    }
    unwrap(phase);
    PhaseProbe probe(std::move(magnitude));
    // The first median takes out the bulk delay, which is a straight line in the phase. The second
    // works on the smoothed remainder, where ripple disturbs the differences between neighbouring
    // bins less.
    removeSlope(phase, probe.MedianSlope(phase));
    removeSlope(phase, probe.MedianSlope(smooth(phase, inputLength)));
    // Rounding to whole turns leaves an inverted polarity, half a turn, visible in the result. Bin
    // 0 is skipped: neither unwrapping nor the slopes change it, so it is still within half a turn
    // of 0.
    const double offset = turn * std::round(probe.MedianValue(phase) / turn);
    for (std::size_t k = 1; k < bins; ++k)
        phase[k] -= offset;
    return phase;
}

} // namespace

Fir::Fir(std::initializer_list<std::uint32_t> sizes, DSP::ProcessingFFTPool* hostFFTs,
         DSP::ProcessingMemoryPool* hostMemory, std::initializer_list<std::uint32_t> doubleSizes)
    : ffts(hostFFTs), memory(hostMemory) {
    for (const std::uint32_t size : sizes) {
        AddFloatFFT(size);
        AddFloatFFT(2 * size);
    }
    for (const std::uint32_t size : doubleSizes)
        AddDoubleFFT(size);
}

// Reserves ample room for the buffers of an operation.
void Fir::ReserveMemory() const {
    if (memory)
        memory->ReserveProcessingMemory(32 * maxSize + 40 * maxDoubleSize + 99);
}

void Fir::AddDoubleFFT(std::uint32_t size) {
    if (ownDouble.contains(size))
        return;
    // Has to come before ReserveMemory, which calculates from the maximum.
    maxDoubleSize = std::max(maxDoubleSize, size);
    ReserveMemory();
    ownDouble.emplace(size, DSP::DoubleRealFFT::Create(orderOf(size)));
}

DSP::DoubleRealFFT* Fir::GetDoubleFFT(std::uint32_t size) const {
    const auto found = ownDouble.find(size);
    return found != ownDouble.end() ? found->second.get() : nullptr;
}

void Fir::AddFloatFFT(std::uint32_t size) {
    maxSize = std::max(maxSize, size);
    ReserveMemory();
    if (ffts)
        ffts->PrepareFFT(orderOf(size));
    else if (!own.contains(size))
        own.emplace(size, DSP::RealFFTSetup::Create(orderOf(size)));
}

const DSP::RealFFTSetup* Fir::Find(std::uint32_t size) {
    const DSP::RealFFTSetup* found = nullptr;
    if (ffts)
        found = ffts->GetFFT(orderOf(size));
    else if (const auto entry = own.find(size); entry != own.end())
        found = entry->second.get();
    // Buffers have the size asked for: a longer transform would write past them.
    return found && found->GetLength() == size ? found : nullptr;
}

void Fir::DesignFromMagnitude(const float* magnitude, std::uint32_t n, float* out, const float* phase,
                              std::uint32_t outLength, float windowBeta) {
    const auto* const fft = Find(n);
    if (!fft)
        return;
    const DSP::ScratchBuffer time(memory, n), spectrum(memory, n + 2);
    // Without a phase the spectrum is real, and the impulse response is symmetric around time 0,
    // with its negative times at the end of the buffer.
    for (std::uint32_t k = 0; k <= n / 2; ++k) {
        spectrum[2 * k] = phase ? magnitude[k] * std::cos(phase[k]) : magnitude[k];
        spectrum[2 * k + 1] = phase ? magnitude[k] * std::sin(phase[k]) : 0;
    }
    fft->Inverse(spectrum.Get(), time.Get());

    // Time 0 moves to the middle tap.
    const std::uint32_t taps = outLength ? outLength : n - 1;
    const std::uint32_t half = taps / 2;
    if (taps % 2) {
        // Averaging both sides forces exact symmetry and discards whatever the phase made uneven.
        // With n = 8 and 7 taps, time[0] goes to out[3], and the mean of time[1] and time[7] goes
        // to out[2] and out[4].
        out[half] = time[0];
        for (std::uint32_t k = 1; k <= half; ++k)
            out[half + k] = out[half - k] = 0.5f * (time[k] + time[n - k]);
    } else {
        // Negative times come first, then time 0 onwards, unaveraged, so that an uneven response
        // survives. With n = 8 and 8 taps, out[0] is time[4] and out[4] is time[0].
        std::copy_n(time.Get() + n - half, half, out);
        std::copy_n(time.Get(), half, out + half);
    }
    if (outLength == 0)
        out[n - 1] = 0;
    DSP::ApplyKaiserWindow(out, taps, DSP::KaiserNormalisation::None, windowBeta);
}

void Fir::AnalyseSpectrum(const float* input, std::uint32_t inputLength, std::uint32_t n, float* magnitude,
                          float* phase, bool keepUnwrapped, float* phaseDelay) {
    const auto* const fft = Find(n);
    if (!fft)
        return;
    const DSP::ScratchBuffer time(memory, n), spectrum(memory, n + 2);
    copyPadded(input, inputLength, time.Get(), n);
    fft->Forward(time.Get(), spectrum.Get());

    const std::uint32_t bins = n / 2 + 1;
    if (magnitude)
        for (std::uint32_t k = 0; k < bins; ++k)
            magnitude[k] =
                std::sqrt(spectrum[2 * k] * spectrum[2 * k] + spectrum[2 * k + 1] * spectrum[2 * k + 1]);
    if (!phase && !phaseDelay)
        return;

    const auto excess = excessPhase(spectrum.Get(), bins, inputLength);
    if (phase)
        for (std::uint32_t k = 0; k < bins; ++k) {
            const auto value = static_cast<float>(excess[k]);
            const auto circle = static_cast<float>(turn);
            phase[k] = keepUnwrapped ? value : value - circle * std::round(value / circle);
        }
    // Delay is minus the phase over the angular frequency 2 pi k / n. With n = 1024, a phase of
    // -0.0491 at bin 8 is one sample. Bin 0 has no frequency to divide by and gets 0.
    if (phaseDelay) {
        phaseDelay[0] = 0;
        for (std::uint32_t k = 1; k < bins; ++k)
            phaseDelay[k] = static_cast<float>(-excess[k] * (n / turn) / k);
    }
}

void Fir::GroupDelay(float referenceDelay, const float* input, std::uint32_t inputLength, std::uint32_t n,
                     float* out) {
    const auto* const fft = Find(n);
    if (!fft)
        return;
    const DSP::ScratchBuffer time(memory, n), spectrum(memory, n + 2), ramped(memory, n + 2);
    copyPadded(input, inputLength, time.Get(), n);
    fft->Forward(time.Get(), spectrum.Get());
    // Multiplying by time corresponds to differentiating the spectrum, which yields the delay
    // without unwrapping a phase. The samples are reused in place, so the first transform must be
    // done by now and must have left them intact.
    for (std::uint32_t i = 0; i < n; ++i)
        time[i] *= static_cast<float>(i);
    fft->Forward(time.Get(), ramped.Get());

    // The delay is the real part of ramped / spectrum, drawn to the reference where the spectrum vanishes.
    constexpr double floor = 1e-6;
    // In an empty bin only the floor terms remain, and the result is referenceDelay -
    // referenceDelay = 0. An impulse at sample 10 with a reference of 4 gives almost exactly 6.
    for (std::uint32_t k = 0; k <= n / 2; ++k) {
        const double re = spectrum[2 * k], im = spectrum[2 * k + 1];
        const double product = ramped[2 * k] * re + ramped[2 * k + 1] * im;
        out[k] = static_cast<float>((product + floor * referenceDelay) / (re * re + im * im + floor)) -
                 referenceDelay;
    }
}
