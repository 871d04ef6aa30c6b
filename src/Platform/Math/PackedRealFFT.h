// The program's one real Fourier transform: a power of two of samples to half a spectrum, and back.
#pragma once

#include <cstdint>
#include <memory>

// The spectrum of n samples is n + 2 floats: real and imaginary part of the bins 0 to n / 2, unscaled. Those
// of bins 0 and n / 2 have imaginary part 0. A set-up never changes, so that any number of threads may use it
// at once. Transforms of up to 32768 samples allocate nothing. [any thread]
class PackedRealFFT {
public:
    static constexpr std::uint32_t maxOrder = 31;

    // Order is the base-2 logarithm of the length. Null for 0 and above maxOrder.
    static std::unique_ptr<PackedRealFFT> Create(std::uint32_t order);

    PackedRealFFT(const PackedRealFFT&) = delete;
    PackedRealFFT& operator=(const PackedRealFFT&) = delete;

    std::uint32_t GetOrder() const { return order; }

    std::uint32_t GetLength() const { return std::uint32_t(1) << order; }

    // Input and output may start at the same place.
    void Forward(const float* samples, float* spectrum) const;

    // Includes the factor 1 / n, and ignores the imaginary parts of bins 0 and n / 2.
    // Input and output may start at the same place.
    void Inverse(const float* spectrum, float* samples) const;

private:
    struct Tables; // shared by all set-ups of the same length

    explicit PackedRealFFT(std::uint32_t order);
    static std::shared_ptr<const Tables> GetTables(std::uint32_t order);

    const std::uint32_t order;
    const std::shared_ptr<const Tables> tables;
};
