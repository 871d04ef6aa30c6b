// What the kernels do to blocks of 32 samples.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/CoefficientGlider.h"
#include "DSP/Valdor/Lanes.h"
#include "DSP/Valdor/OnePole.h"
#include "DSP/Valdor/SimpleDelay.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace DSP::Valdor {

// Each sample gets the glider's value before its step.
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

// Multiplies the block by the glider and a constant.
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
// the current block is written the delay has to be at least a block long, which shortest can ensure.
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
    constexpr float limit = 3.2e-6f; // of the sum of the magnitudes
    if (std::abs(block[0]) >= limit) // the usual case
        return false;
    using L = Lanes<lanes>;
    typename L::Vector sum{};
    for (unsigned i = 0; i < blockSize; i += lanes) {
        const auto value = L::Load(block + i);
        sum += value < 0 ? -value : value;
    }
    return L::Sum(sum) < limit;
}

alignas(64) inline constexpr float silence[blockSize] = {};

// Returns true silence in place of a block that has become inaudible.
template <int lanes>
const float* GateSilence(const float* block) {
    if (IsSilent<lanes>(block)) [[unlikely]] // a branch, so that nothing has to wait for the sum
        return silence;
    return block;
}

// Adds count blocks, each times its gain.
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

// Adds to each sample of a vector what the filter keeps of those before it in the vector. Groups of this many
// lanes are complete already; every second group still lacks the last sum of the one before it.
template <int lanes, int group = 1>
typename Lanes<lanes>::Vector AddPast(typename Lanes<lanes>::Vector v, typename Lanes<lanes>::Vector powers) {
    const auto weights = Lanes<lanes>::ForEach([&]<int... lane>() {
        return __builtin_shufflevector(powers, powers - powers,
                                       (lane & group ? lane & (group - 1) : lanes)...);
    });
    v += weights * Lanes<lanes>::ForEach([&]<int... lane>() {
             return __builtin_shufflevector(v, v, ((lane & ~(2 * group - 1)) + group - 1)...);
         });
    if constexpr (2 * group < lanes)
        return AddPast<lanes, 2 * group>(v, powers);
    else
        return v;
}

// In and out may be the same.
template <int lanes>
void RunOnePole(OnePole& filter, const float* in, float* out, float gain = 1) {
    using L = Lanes<lanes>;
    const auto powers = L::Load(filter.GetPowers());
    const float inputGain = gain * filter.GetCoefficient();
    // The sums within the vectors come first, as they don't depend on each other.
    typename L::Vector block[L::perBlock];
    for (unsigned i = 0; i < L::perBlock; ++i)
        block[i] = AddPast<lanes>(L::Load(in + i * lanes) * inputGain, powers);
    float state = filter.state;
    for (unsigned i = 0; i < L::perBlock; ++i) {
        block[i] += state * powers;
        state = block[i][lanes - 1];
        L::Store(out + i * lanes, block[i]);
    }
    filter.state = state;
}

} // namespace DSP::Valdor
