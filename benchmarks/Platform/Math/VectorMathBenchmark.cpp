/*
 * Times the complex multiplication of two spectra, once overwriting the output and once adding to
 * it.
 */
#include "Platform/Math/VectorMath.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

// The bins of a real transform of 1024 samples, 1024 / 2 + 1. Each takes two floats, hence the
// arrays of 1026.
constexpr std::size_t bins = 513;

void multiplyComplex(benchmark::State& state) {
    const std::vector<float> a(2 * bins, 0.5f), b(2 * bins, 0.25f);
    std::vector<float> out(2 * bins);
    for (auto _ : state) {
        VectorMath::MultiplyComplex(a.data(), b.data(), out.data(), bins);
        benchmark::DoNotOptimize(out.data());
        benchmark::ClobberMemory();
    }
}

void multiplyAddComplex(benchmark::State& state) {
    const std::vector<float> a(2 * bins, 0.5f), b(2 * bins, 0.25f);
    std::vector<float> out(2 * bins);
    for (auto _ : state) {
        // The output is not reset, so the products add up over the iterations.
        VectorMath::MultiplyAddComplex(a.data(), b.data(), out.data(), bins);
        benchmark::DoNotOptimize(out.data());
        benchmark::ClobberMemory();
    }
}

BENCHMARK(multiplyComplex);
BENCHMARK(multiplyAddComplex);

} // namespace
