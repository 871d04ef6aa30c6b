// Samples that a transform shares with others and that its reset may silence.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace DSP {

struct SampleBuffer {
    void Clear() {
        std::fill(samples.begin(), samples.end(), 0.0f);
        position = 0;
    }

    std::vector<float> samples{};
    bool clearsOnReset = true;
    std::uint64_t position = 0;
};

} // namespace DSP
