// Convolves long impulse responses without latency, at an even load, for blocks of one size.
#pragma once

#include "DSP/Primitives/AudioProcessor.h"
#include "DSP/Primitives/Convolution/OverlapAdder.h"
#include "DSP/Primitives/RealFFTSetup.h"

#include <cstdint>
#include <memory>
#include <vector>

// The response is cut into segments, each convolved in blocks twice as long as those of the one before. What
// a long block needs of older input is computed bit by bit while it fills up.
//
// Every block has the maximum size; only a response no longer than that takes shorter ones as well. Any other
// size starts over, which allocates. [one thread at a time]
class PartConv final : public DSP::AudioProcessor {
public:
    // Keeps the response.
    void Initialize(std::uint32_t channelCount, std::uint32_t rate, std::uint32_t maximumBlock) override;

    // With fewer responses than channels, the last one serves the rest. One of the same length replaces the
    // old one while the sound goes on.
    void SetImpulseResponse(const float* const* responses, std::uint32_t length, std::uint32_t responseCount);

    // For several responses to the same input, of no more than a block each: the others use the spectra that
    // the first one, which processes each block before them, keeps of it. Longer ones make their own.
    void KeepInputSpectra();

    void UseInputSpectraOf(const PartConv& first) { spectraSource = &first; }

    // The output may be the input.
    void Process(const float* const* in, std::uint32_t frames, float** out) override;

    void Reset() override;

private:
    struct Stage {
        std::uint32_t blockSize = 0;
        std::uint32_t start = 0; // of its segment
        std::uint32_t partitions = 0;
        std::uint32_t newest = 0; // of the past spectra
        std::unique_ptr<DSP::RealFFTSetup> fft;
        std::vector<std::vector<float>> responses; // the partitions' spectra, one after another
        std::vector<std::vector<float>> past;      // as many spectra of input, a list for each channel
        std::vector<std::vector<float>> sums;      // of products for the next block, one for each channel

        std::size_t GetSpectrumSize() const { return fft->GetLength() + 2; }
    };

    bool IsShort() const { return stages.size() == 1 && stages[0].partitions == 1; }

    const float* GetInputSpectrum(const float* in, std::uint32_t channel, std::uint32_t frames);
    void Configure();
    void TransformResponses();
    void ProcessShort(const float* const* in, std::uint32_t frames, float** out);
    void FinishBlock(Stage& stage, std::size_t inputStart, std::size_t offset);
    void Prepare(Stage& stage);

    const std::vector<float>& GetResponse(const Stage& stage, std::size_t channel) const {
        return stage.responses[std::min(channel, stage.responses.size() - 1)];
    }

    std::vector<std::vector<float>> impulseResponses{{1.0f}};
    std::vector<Stage> stages;
    std::vector<std::vector<float>> inputs; // the newest, as long as the longest block
    std::vector<DSP::OverlapAdder> outputs;
    bool keepsSpectra = false;
    std::vector<std::vector<float>> keptSpectra; // of the last block, one per channel
    const PartConv* spectraSource = nullptr;
    std::vector<float> time;
    std::vector<float> spectrum;
    std::size_t position = 0; // of the next block in the inputs
};
