/*
 * Overlap-save convolution: each channel's buffer holds the last responseLength - 1 frames and
 * then the new ones. One forward transform of it is multiplied by the spectrum of each response,
 * and each product is transformed back separately. SetImpulseResponses has to come before Process,
 * since it creates the transform and sizes the buffers.
 */
#include "DSP/Primitives/Convolution/Conv.h"

#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <bit>

namespace DSP {

void Conv::SetChannels(std::uint32_t count) {
    inputs.assign(count, std::vector<float>(fft ? fft->GetLength() : 0));
}

void Conv::SetImpulseResponses(std::span<const float* const> responses, std::uint32_t length) {
    if (length != responseLength) {
        responseLength = length;
        // The transform holds at least 2 * length - 1 frames, so a full piece brings no fewer new
        // frames than there are taps: 1024 taps give bit_width(2046) = 11, so 2048, and 1025 give
        // 4096.
        fft = RealFFTSetup::Create(static_cast<std::uint32_t>(std::bit_width(std::max(2 * length - 2, 7u))));
        time.resize(fft->GetLength());
        inputSpectrum.resize(fft->GetLength() + 2);
        product.resize(fft->GetLength() + 2);
        SetChannels(GetChannelCount());
    }
    spectra.resize(responses.size());
    for (std::size_t i = 0; i < responses.size(); ++i) {
        spectra[i].resize(fft->GetLength() + 2);
        std::fill(std::copy_n(responses[i], length, time.begin()), time.end(), 0.0f);
        fft->Forward(time.data(), spectra[i].data());
    }
}

// What the transform wraps around falls on the frames that are already known, and is left out.
void Conv::Process(const float* const* in, std::uint32_t frames, float* const* const* outputs) {
    const std::uint32_t history = responseLength - 1, hop = fft->GetLength() - history;
    for (std::uint32_t c = 0; c < inputs.size(); ++c)
        for (std::uint32_t done = 0; done < frames; done += hop) {
            const std::uint32_t count = std::min(hop, frames - done);
            float* const input = inputs[c].data();
            std::fill(std::copy_n(in[c] + done, count, input + history), input + fft->GetLength(), 0.0f);
            fft->Forward(input, inputSpectrum.data());
            for (std::size_t i = 0; i < spectra.size(); ++i) {
                VectorMath::MultiplyComplex(inputSpectrum.data(), spectra[i].data(), product.data(),
                                            product.size() / 2);
                fft->Inverse(product.data(), time.data());
                std::copy_n(time.data() + history, count, outputs[i][c] + done);
            }
            // Keeps the last history frames for the next piece. The ranges overlap if count is
            // smaller, which copying forward to a lower address allows.
            std::copy_n(input + count, history, input);
        }
}

} // namespace DSP
