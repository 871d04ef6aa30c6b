#include "Platform/Math/PackedRealFFT.h"

#include <kiss_fft.h>

#include <algorithm>
#include <cmath>
#include <new>
#include <numbers>

static_assert(sizeof(kiss_fft_cpx) == 2 * sizeof(float));

namespace {

kiss_fft_cfg config(void* engine) { return static_cast<kiss_fft_cfg>(engine); }

// Scratch of one call. The engine would allocate its own when it transforms in place.
class Scratch {
public:
    explicit Scratch(std::size_t count) {
        if (count > std::size(local)) {
            large.resize(count);
            data = large.data();
        }
    }

    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    float* data = local;

private:
    float local[32768]; // left uninitialised: only the part in use is ever touched
    std::vector<float> large;
};

// Multiplies nothing for the single point of the shortest transform.
void transform(void* engine, const float* in, float* out, std::uint32_t points) {
    if (points == 1)
        std::copy_n(in, 2, out);
    else
        kiss_fft(config(engine), reinterpret_cast<const kiss_fft_cpx*>(in),
                 reinterpret_cast<kiss_fft_cpx*>(out));
}

} // namespace

void PackedRealFFT::EngineDeleter::operator()(Engine* engine) const { kiss_fft_free(engine); }

std::unique_ptr<PackedRealFFT> PackedRealFFT::Create(std::uint32_t order) {
    if (order == 0 || order > maxOrder)
        return nullptr;
    return std::unique_ptr<PackedRealFFT>(new PackedRealFFT(order));
}

PackedRealFFT::PackedRealFFT(std::uint32_t initialOrder) : order(initialOrder) {
    const int points = static_cast<int>(GetLength() / 2);
    forward.reset(reinterpret_cast<Engine*>(kiss_fft_alloc(points, 0, nullptr, nullptr)));
    inverse.reset(reinterpret_cast<Engine*>(kiss_fft_alloc(points, 1, nullptr, nullptr)));
    if (!forward || !inverse)
        throw std::bad_alloc();

    const std::uint32_t count = GetLength() / 4 + 1;
    twiddles.resize(2 * std::size_t(count));
    for (std::size_t k = 0; k < count; ++k) {
        const double angle = -2 * std::numbers::pi * double(k) / GetLength();
        twiddles[2 * k] = static_cast<float>(std::cos(angle));
        twiddles[2 * k + 1] = static_cast<float>(std::sin(angle));
    }
}

// Even samples travel as real parts, odd ones as imaginary parts of half as many complex points; bins k and
// half - k of that transform together give the bins k and half - k of the real one.
void PackedRealFFT::Forward(const float* samples, float* spectrum) const {
    const std::size_t half = GetLength() / 2;
    if (samples == spectrum) {
        const Scratch scratch(GetLength());
        std::copy_n(samples, GetLength(), scratch.data);
        transform(forward.get(), scratch.data, spectrum, half);
    } else {
        transform(forward.get(), samples, spectrum, half);
    }

    const float even = spectrum[0], odd = spectrum[1];
    spectrum[0] = even + odd;
    spectrum[1] = 0;
    spectrum[2 * half] = even - odd;
    spectrum[2 * half + 1] = 0;
    for (std::size_t k = 1; k <= half / 2; ++k) {
        float* const low = spectrum + 2 * k;
        float* const high = spectrum + 2 * (half - k);
        const float evenRe = 0.5f * (low[0] + high[0]), evenIm = 0.5f * (low[1] - high[1]);
        const float oddRe = 0.5f * (low[1] + high[1]), oddIm = 0.5f * (high[0] - low[0]);
        const float c = twiddles[2 * k], s = twiddles[2 * k + 1];
        const float turnedRe = oddRe * c - oddIm * s, turnedIm = oddRe * s + oddIm * c;
        high[0] = evenRe - turnedRe;
        high[1] = turnedIm - evenIm;
        low[0] = evenRe + turnedRe;
        low[1] = evenIm + turnedIm;
    }
}

void PackedRealFFT::Inverse(const float* spectrum, float* samples) const {
    const std::size_t half = GetLength() / 2;
    const float scale = 1.0f / static_cast<float>(GetLength()); // exact, as is every multiplication by it
    const Scratch scratch(GetLength());
    scratch.data[0] = scale * (spectrum[0] + spectrum[2 * half]);
    scratch.data[1] = scale * (spectrum[0] - spectrum[2 * half]);
    for (std::size_t k = 1; k <= half / 2; ++k) {
        const float* const low = spectrum + 2 * k;
        const float* const high = spectrum + 2 * (half - k);
        const float evenRe = scale * (low[0] + high[0]), evenIm = scale * (low[1] - high[1]);
        const float turnedRe = scale * (low[0] - high[0]), turnedIm = scale * (low[1] + high[1]);
        const float c = twiddles[2 * k], s = -twiddles[2 * k + 1];
        const float oddRe = turnedRe * c - turnedIm * s, oddIm = turnedRe * s + turnedIm * c;
        float* const lowOut = scratch.data + 2 * k;
        float* const highOut = scratch.data + 2 * (half - k);
        highOut[0] = evenRe + oddIm;
        highOut[1] = oddRe - evenIm;
        lowOut[0] = evenRe - oddIm;
        lowOut[1] = evenIm + oddRe;
    }
    transform(inverse.get(), scratch.data, samples, half);
}
