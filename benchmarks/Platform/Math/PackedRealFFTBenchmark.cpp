/*
 * Times a forward real transform and its inverse, which writes back into the samples that the next
 * iteration starts from.
 */
#include "Platform/Math/PackedRealFFT.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

void transform(benchmark::State& state) {
    const auto fft = PackedRealFFT::Create(std::uint32_t(state.range(0)));
    // N real samples give N / 2 + 1 complex bins, or N + 2 floats.
    std::vector<float> samples(fft->GetLength(), 0.5f), spectrum(fft->GetLength() + 2);
    for (auto _ : state) {
        fft->Forward(samples.data(), spectrum.data());
        fft->Inverse(spectrum.data(), samples.data());
        benchmark::DoNotOptimize(samples.data());
    }
}

BENCHMARK(transform)->DenseRange(6, 14, 2);

} // namespace
