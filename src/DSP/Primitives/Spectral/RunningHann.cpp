// The Hann smoothers' recursions.
#include "DSP/Primitives/Spectral/RunningHann.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace DSP {

// Smooths with a Hann window by updating a plain sum and a turning phasor, so that a step costs
// the same at any width. With N = 2 * halfWidth + 1, an input that is k steps old adds its value
// to the sum and -cos((2k + 1) pi / N) times it to the phasor's real part, which together make the
// Hann weight. Tick does this over time with a delay line, HannSmoothAcross along an array.
RunningHann::RunningHann(std::uint32_t halfWidth, float initialValue)
    : delayLine(2 * halfWidth + 1), initial(initialValue), norm(1.0f / float(2 * halfWidth + 1)) {
    // For a width of 1 the factors stay 0 and the sum alone passes the input on; with cos(pi) it
    // would count twice.
    if (halfWidth > 0) {
        const double half = std::numbers::pi / double(delayLine.size());
        cosTurn = static_cast<float>(std::cos(2 * half));
        sinTurn = static_cast<float>(std::sin(2 * half));
        cosEnter = static_cast<float>(std::cos(half));
        sinEnter = static_cast<float>(std::sin(half));
    }
    Reset();
}

void RunningHann::Reset() {
    std::fill(delayLine.begin(), delayLine.end(), initial);
    position = 0;
    running = fresh = {};
    if (initial != 0) {
        for (std::size_t i = 0; i < delayLine.size(); ++i)
            Advance(running, initial);
        running.sum = initial * float(delayLine.size());
    }
}

float RunningHann::Tick(float input) {
    // After N steps the oldest input has made a full turn and is back at its entry angle, so one
    // difference brings in the new and removes the old.
    Advance(running, input - delayLine[position]);
    Advance(fresh, input);
    const float output = GetOutput();
    delayLine[position] = input;
    // Nothing has left fresh since the last wrap, so it now holds exactly one full window.
    if (++position == delayLine.size()) {
        position = 0;
        running = fresh;
        fresh = {};
    }
    return output;
}

inline void RunningHann::Advance(State& state, float difference) const {
    state = {state.re * cosTurn + state.im * sinTurn - cosEnter * difference,
             state.im * cosTurn - state.re * sinTurn + sinEnter * difference, state.sum + difference};
}

template <typename T>
void HannSmoothAcross(std::span<const T> input, std::uint32_t halfWidth, T* output) {
    const auto size = static_cast<std::ptrdiff_t>(input.size());
    if (halfWidth == 0) {
        std::copy(input.begin(), input.end(), output);
        return;
    }
    const auto half = static_cast<std::ptrdiff_t>(halfWidth);
    const auto width = 2 * half + 1;
    const auto mirrored = [&](std::ptrdiff_t i) {
        return double(input[std::size_t(i < 0 ? -i - 1 : i < size ? i : 2 * size - 1 - i)]);
    };

    const double angle = std::numbers::pi / double(width);
    const double cosTurn = std::cos(2 * angle), sinTurn = std::sin(2 * angle);
    const double cosEnter = std::cos(angle), sinEnter = std::sin(angle);

    double sum = 0;
    std::complex<double> phasor;
    std::complex<double> weight(-cosEnter, -sinEnter);
    // A halfWidth of 1 gives the weights 0.5, 2 and 0.5, which norm turns into 1/6, 2/3 and 1/6.
    for (std::ptrdiff_t i = 0; i < width; ++i) {
        const double value = mirrored(i - half);
        sum += value;
        phasor += value * weight;
        weight *= std::complex(cosTurn, sinTurn);
    }
    const double norm = 1.0 / double(width);
    output[0] = static_cast<T>(norm * (sum + phasor.real()));

    // No fresh pair takes over here: rounding errors add up along the whole array, in double even
    // for float input.
    double re = phasor.real(), im = phasor.imag();
    for (std::ptrdiff_t i = 1; i < size; ++i) {
        const double difference = mirrored(i + half) - mirrored(i - half - 1);
        sum += difference;
        const double turned = re * cosTurn + im * sinTurn - difference * cosEnter;
        im = im * cosTurn - re * sinTurn + difference * sinEnter;
        re = turned;
        output[i] = static_cast<T>(norm * (sum + re));
    }
}

template void HannSmoothAcross(std::span<const float>, std::uint32_t, float*);
template void HannSmoothAcross(std::span<const double>, std::uint32_t, double*);

} // namespace DSP
