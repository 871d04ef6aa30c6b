// What the kernels do to blocks of 32 samples.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/CoefficientGlider.h"
#include "DSP/Valdor/Lanes.h"
#include "DSP/Valdor/SimpleDelay.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace DSP::Valdor {

// Each sample carries the value before its step.
inline void FillGliderBlock(CoefficientGlider& glider, float* block) {
    if (glider.IsResting()) {
        FillBlock(block, glider.GetValue());
        return;
    }
    for (unsigned i = 0; i < blockSize; ++i) {
        block[i] = glider.GetValue();
        glider.Step();
    }
}

// Times the glider and a constant.
inline void ScaleBlock(CoefficientGlider& glider, float factor, float* block) {
    float gains[blockSize];
    FillGliderBlock(glider, gains);
    for (unsigned i = 0; i < blockSize; ++i)
        block[i] *= gains[i] * factor;
}

// Mixes two blocks: the weight is the first one's.
inline void MixBlocks(const float* weight, const float* a, const float* b, float* __restrict out) {
    for (unsigned i = 0; i < blockSize; ++i)
        out[i] = weight[i] * a[i] + (1 - weight[i]) * b[i];
}

inline void WriteBlock(CircularBuffer& ring, const float* block) {
    CopyBlock(ring.GetWriteBlock(), block);
    ring.Mirror();
}

// Returns the delayed block where it lies in the ring, or mixed into scratch while the delay changes. Before
// the current block is written the delay can't be shorter than a block.
inline const float* ReadDelay(SimpleDelay& delay, float* scratch, std::int32_t shortest = 0) {
    const float* const current = delay.Read(std::max(delay.GetReadDelay(), shortest));
    if (!delay.IsCrossfading())
        return current;
    float weights[blockSize];
    FillGliderBlock(delay.GetCrossfade(), weights);
    MixBlocks(weights, current, delay.Read(std::max(delay.GetNextReadDelay(), shortest)), scratch);
    return scratch;
}

template <int lanes>
bool IsSilent(const float* block) {
    using L = Lanes<lanes>;
    typename L::Vector sum{};
    for (unsigned i = 0; i < blockSize; i += lanes) {
        const auto value = L::Load(block + i);
        sum += value < 0 ? -value : value;
    }
    return L::Sum(sum) < 3.2e-6f;
}

// Lets what has become inaudible end in true silence.
template <int lanes>
const float* GateSilence(const float* block) {
    alignas(64) static constexpr float silence[blockSize] = {};
    return IsSilent<lanes>(block) ? silence : block;
}

// Adds so many blocks, each times its gain.
template <int lanes>
void AddBlocks(unsigned count, auto&& getBlock, auto&& getGain, float* out) {
    using L = Lanes<lanes>;
    typename L::Vector sums[L::perBlock];
    for (unsigned i = 0; i < L::perBlock; ++i)
        sums[i] = L::Load(out + i * lanes);
    for (unsigned b = 0; b < count; ++b) {
        const float* const block = getBlock(b);
        const float gain = getGain(b);
        for (unsigned i = 0; i < L::perBlock; ++i)
            sums[i] += L::Load(block + i * lanes) * gain;
    }
    for (unsigned i = 0; i < L::perBlock; ++i)
        L::Store(out + i * lanes, sums[i]);
}

// The low-pass s = c·x + (1 − c)·s with a coefficient that holds for the whole block.
template <int lanes>
class OnePoleBlock {
    using L = Lanes<lanes>;
    using Vector = typename L::Vector;
    using Order = typename L::Order;

public:
    explicit OnePoleBlock(float c) : coefficient(c) {
        const float a = 1 - c, a2 = a * a, a4 = a2 * a2;
        if constexpr (lanes == 4) {
            one = a * Vector{0, 1, 1, 1};
            two = a2 * Vector{0, 0, 1, 1};
            carry = Vector{a, a2, a2 * a, a4};
        } else {
            one = a * Vector{0, 1, 1, 1, 0, 1, 1, 1};
            two = a2 * Vector{0, 0, 1, 1, 0, 0, 1, 1};
            const Vector powers{a, a2, a2 * a, a4, a, a2, a2 * a, a4};
            four = powers * Vector{0, 0, 0, 0, 1, 1, 1, 1};
            carry = powers * Vector{1, 1, 1, 1, a4, a4, a4, a4};
        }
    }

    // Returns the last state. In and out may be the same.
    float Filter(const float* in, float* out, float state, float gain = 1) const {
        Vector block[L::perBlock];
        const float inputGain = gain * coefficient;
        // The sums over the past within each vector come first, as they don't depend on each other.
        for (unsigned i = 0; i < L::perBlock; ++i) {
            Vector v = L::Load(in + i * lanes) * inputGain;
            if constexpr (lanes == 4) {
                v += __builtin_shuffle(v, Order{0, 0, 1, 2}) * one;
                v += __builtin_shuffle(v, Order{0, 1, 0, 1}) * two;
            } else {
                v += __builtin_shuffle(v, Order{0, 0, 1, 2, 4, 4, 5, 6}) * one;
                v += __builtin_shuffle(v, Order{0, 1, 0, 1, 4, 5, 4, 5}) * two;
                v += __builtin_shuffle(v, Order{3, 3, 3, 3, 3, 3, 3, 3}) * four;
            }
            block[i] = v;
        }
        for (unsigned i = 0; i < L::perBlock; ++i) {
            block[i] += state * carry;
            state = block[i][lanes - 1];
            L::Store(out + i * lanes, block[i]);
        }
        return state;
    }

private:
    float coefficient;
    Vector one, two, four, carry;
};

} // namespace DSP::Valdor
