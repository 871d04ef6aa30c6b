// Equaliser bands as three parallel lists.
#pragma once

#include <cstddef>
#include <vector>

namespace DSP {

struct UnmaskBands {
    std::vector<float> frequencies; // Hz
    std::vector<float> gains;       // dB
    std::vector<float> qs;

    // Allocates nothing up to the size that the lists have had before.
    void Assign(std::size_t count, float value) {
        for (auto* list : {&frequencies, &gains, &qs})
            list->assign(count, value);
    }
};

} // namespace DSP
