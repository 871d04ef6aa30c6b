// Turns frequency responses into impulse responses, and impulse responses into spectra.
#pragma once

#include "DSP/Primitives/DoubleRealFFT.h"
#include "DSP/Primitives/ProcessingFFTPool.h"
#include "DSP/Primitives/ProcessingMemoryPool.h"

#include <cstdint>
#include <initializer_list>
#include <map>
#include <memory>

// Every operation works with a transform of n samples, n being a power of two that was registered before; for
// any other n it writes nothing, unless a host's pool makes the transform. Responses per frequency have
// n / 2 + 1 values, one per bin.
// With a host's pools, transforms and scratch come from there; without, from the heap. [one thread at a time]
class Fir {
public:
    // Registers each size and its double.
    explicit Fir(std::initializer_list<std::uint32_t> sizes = {}, DSP::ProcessingFFTPool* hostFFTs = nullptr,
                 DSP::ProcessingMemoryPool* hostMemory = nullptr,
                 std::initializer_list<std::uint32_t> doubleSizes = {});

    void AddFloatFFT(std::uint32_t size);

    // For owners that calculate in double precision themselves; these never come from the host.
    void AddDoubleFFT(std::uint32_t size);
    DSP::DoubleRealFFT* GetDoubleFFT(std::uint32_t size) const; // null for a size that wasn't registered

    // A windowed filter whose response follows the magnitude and, unless null, the phase in radians. With
    // outLength 0 it has n - 1 taps and out has room for n; an odd outLength is at most n - 1, an even one at
    // most n. Only even filters may be unsymmetric.
    void DesignFromMagnitude(const float* magnitude, std::uint32_t n, float* out, const float* phase,
                             std::uint32_t outLength, float windowBeta);

    // Outputs may be null. The phase is free of the bulk delay and in radians, unwrapped if keepUnwrapped is
    // set; the phase delay is what remains of it in samples. Both need n of 16 or more.
    void AnalyseSpectrum(const float* input, std::uint32_t inputLength, std::uint32_t n, float* magnitude,
                         float* phase = nullptr, bool keepUnwrapped = false, float* phaseDelay = nullptr);

    // The group delay in samples, less the reference. Where there is no energy the result is 0.
    void GroupDelay(float referenceDelay, const float* input, std::uint32_t inputLength, std::uint32_t n,
                    float* out);

private:
    void ReserveMemory() const;
    const DSP::RealFFTSetup* Find(std::uint32_t size);

    DSP::ProcessingFFTPool* const ffts;
    DSP::ProcessingMemoryPool* const memory;
    std::map<std::uint32_t, std::unique_ptr<DSP::RealFFTSetup>> own; // by size, empty with a host
    std::map<std::uint32_t, std::unique_ptr<DSP::DoubleRealFFT>> ownDouble;
    std::uint32_t maxSize = 0;
    std::uint32_t maxDoubleSize = 0;
};
