// Noise, and its convolution by the plain sum, to compare the fast ones with.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace TestSupport {

inline std::vector<float> MakeNoise(std::size_t count, std::uint32_t seed) {
    std::vector<float> result(count);
    for (float& value : result) {
        seed = seed * 1664525u + 1013904223u;
        value = float(seed >> 8) / float(1 << 23) - 1;
    }
    return result;
}

inline double ConvolveAt(const std::vector<float>& input, const std::vector<float>& response, std::size_t n) {
    double sum = 0;
    for (std::size_t k = 0; k < response.size() && k <= n; ++k)
        sum += double(response[k]) * input[n - k];
    return sum;
}

} // namespace TestSupport
