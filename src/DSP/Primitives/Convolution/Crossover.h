// Splits a signal into frequency bands that add up to the delayed signal again.
#pragma once

#include "DSP/Primitives/AudioProcessor.h"
#include "DSP/Primitives/Convolution/Conv.h"
#include "DSP/Primitives/Convolution/PartConv.h"
#include "DSP/Primitives/Convolution/PartConvNoLock.h"
#include "DSP/Primitives/DataTail.h"
#include "DSP/Primitives/Fir.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// All bands but the last are cut out by linear-phase filters, and the last one is what they leave. Until
// Setup, which comes after Initialize, there is one band and no latency. Processing allocates only for a
// block above the maximum, which then rises, and when Engine::EvenBlocks starts over. [one thread at a time]
class Crossover : public DSP::AudioProcessor {
public:
    // The ways to convolve. They only differ in cost, but the one for even blocks starts over with every
    // block of another size, unless the filters are no longer than a block.
    enum class Engine { AnyBlocks, EvenBlocks, LongTransforms };

    struct Settings {
        std::uint32_t filterLength = 0; // a power of two, at least 2
        float narrowing = 1;            // of the transitions between the bands; 0 is widest, 1 a step
        float windowBeta = 15;          // of the filters' Kaiser window
        bool rebuild = true;            // else the filters go on with what they have heard, if they can
        Engine engine = Engine::AnyBlocks;
    };

    void Initialize(std::uint32_t channelCount, std::uint32_t rate, std::uint32_t maximumBlock) override;

    // One band more than frequencies, which are in Hz and ascend. Filters of more than a million taps are
    // refused: nothing changes then.
    void Setup(std::span<const float> frequencies, const Settings& settings);

    // Frames between the input and the sum of the bands.
    std::uint32_t GetLatency() const { return latency; }

    std::uint32_t GetBandCount() const { return bandCount; }

    // Each output channel, which may be the input, has room for the frames of every band, one band after
    // another.
    void Process(const float* const* in, std::uint32_t frames, float** out) override;

    // Writes each band into a tail of its own, from the offset on.
    void ProcessIntoTails(const float* const* in, std::uint32_t frames, DSP::DataTail* bands,
                          std::uint32_t offset);

    void Reset() override;

private:
    void ResizeBands();
    std::vector<std::vector<float>> DesignFilters(std::span<const float> frequencies,
                                                  const Settings& settings);
    void LoadFilters(const std::vector<const float*>& responses, const Settings& settings);
    void LoadProcessors(const std::vector<const float*>& responses, const Settings& settings);
    void Run(const float* const* in, std::uint32_t frames);

    std::uint32_t bandCount = 1;
    std::uint32_t latency = 0;
    Fir fir;

    // One response for each band but the last, in one of these.
    Engine engine = Engine::AnyBlocks;
    std::unique_ptr<DSP::PartConvNoLock> filters;
    std::vector<std::unique_ptr<PartConv>> processors;
    DSP::Conv longFilters;

    DSP::DataTail dryDelay; // its tail is the latency

    // Where the current block comes from and, band after band, where its channels go.
    std::vector<const float*> inputs;
    std::vector<float*> outputs;
    std::vector<float* const*> outputsByBand;
};
