// Adds up overlapping sound until it is due.
#pragma once

#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cassert>
#include <cstddef>
#include <vector>

namespace DSP {

// Only Setup allocates. [one thread at a time]
class OverlapAdder {
public:
    // The reach is how far ahead of the next sample to take anything can be added.
    void Setup(std::size_t reach) {
        sums.assign(reach, 0);
        next = 0;
    }

    void Clear() { std::fill(sums.begin(), sums.end(), 0.0f); }

    void Add(std::size_t offset, const float* samples, std::size_t count) {
        assert(offset + count <= sums.size());
        const auto start = (next + offset) % sums.size();
        const auto first = std::min(count, sums.size() - start);
        VectorMath::Add(sums.data() + start, samples, sums.data() + start, first);
        VectorMath::Add(sums.data(), samples + first, sums.data(), count - first);
    }

    void Take(float* output, std::size_t count, bool accumulate = false) {
        while (count > 0) {
            const auto part = std::min(count, sums.size() - next);
            float* due = sums.data() + next;
            if (accumulate)
                VectorMath::Add(output, due, output, part);
            else
                std::copy_n(due, part, output);
            std::fill_n(due, part, 0.0f);
            next = (next + part) % sums.size();
            output += part;
            count -= part;
        }
    }

private:
    std::vector<float> sums; // a ring
    std::size_t next = 0;
};

} // namespace DSP
