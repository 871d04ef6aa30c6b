// Plain arithmetic on arrays of samples, in loops that the compiler turns into vector code.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

// The output may be one of the inputs, but not overlap them in any other way. [any thread]
namespace VectorMath {

inline void Scale(const float* in, float factor, float* out, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        out[i] = in[i] * factor;
}

inline void Add(const float* a, const float* b, float* out, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        out[i] = a[i] + b[i];
}

inline void Subtract(const float* a, const float* b, float* out, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        out[i] = a[i] - b[i];
}

inline void Multiply(const float* a, const float* b, float* out, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        out[i] = a[i] * b[i];
}

// The count is in complex values: pairs of real and imaginary part.
inline void MultiplyComplex(const float* a, const float* b, float* out, std::size_t count) {
    for (std::size_t i = 0; i < 2 * count; i += 2) {
        const float re = a[i] * b[i] - a[i + 1] * b[i + 1];
        const float im = a[i] * b[i + 1] + a[i + 1] * b[i];
        out[i] = re;
        out[i + 1] = im;
    }
}

// Adds the products to the output, which mustn't be one of the inputs.
inline void MultiplyAddComplex(const float* a, const float* b, float* out, std::size_t count) {
    for (std::size_t i = 0; i < 2 * count; i += 2) {
        out[i] += a[i] * b[i] - a[i + 1] * b[i + 1];
        out[i + 1] += a[i] * b[i + 1] + a[i + 1] * b[i];
    }
}

inline float Sum(const float* in, std::size_t count) {
    float lanes[8] = {};
    std::size_t i = 0;
    for (; i + 8 <= count; i += 8)
        for (std::size_t lane = 0; lane < 8; ++lane)
            lanes[lane] += in[i + lane];
    float sum = 0;
    for (; i < count; ++i)
        sum += in[i];
    for (const float lane : lanes)
        sum += lane;
    return sum;
}

// Natural logarithm; of 0 it is minus infinity.
inline void Log(const float* in, float* out, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        out[i] = std::log(in[i]);
}

} // namespace VectorMath
