// Hann-shaped smoothing, over time and across an array, at a cost that does not grow with its width.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// The Hann-weighted average of the last 2 * halfWidth + 1 inputs.
class RunningHann {
public:
    explicit RunningHann(std::uint32_t halfWidth = 0, float initialValue = 0);

    // As if the initial value had come in for ever.
    void Reset();

    float Tick(float input);

    float GetOutput() const { return norm * (running.sum + running.re); }

private:
    // A window sum and a phasor that turns against it. Their rounding errors would add up for ever,
    // so a fresh pair gathers alongside and takes over after every full window.
    struct State {
        float re = 0;
        float im = 0;
        float sum = 0;
    };

    void Advance(State& state, float difference) const;

    std::vector<float> delayLine;
    std::uint32_t position = 0; // of the oldest input
    float initial;
    float norm;
    float cosTurn = 0, sinTurn = 0;   // of one step
    float cosEnter = 0, sinEnter = 0; // of an input as it comes in
    State running;
    State fresh;
};

// A row of equal smoothers. Allocates in Setup alone.
template <typename T>
class RunningHanns {
public:
    void Setup(std::uint32_t count, std::uint32_t halfWidth, T initialValue) {
        smoothers.assign(count, RunningHann(halfWidth, initialValue));
    }

    void Reset() {
        for (auto& smoother : smoothers)
            smoother.Reset();
    }

    std::size_t GetCount() const { return smoothers.size(); }

    RunningHann& operator[](std::size_t index) { return smoothers[index]; }

private:
    std::vector<RunningHann> smoothers;
};

// Smooths an array with a Hann kernel centred on each element, mirroring the array at its ends.
// It has at least 2 * halfWidth + 1 elements; the output, of the same size, is another array. For float and
// double.
template <typename T>
void HannSmoothAcross(std::span<const T> input, std::uint32_t halfWidth, T* output);

} // namespace DSP
