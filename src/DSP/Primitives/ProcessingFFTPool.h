// Lends processing code the shared FFT set-ups.
#pragma once

#include "DSP/Primitives/RealFFTSetup.h"

#include <cstdint>

namespace DSP {

// Sizes are given as base-2 logarithms.
class ProcessingFFTPool {
public:
    virtual ~ProcessingFFTPool() = default;

    virtual void PrepareFFT(std::uint32_t order) = 0;
    // Allocates when the size was not prepared. Null for unsupported sizes.
    virtual const RealFFTSetup* GetFFT(std::uint32_t order) = 0;
};

} // namespace DSP
