// Segments, and the work of each block.
#include "DSP/Primitives/Convolution/PartConv.h"

#include "Platform/Math/VectorMath.h"

#include <bit>
#include <cassert>

namespace {

constexpr std::uint32_t longestBlock = 4096;

// Rounds up to a power of two: 1024 gives 10, and so does 960, twice a block of 480.
std::uint32_t OrderOf(std::uint32_t size) { return static_cast<std::uint32_t>(std::bit_width(size - 1)); }

} // namespace

void PartConv::Initialize(std::uint32_t channelCount, std::uint32_t rate, std::uint32_t maximumBlock) {
    assert(maximumBlock > 0);
    if (channelCount == channels && rate == sampleRate && maximumBlock == maxBlock) {
        Reset();
        return;
    }
    channels = channelCount;
    sampleRate = rate;
    maxBlock = maximumBlock;
    Configure();
}

void PartConv::SetImpulseResponse(const float* const* responses, std::uint32_t length,
                                  std::uint32_t responseCount) {
    assert(length > 0 && responseCount > 0);
    // Compared before the old responses are overwritten. If the size is the same, the stages still
    // fit, so only the spectra change and the past input stays; Configure would forget it.
    const bool isSameSize = impulseResponses.size() == responseCount && impulseResponses[0].size() == length;
    impulseResponses.resize(responseCount);
    for (std::uint32_t i = 0; i < responseCount; ++i)
        impulseResponses[i].assign(responses[i], responses[i] + length);
    if (maxBlock == 0)
        return;
    if (isSameSize)
        TransformResponses();
    else
        Configure();
}

void PartConv::Configure() {
    const auto length = static_cast<std::uint32_t>(impulseResponses[0].size());
    stages.clear();
    std::uint32_t start = 0;
    // With 10000 taps and blocks of 256, two partitions each of 256, 512 and 1024 cover 3584 taps,
    // and 4 of 2048 take the remaining 6416, as these are no more than 4 * 2048. Every stage after
    // the first thus starts at least its own block size into the response, which Process relies
    // on.
    for (auto size = maxBlock; start < length || stages.empty(); size *= 2) {
        const auto rest = length - start;
        const bool isLast = 2 * size > longestBlock || rest <= 4 * size;
        Stage stage;
        stage.blockSize = size;
        stage.start = start;
        stage.partitions = isLast ? (rest + size - 1) / size : 2;
        stage.fft = DSP::RealFFTSetup::Create(OrderOf(2 * size));
        stage.past.assign(channels, std::vector<float>(stage.partitions * stage.GetSpectrumSize()));
        stage.sums.assign(channels, std::vector<float>(stage.GetSpectrumSize()));
        start += stage.partitions * size;
        stages.push_back(std::move(stage));
    }
    const auto& last = stages.back();
    // As long as the longest block and so a multiple of every other, which keeps each block in one
    // piece inside the ring.
    inputs.assign(channels, std::vector<float>(last.blockSize));
    outputs.resize(channels);
    for (auto& output : outputs)
        output.Setup(last.start + last.fft->GetLength());
    time.assign(last.GetSpectrumSize(), 0);
    spectrum.assign(last.GetSpectrumSize(), 0);
    if (keepsSpectra)
        KeepInputSpectra();
    TransformResponses();
    Reset();
}

void PartConv::KeepInputSpectra() {
    keepsSpectra = true;
    keptSpectra.assign(channels, std::vector<float>(stages.empty() ? 0 : stages[0].GetSpectrumSize()));
}

void PartConv::TransformResponses() {
    for (auto& stage : stages) {
        stage.responses.resize(impulseResponses.size());
        for (std::size_t i = 0; i < impulseResponses.size(); ++i) {
            const auto& response = impulseResponses[i];
            stage.responses[i].resize(stage.partitions * stage.GetSpectrumSize());
            for (std::uint32_t p = 0; p < stage.partitions; ++p) {
                const auto start = stage.start + p * stage.blockSize;
                // The last partition may reach past the end of the response and is filled up with
                // zeros. The zeros behind each partition also keep the convolution from wrapping
                // around.
                const auto count = std::min<std::size_t>(stage.blockSize, response.size() - start);
                std::fill(time.begin(), time.end(), 0.0f);
                std::copy_n(response.data() + start, count, time.data());
                stage.fft->Forward(time.data(), stage.responses[i].data() + p * stage.GetSpectrumSize());
            }
        }
    }
}

void PartConv::Reset() {
    for (auto& stage : stages) {
        for (auto* lists : {&stage.past, &stage.sums})
            for (auto& list : *lists)
                std::fill(list.begin(), list.end(), 0.0f);
        stage.newest = 0;
    }
    for (auto& input : inputs)
        std::fill(input.begin(), input.end(), 0.0f);
    for (auto& output : outputs)
        output.Clear();
    position = 0;
}

void PartConv::Process(const float* const* in, std::uint32_t frames, float** out) {
    if (frames == 0)
        return;
    const bool isShort = IsShort();
    // Starting over forgets the sound. A short response takes smaller blocks because ProcessShort
    // pads them with zeros, while the stages count in whole ones.
    if (frames > maxBlock || (!isShort && frames != maxBlock))
        Reinitialize(frames);
    if (isShort) {
        ProcessShort(in, frames, out);
        return;
    }
    // A longer block's segment starts at least one such block into the response, so there is time until now.
    const auto ringSize = inputs.empty() ? maxBlock : inputs[0].size();
    // Runs before the new input is stored, which overwrites the start of the longest block once
    // position is back at 0. The block that has just ended began blockSize frames ago, so its
    // output is due start - blockSize frames from now: 512 - 512 = 0 for the second stage after
    // blocks of 256.
    for (std::size_t i = 1; i < stages.size(); ++i) {
        auto& stage = stages[i];
        if (position % stage.blockSize == 0)
            FinishBlock(stage, (position + ringSize - stage.blockSize) % ringSize,
                        stage.start - stage.blockSize);
    }
    for (std::uint32_t c = 0; c < channels; ++c)
        std::copy_n(in[c], frames, inputs[c].begin() + std::ptrdiff_t(position));
    FinishBlock(stages[0], position, 0);
    // Has to follow FinishBlock, which sets newest and clears the sums, and to precede the change
    // of position, which selects the share of work.
    for (auto& stage : stages)
        Prepare(stage);
    for (std::uint32_t c = 0; c < channels; ++c)
        outputs[c].Take(out[c], frames);
    position = (position + frames) % ringSize;
}

const float* PartConv::GetInputSpectrum(const float* in, std::uint32_t channel, std::uint32_t frames) {
    const auto& fft = *stages[0].fft;
    if (spectraSource && spectraSource->keepsSpectra && spectraSource->IsShort() &&
        spectraSource->channels == channels && spectraSource->stages[0].fft->GetLength() == fft.GetLength())
        return spectraSource->keptSpectra[channel].data();
    std::copy_n(in, frames, time.begin());
    std::fill(time.begin() + frames, time.end(), 0.0f);
    // Kept spectra need a buffer of their own: ProcessShort writes its product over spectrum, and
    // other convolvers read the kept ones later.
    float* const result = keepsSpectra ? keptSpectra[channel].data() : spectrum.data();
    fft.Forward(time.data(), result);
    return result;
}

void PartConv::ProcessShort(const float* const* in, std::uint32_t frames, float** out) {
    auto& stage = stages[0];
    for (std::uint32_t c = 0; c < channels; ++c) {
        VectorMath::MultiplyComplex(GetInputSpectrum(in[c], c, frames), GetResponse(stage, c).data(),
                                    spectrum.data(), stage.GetSpectrumSize() / 2);
        stage.fft->Inverse(spectrum.data(), time.data());
        // The whole result is added, but only this block's frames are taken: 100 frames and 300
        // taps make 399 samples, of which 299 wait for later blocks.
        outputs[c].Add(0, time.data(), stage.fft->GetLength());
        outputs[c].Take(out[c], frames);
    }
}

// Adds the newest block's share to what was prepared, and hands the result over.
void PartConv::FinishBlock(Stage& stage, std::size_t inputStart, std::size_t offset) {
    const auto size = stage.GetSpectrumSize();
    // Steps backwards over the oldest spectrum, so that the block p blocks older is found at
    // newest + p, modulo the partitions. With 4 of them the index runs 0, 3, 2, 1.
    stage.newest = (stage.newest + stage.partitions - 1) % stage.partitions;
    for (std::uint32_t c = 0; c < channels; ++c) {
        float* const newest = stage.past[c].data() + stage.newest * size;
        std::copy_n(inputs[c].data() + inputStart, stage.blockSize, time.data());
        std::fill_n(time.data() + stage.blockSize, size - stage.blockSize, 0.0f);
        stage.fft->Forward(time.data(), newest);
        auto& sum = stage.sums[c];
        VectorMath::MultiplyAddComplex(newest, GetResponse(stage, c).data(), sum.data(), size / 2);
        stage.fft->Inverse(sum.data(), time.data());
        outputs[c].Add(offset, time.data(), 2 * stage.blockSize);
        std::fill(sum.begin(), sum.end(), 0.0f);
    }
}

// Multiplies past spectra by the partitions after the first: an even share of them in every call.
void PartConv::Prepare(Stage& stage) {
    const auto size = stage.GetSpectrumSize();
    // Four partitions of 2048 with blocks of 256 leave 3 products for 8 calls: 1 + 3 * (call + 1)
    // / 8 moves on in calls 2, 5 and 7. The last call ends at the partition count, so the sum is
    // complete when FinishBlock needs it.
    const auto calls = stage.blockSize / maxBlock;
    const auto call = static_cast<std::uint32_t>(position % stage.blockSize) / maxBlock;
    const auto begin = 1 + (stage.partitions - 1) * call / calls;
    const auto end = 1 + (stage.partitions - 1) * (call + 1) / calls;
    // The sum is for the block still to come, when newest will have stepped back by one; hence p -
    // 1 here.
    for (std::uint32_t c = 0; c < channels; ++c)
        for (auto p = begin; p < end; ++p)
            VectorMath::MultiplyAddComplex(
                stage.past[c].data() + (stage.newest + p - 1) % stage.partitions * size,
                GetResponse(stage, c).data() + p * size, stage.sums[c].data(), size / 2);
}
