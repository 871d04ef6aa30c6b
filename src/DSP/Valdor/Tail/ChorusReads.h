// Reads of a moving delay. The places are worked out once a block for all chorusers that move alike.
#pragma once

#include "DSP/Valdor/BlockOps.h"
#include "DSP/Valdor/Tail/ChorusPath.h"
#include "DSP/Valdor/Tail/InterpolationTable.h"

namespace DSP::Valdor {

// Between neighbouring samples.
class LinearReads {
public:
    explicit LinearReads(ChorusPath::Leg leg) {
        const auto whole = std::int32_t(leg.start);
        const float first = 1 - (leg.start - float(whole));
        const float step = 1 - leg.change / blockSize;
        // Within a block the position gains or loses at most one sample on the block's own.
        const auto slip = [&](unsigned i) { return std::int32_t(first + float(i) * step) - std::int32_t(i); };
        const auto least = std::min(slip(0), slip(blockSize - 1));
        distance = whole + 1 - least;
        for (unsigned i = 0; i < blockSize; ++i) {
            const float position = first + float(i) * step - float(std::int32_t(i) + least);
            const bool slipped = position >= 1;
            const float fraction = slipped ? position - 1 : position;
            weights[0][i] = slipped ? 0 : 1 - fraction;
            weights[1][i] = slipped ? 1 - fraction : fraction;
            weights[2][i] = slipped ? fraction : 0;
        }
    }

    // Into the next ring.
    void Read(const CircularBuffer& ring, CircularBuffer& next) const {
        const float* const in = ring.Read(distance);
        float* __restrict const out = next.GetWriteBlock();
        for (unsigned i = 0; i < blockSize; ++i)
            out[i] = weights[0][i] * in[i] + weights[1][i] * in[i + 1] + weights[2][i] * in[i + 2];
        next.Mirror();
    }

private:
    std::int32_t distance; // in samples of the running rate
    alignas(32) float weights[3][blockSize];
};

// Band-limited.
class SincReads {
public:
    // All rings of a kind have the same length and write position; any of them does.
    SincReads(ChorusPath::Leg leg, const CircularBuffer& ring) {
        using Table = InterpolationTable;
        const auto whole = std::int32_t(leg.start) + 1 + std::int32_t(Table::margin);
        auto base = ring.GetWritePosition() - whole;
        if (base < 0)
            base += ring.GetRingLength();
        // The place in the ring is a float, which rounds the fraction.
        const float first = 1 - (leg.start - std::floor(leg.start)) + float(base);
        const double offset = double(first) - base;
        const double step = 1 - leg.change / blockSize;
        distance = whole + std::int32_t(Table::firstTap);
        std::int32_t phases[blockSize];
        for (unsigned i = 0; i < blockSize; ++i) {
            const auto place = std::int32_t((offset + std::int32_t(i) * step) * Table::phaseCount + 0.5);
            samples[i] = place >> Table::phaseBits;
            phases[i] = place & (Table::phaseCount - 1);
        }
        const auto& table = Table::Get();
        for (unsigned i = 0; i < blockSize; ++i)
            std::copy_n(table.GetTaps(phases[i]), Table::tapCount, taps[i]);
    }

    template <int lanes>
    void Read(const CircularBuffer& ring, float* out) const {
        using L = Lanes<lanes>;
        const float* const in = ring.Read(distance);
        for (unsigned i = 0; i < blockSize; i += lanes) {
            typename L::Vector products[lanes];
            for (unsigned n = 0; n < lanes; ++n) {
                const float* const from = in + samples[i + n];
                const float* const by = taps[i + n];
                products[n] = L::Load(from) * L::Load(by);
                for (unsigned t = lanes; t < InterpolationTable::tapCount; t += lanes)
                    products[n] += L::Load(from + t) * L::Load(by + t);
            }
            L::Store(out + i, L::SumEach(products));
        }
    }

private:
    std::int32_t distance; // in samples of the running rate
    std::int32_t samples[blockSize];
    alignas(64) float taps[blockSize][InterpolationTable::tapCount];
};

} // namespace DSP::Valdor
