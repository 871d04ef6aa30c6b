/*
 * Designs a filter for each band but the last from cosine-shaped transitions on a logarithmic
 * frequency axis, and runs them with one of three convolvers. Run appends the input to the latency
 * frames kept in dryDelay, lets the chosen engine filter it from there, and subtracts the filtered
 * bands from the delayed input to get the last one, so the sum is right up to rounding whatever
 * the filters look like. Process and ProcessIntoTails only set the output pointers that Run writes
 * through.
 */
#include "DSP/Primitives/Convolution/Crossover.h"

#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr std::uint32_t longestFilter = 1'000'000;
constexpr float lowestFrequency = 0.001f;

// Frequencies are natural logarithms here, 0 Hz counting as -10.
constexpr float logOfDC = -10;
// Lower than logOfDC, so that a transition placed here gives even 0 Hz to the band above it.
constexpr float belowAll = -20;

// What lies exactly on a transition without width belongs to both sides.
struct Transition {
    // Rises from 0 at the start to 1 at the end. If both are equal, one of the comparisons holds
    // for every frequency, so GetHalfCosine isn't called and doesn't divide by zero.
    float GetShareAbove(float frequency) const {
        return frequency >= end ? 1 : frequency <= start ? 0 : 0.5f - GetHalfCosine(frequency);
    }

    float GetShareBelow(float frequency) const {
        return frequency <= start ? 1 : frequency >= end ? 0 : 0.5f + GetHalfCosine(frequency);
    }

    float GetHalfCosine(float frequency) const {
        return 0.5f * std::cos((frequency - start) * std::numbers::pi_v<float> / (end - start));
    }

    float start;
    float end;
};

// Each transition reaches at most half way to the nearer neighbour.
std::vector<Transition> placeTransitions(std::span<const float> frequencies, float sampleRate, float width) {
    const float nyquist = sampleRate / 2;
    std::vector<float> centres;
    for (const float frequency : frequencies)
        centres.push_back(std::log(std::max(frequency, lowestFrequency)));

    std::vector<Transition> transitions;
    for (std::size_t i = 0; i < centres.size(); ++i) {
        const float centre = centres[i];
        const float next = i + 1 < centres.size() ? centres[i + 1] : std::log(nyquist);
        const float below = i > 0 ? (centre - centres[i - 1]) / 2 : std::numbers::ln2_v<float>;
        // Half way is meant logarithmically: with a width of 1, 1000 and 4000 Hz at a rate of
        // 48000 give transitions from 500 to 2000 and from 2000 to 8000 Hz. The first reaches down
        // an octave at most, and the last has the Nyquist frequency as its upper neighbour.
        const float half = width * std::min(below, (next - centre) / 2);
        if (frequencies[i] >= nyquist)
            transitions.push_back({std::log(sampleRate), std::log(sampleRate)});
        else if (frequencies[i] <= lowestFrequency)
            transitions.push_back({belowAll, belowAll});
        else
            transitions.push_back({centre - half, centre + half});
    }
    return transitions;
}

} // namespace

void Crossover::Initialize(std::uint32_t channelCount, std::uint32_t rate, std::uint32_t maximumBlock) {
    channels = channelCount;
    sampleRate = rate;
    maxBlock = maximumBlock;
    ResizeBands();
    if (dryDelay.GetChannelCount() > 0)
        dryDelay.SetLength(maxBlock);
}

// outputsByBand points into outputs, which a resize can move, so it is filled again each time.
// With 3 bands and 2 channels, band 1 starts at outputs[2].
void Crossover::ResizeBands() {
    inputs.resize(channels);
    outputs.resize(std::size_t(bandCount) * channels);
    outputsByBand.resize(bandCount);
    for (std::uint32_t band = 0; band < bandCount; ++band)
        outputsByBand[band] = outputs.data() + std::size_t(band) * channels;
}

void Crossover::Setup(std::span<const float> frequencies, const Settings& settings) {
    if (settings.filterLength > longestFilter)
        return;
    const bool sameBands = bandCount == frequencies.size() + 1;
    bandCount = static_cast<std::uint32_t>(frequencies.size()) + 1;
    // The middle of the filters: 1024 taps delay by 511 frames.
    latency = bandCount > 1 ? settings.filterLength / 2 - 1 : 0;
    ResizeBands();
    if (bandCount == 1)
        return;

    // PartConvNoLock takes its number of responses when it is made, so another band count needs a
    // new one. The history in longFilters belongs to the input alone and fits any number.
    if (!sameBands || settings.engine != engine) {
        filters.reset();
        processors.clear();
    }
    engine = settings.engine;
    const auto responses = DesignFilters(frequencies, settings);
    std::vector<const float*> pointers;
    for (const auto& response : responses)
        pointers.push_back(response.data());
    switch (engine) {
    case Engine::AnyBlocks: LoadFilters(pointers, settings); break;
    case Engine::EvenBlocks: LoadProcessors(pointers, settings); break;
    case Engine::LongTransforms:
        if (settings.rebuild || longFilters.GetChannelCount() != channels)
            longFilters.SetChannels(channels);
        longFilters.SetImpulseResponses(pointers, settings.filterLength);
        break;
    }
    if (dryDelay.GetChannelCount() != channels || dryDelay.GetLength() != maxBlock ||
        dryDelay.GetTail() != latency)
        dryDelay.Setup(channels, maxBlock, latency);
}

void Crossover::LoadFilters(const std::vector<const float*>& responses, const Settings& settings) {
    // Rounds to the nearest order: 480 frames have a log2 of 8.91 and get order 9, so 512.
    // Smallest and largest order are the same, which makes all partitions equally long.
    const auto order = static_cast<std::uint32_t>(std::lround(std::log2(std::max(maxBlock, 1u))));
    if (settings.rebuild || !filters || filters->GetChannelCount() != channels ||
        filters->GetLargestOrder() != order)
        filters = std::make_unique<DSP::PartConvNoLock>(settings.filterLength, channels, bandCount - 1, order,
                                                        order);
    // A new object is left at length 1 by its constructor and comes through here too. If the
    // length fits already, only the spectra are swapped and the sound goes on.
    if (filters->GetResponseLength() != settings.filterLength)
        filters->SetupPartitions(settings.filterLength);
    filters->SetImpulseResponse(responses.data());
}

void Crossover::LoadProcessors(const std::vector<const float*>& responses, const Settings& settings) {
    processors.resize(responses.size());
    for (std::size_t band = 0; band < responses.size(); ++band) {
        auto& processor = processors[band];
        if (settings.rebuild || !processor || processor->GetChannelCount() != channels ||
            processor->GetMaxBlock() != maxBlock || processor->GetSampleRate() != sampleRate) {
            processor = std::make_unique<PartConv>();
            processor->Initialize(channels, sampleRate, maxBlock);
        }
        processor->SetImpulseResponse(&responses[band], settings.filterLength, 1);
        // Linked in every call, since the others hold the address of band 0's object, which may
        // just have been replaced.
        if (band == 0)
            processor->KeepInputSpectra();
        else
            processor->UseInputSpectraOf(*processors[0]);
    }
}

std::vector<std::vector<float>> Crossover::DesignFilters(std::span<const float> frequencies,
                                                         const Settings& settings) {
    const std::uint32_t length = settings.filterLength;
    const auto rate = static_cast<float>(sampleRate);
    const auto transitions = placeTransitions(frequencies, rate, 1 - std::min(settings.narrowing, 1.0f));
    fir.AddFloatFFT(length);

    std::vector<std::vector<float>> responses;
    std::vector<float> magnitude(length / 2 + 1);
    for (std::size_t band = 0; band < transitions.size(); ++band) {
        for (std::uint32_t k = 0; k <= length / 2; ++k) {
            // Bin k lies at k * rate / length Hz: 46.875 for k = 1 with 1024 taps at 48000. Bin 0
            // has no finite logarithm and takes logOfDC, below every transition but those at
            // belowAll.
            const float frequency = k ? std::log(float(k) * rate / float(length)) : logOfDC;
            const float aboveStart = band ? transitions[band - 1].GetShareAbove(frequency) : 1;
            magnitude[k] = std::min(aboveStart, transitions[band].GetShareBelow(frequency));
        }
        auto& response = responses.emplace_back(length);
        fir.DesignFromMagnitude(magnitude.data(), length, response.data(), nullptr, 0, settings.windowBeta);
    }
    return responses;
}

void Crossover::Process(const float* const* in, std::uint32_t frames, float** out) {
    for (std::uint32_t band = 0; band < bandCount; ++band)
        for (std::uint32_t c = 0; c < channels; ++c)
            outputs[band * channels + c] = out[c] + std::size_t(band) * frames;
    Run(in, frames);
}

void Crossover::ProcessIntoTails(const float* const* in, std::uint32_t frames, DSP::DataTail* bands,
                                 std::uint32_t offset) {
    for (std::uint32_t band = 0; band < bandCount; ++band)
        for (std::uint32_t c = 0; c < channels; ++c)
            outputs[band * channels + c] = bands[band].GetChannel(c) + offset;
    Run(in, frames);
}

void Crossover::Run(const float* const* in, std::uint32_t frames) {
    if (bandCount == 1) {
        for (std::uint32_t c = 0; c < channels; ++c)
            std::copy_n(in[c], in[c] == outputs[c] ? 0 : frames, outputs[c]);
        return;
    }
    // Comes before any pointer into dryDelay is taken, since the delay needs room for latency +
    // frames.
    if (frames > maxBlock)
        Reinitialize(frames);
    // All channels are copied before a band is written, which lets the output be the input.
    for (std::uint32_t c = 0; c < channels; ++c) {
        float* const newest = dryDelay.GetChannel(c) + latency;
        std::copy_n(in[c], frames, newest);
        inputs[c] = newest;
    }
    switch (engine) {
    case Engine::AnyBlocks: filters->Process(frames, inputs.data(), outputsByBand.data()); break;
    case Engine::EvenBlocks:
        // Ascending order matters: band 0 makes the input spectra that the others may read.
        for (std::size_t band = 0; band < processors.size(); ++band)
            processors[band]->Process(inputs.data(), frames, outputs.data() + band * channels);
        break;
    case Engine::LongTransforms: longFilters.Process(inputs.data(), frames, outputsByBand.data()); break;
    }

    for (std::uint32_t c = 0; c < channels; ++c) {
        float* const delayed = dryDelay.GetChannel(c);
        float* const rest = outputs[(bandCount - 1) * channels + c];
        std::copy_n(delayed, frames, rest);
        for (std::uint32_t band = 0; band + 1 < bandCount; ++band)
            VectorMath::Subtract(rest, outputs[band * channels + c], rest, frames);
        // Keeps the newest latency frames: with a latency of 511 and a block of 256, frames 256 to
        // 766 move to the front.
        std::copy_n(delayed + frames, latency, delayed);
    }
}

// The filters stay. Setting the same channel count again is what silences longFilters.
void Crossover::Reset() {
    if (filters)
        filters->Reset();
    for (const auto& processor : processors)
        processor->Reset();
    longFilters.SetChannels(longFilters.GetChannelCount());
    dryDelay.Clear();
}
