// Turns host blocks of any length into blocks of 32 stereo frames, at the price of 32 frames of latency.
#pragma once

#include "DSP/Valdor/Block.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace DSP::Valdor {

class BlockRegrouper {
public:
    // Works in place. process(left, right) gets each full block and changes it in place too.
    template <typename Process>
    void Run(float* left, float* right, std::uint32_t frames, Process&& process) {
        for (std::uint32_t done = 0; done < frames;) {
            const auto count = std::min(blockSize - fill, frames - done);
            // Swaps new input for the output of the block before.
            std::swap_ranges(left + done, left + done + count, block[0] + fill);
            std::swap_ranges(right + done, right + done + count, block[1] + fill);
            done += count;
            fill += count;
            if (fill == blockSize) {
                process(block[0], block[1]);
                fill = 0;
            }
        }
    }

    void Reset() {
        std::memset(block, 0, sizeof(block));
        fill = 0;
    }

private:
    alignas(64) float block[2][blockSize] = {};
    std::uint32_t fill = 0;
};

} // namespace DSP::Valdor
