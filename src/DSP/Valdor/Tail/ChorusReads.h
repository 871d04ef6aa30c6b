// Reads of a moving delay. The places are worked out once a block for all chorusers that move alike.
#pragma once

#include "DSP/Valdor/BlockOps.h"
#include "DSP/Valdor/Tail/ChorusPath.h"
#include "DSP/Valdor/Tail/InterpolationTable.h"

namespace DSP::Valdor {

// Interpolates linearly between neighbouring samples.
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

    // Writes what it reads into the next ring.
    void Read(const CircularBuffer& ring, CircularBuffer& next) const {
        Read(ring, next.GetWriteBlock());
        next.Mirror();
    }

    void Read(const CircularBuffer& ring, float* __restrict out) const {
        const float* const in = ring.Read(distance);
        for (unsigned i = 0; i < blockSize; ++i)
            out[i] = weights[0][i] * in[i] + weights[1][i] * in[i + 1] + weights[2][i] * in[i + 2];
    }

private:
    std::int32_t distance; // in samples of the running rate
    alignas(32) float weights[3][blockSize];
};

// Interpolates with band-limited filters.
template <int lanes>
class SincReads {
public:
    // All rings of a kind have the same length and write position; any of them will do.
    SincReads(const InterpolationTable& table, ChorusPath::Leg leg, const CircularBuffer& ring) {
        using Table = InterpolationTable;
        const auto whole = std::int32_t(leg.start) + 1 + std::int32_t(Table::margin);
        auto base = ring.GetWritePosition() - whole;
        if (base < 0)
            base += ring.GetRingLength();
        // The place in the ring is a float, which rounds the fraction.
        const float first = 1 - (leg.start - std::floor(leg.start)) + float(base);
        const double offset = double(first) - base;
        const double step = 1 - leg.change / blockSize;
        std::int32_t slips[blockSize]; // how many samples a position is ahead of the block's own
        std::uint32_t phases[blockSize];
        for (unsigned i = 0; i < blockSize; ++i) {
            const auto place = std::int32_t((offset + std::int32_t(i) * step) * Table::phaseCount + 0.5);
            slips[i] = (place >> Table::phaseBits) - std::int32_t(i);
            phases[i] = std::uint32_t(place) & (Table::phaseCount - 1);
        }
        const auto leastSlip = std::min(slips[0], slips[blockSize - 1]);
        distance = whole + std::int32_t(Table::firstTap) - leastSlip;
        FillTaps(table, phases);
        if (slips[0] != slips[blockSize - 1])
            for (unsigned i = 0; i < blockSize; ++i)
                if (slips[i] != leastSlip)
                    DelayTaps(i);
    }

    void Read(const CircularBuffer& ring, float* out) const {
        using L = Lanes<lanes>;
        const float* const in = ring.Read(distance);
        typename L::Vector sums[L::perBlock] = {};
        for (unsigned t = 0; t < tapCount; ++t)
            for (unsigned i = 0; i < L::perBlock; ++i)
                sums[i] += L::Load(in + t + i * lanes) * L::Load(taps[t] + i * lanes);
        for (unsigned i = 0; i < L::perBlock; ++i)
            L::Store(out + i * lanes, sums[i]);
    }

private:
    void FillTaps(const InterpolationTable& table, const std::uint32_t* phases) {
        using L = Lanes<lanes>;
        for (unsigned i = 0; i < blockSize; i += lanes)
            for (unsigned t = 0; t < InterpolationTable::tapCount; t += lanes) {
                typename L::Vector square[lanes];
                for (unsigned n = 0; n < lanes; ++n)
                    square[n] = table.template GetTaps<lanes>(phases[i + n], t);
                L::Transpose(square);
                for (unsigned n = 0; n < lanes; ++n)
                    L::Store(taps[t + n] + i, square[n]);
            }
        FillBlock(taps[tapCount - 1], 0);
    }

    // Makes sample i read one sample later.
    void DelayTaps(unsigned i) {
        for (unsigned t = tapCount - 1; t > 0; --t)
            taps[t][i] = taps[t - 1][i];
        taps[0][i] = 0;
    }

    static constexpr unsigned tapCount =
        InterpolationTable::tapCount + 1; // the positions differ by up to a sample

    std::int32_t distance; // in samples of the running rate
    alignas(64) float taps[tapCount][blockSize];
};

} // namespace DSP::Valdor
