// The real Fourier transform in double precision, packed as the one in single precision.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace DSP {

// Only Create allocates. [one thread at a time]
class DoubleRealFFT {
public:
    // Order is the base-2 logarithm of the length. Null for 0 and above 30.
    static std::unique_ptr<DoubleRealFFT> Create(std::uint32_t order);
    ~DoubleRealFFT();
    DoubleRealFFT(const DoubleRealFFT&) = delete;
    DoubleRealFFT& operator=(const DoubleRealFFT&) = delete;

    std::uint32_t GetLength() const { return length; }

    // Input and output may start at the same place.
    void Forward(const double* samples, double* spectrum);
    void Inverse(const double* spectrum, double* samples);

private:
    struct Engine;

    explicit DoubleRealFFT(std::uint32_t order);

    const std::uint32_t length;
    const std::unique_ptr<Engine> engine;
    std::vector<double> scratch;
};

} // namespace DSP

namespace IPP {
using FFTState_Double = DSP::DoubleRealFFT;
}
