// Convolves every channel with several impulse responses at once by long transforms that all of them share.
#pragma once

#include "DSP/Primitives/RealFFTSetup.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace DSP {

// Without latency and for any block size. Each piece of input, however short, costs a transform of twice the
// responses' length. Only setting up allocates. [one thread at a time]
class Conv {
public:
    // Forgets all sound.
    void SetChannels(std::uint32_t count);

    // All have the same length. Responses as long as the old ones replace them while the sound goes on.
    void SetImpulseResponses(std::span<const float* const> responses, std::uint32_t length);

    std::uint32_t GetChannelCount() const { return static_cast<std::uint32_t>(inputs.size()); }

    // Output i gets the input convolved with response i. The input mustn't be one of them.
    void Process(const float* const* in, std::uint32_t frames, float* const* const* outputs);

private:
    std::uint32_t responseLength = 0;
    std::unique_ptr<RealFFTSetup> fft;
    std::vector<std::vector<float>> spectra; // one per response
    std::vector<std::vector<float>> inputs;  // one per channel: what responses still reach, then new frames
    std::vector<float> time;
    std::vector<float> inputSpectrum;
    std::vector<float> product;
};

} // namespace DSP
