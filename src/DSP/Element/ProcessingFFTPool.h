// Lends processing code the shared FFT set-ups.
#pragma once

#include <cstdint>

namespace DSP {

class RealFFTSetup;

class ProcessingFFTPool {
public:
    virtual ~ProcessingFFTPool() = default;

    // Makes the set-up, so that GetFFT allocates nothing on the audio thread.
    virtual void PrepareFFT(std::uint32_t log2Size) = 0;
    virtual const RealFFTSetup* GetFFT(std::uint32_t log2Size) = 0;
};

} // namespace DSP
