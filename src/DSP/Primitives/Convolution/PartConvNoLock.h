// Convolves every channel with one or more impulse responses at once, without latency and for any block size.
#pragma once

#include "DSP/Primitives/Convolution/OverlapAdder.h"
#include "DSP/Primitives/FFTPool.h"

#include <cstdint>
#include <vector>

namespace DSP {

// The responses are cut into partitions whose sizes double up to a largest size and then stay there. The
// first serves every piece of input as it comes in, each other one whole blocks of its own size. Sizes are
// given as base-2 logarithms. Process takes no lock and allocates nothing. [one thread at a time]
class PartConvNoLock {
public:
    // Starts with unit impulses as responses. The longest response expected only reserves memory.
    PartConvNoLock(std::uint32_t maximumLength, std::uint32_t channelCount, std::uint32_t responseCount,
                   std::uint32_t smallestOrder, std::uint32_t largestOrder);

    // Makes room for responses of another length. They have to be set next.
    void SetupPartitions(std::uint32_t length);

    // The responses have the length that was set up. What has been played so far still rings on.
    void SetImpulseResponse(const float* const* responses);

    void Reset();

    // Output i gets the input convolved with response i, added to what it holds if accumulate is set. An
    // output may be the input when there is only one response.
    void Process(std::uint32_t frames, const float* const* input, float* const* const* outputs,
                 bool accumulate = false);

    std::uint32_t GetResponseLength() const { return responseLength; }

    std::uint32_t GetChannelCount() const { return static_cast<std::uint32_t>(channels.size()); }

    std::uint32_t GetLargestOrder() const { return maximumOrder; }

private:
    struct Partition {
        std::uint32_t start = 0;  // in the response
        std::uint32_t order = 0;  // of its size
        std::size_t spectrum = 0; // where its spectrum starts among those of a response

        std::uint32_t GetSize() const { return std::uint32_t(1) << order; }
    };

    struct Channel {
        std::vector<float> ring;           // the newest input, as long as the largest partition
        std::vector<float> tail;           // spectra of past blocks, one for each tail partition
        std::vector<OverlapAdder> outputs; // one per response
    };

    void Transform(const float* samples, std::uint32_t count, std::uint32_t order, float* spectrum);
    void ProcessPartition(const Partition& partition, std::uint32_t start, std::uint32_t count);
    void ProcessTail();
    void AddProduct(OverlapAdder& output, std::uint32_t order, std::uint32_t count);

    const std::uint32_t minimumOrder;
    const std::uint32_t maximumOrder;
    const std::uint32_t responseCount;
    Util::FFTPool pool;

    std::uint32_t responseLength = 0;
    // All but the first serve whole blocks. Those from the first one of the largest size on form the tail.
    std::vector<Partition> partitions;
    std::size_t firstTail = 0;
    std::vector<std::vector<float>> responseSpectra; // one packed list per response
    std::vector<Channel> channels;
    std::uint32_t ringSize = 0;
    std::uint32_t position = 0; // of the next input in the ring
    std::size_t tailIndex = 0;  // of the next spectrum
    std::vector<float> time;
    std::vector<float> spectrum;
    std::vector<float> product;
};

} // namespace DSP
