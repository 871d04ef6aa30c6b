#include "Platform/Math/PackedRealFFT.h"

#include <kissfft.hh>

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <numbers>
#include <vector>

namespace {

// A template, not the functions of the same package: some hosts have functions of these names that count in
// double, and the linker would call those.
using Engine = kissfft<float>;

// Scratch of one call. The engine doesn't transform in place.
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

// Only copies the single point of the shortest transform.
void transform(const Engine& engine, const float* in, float* out, std::uint32_t points) {
    if (points == 1)
        std::copy_n(in, 2, out);
    else
        engine.transform(reinterpret_cast<const Engine::cpx_t*>(in), reinterpret_cast<Engine::cpx_t*>(out));
}

} // namespace

struct PackedRealFFT::Tables {
    explicit Tables(std::uint32_t length)
        : forward(length / 2, false), inverse(length / 2, true), twiddles(length / 2 + 2) {
        for (std::size_t k = 0; k <= length / 4; ++k) {
            const double angle = -2 * std::numbers::pi * double(k) / length;
            twiddles[2 * k] = static_cast<float>(std::cos(angle));
            twiddles[2 * k + 1] = static_cast<float>(std::sin(angle));
        }
    }

    // Complex transforms of half the length.
    const Engine forward;
    const Engine inverse;
    std::vector<float> twiddles; // e^(-2 pi i k / n) as pairs, k from 0 to n / 4
};

std::unique_ptr<PackedRealFFT> PackedRealFFT::Create(std::uint32_t order) {
    if (order == 0 || order > maxOrder)
        return nullptr;
    return std::unique_ptr<PackedRealFFT>(new PackedRealFFT(order));
}

PackedRealFFT::PackedRealFFT(std::uint32_t initialOrder)
    : order(initialOrder), tables(GetTables(initialOrder)) {}

std::shared_ptr<const PackedRealFFT::Tables> PackedRealFFT::GetTables(std::uint32_t order) {
    static std::mutex mutex;
    static std::array<std::weak_ptr<const Tables>, maxOrder + 1> known;
    const std::lock_guard lock(mutex);
    auto found = known[order].lock();
    if (!found)
        known[order] = found = std::make_shared<const Tables>(std::uint32_t(1) << order);
    return found;
}

// Even samples travel as real parts, odd ones as imaginary parts of half as many complex points; bins k and
// half - k of that transform together give the bins k and half - k of the real one.
void PackedRealFFT::Forward(const float* samples, float* spectrum) const {
    const std::size_t half = GetLength() / 2;
    const float* const twiddles = tables->twiddles.data();
    if (samples == spectrum) {
        const Scratch scratch(GetLength());
        std::copy_n(samples, GetLength(), scratch.data);
        transform(tables->forward, scratch.data, spectrum, half);
    } else {
        transform(tables->forward, samples, spectrum, half);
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
    const float* const twiddles = tables->twiddles.data();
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
    transform(tables->inverse, scratch.data, samples, half);
}
