// Partitions, spectra and block processing of the convolution with doubling partitions.
#include "DSP/Primitives/Convolution/PartConvNoLock.h"

#include <cassert>

namespace DSP {

namespace {

// Room for size + 1 complex bins, since the transform is twice as long as the partition: order 8
// gives 514 floats.
std::size_t SpectrumSize(std::uint32_t order) { return (std::size_t(2) << order) + 2; }

} // namespace

PartConvNoLock::PartConvNoLock(std::uint32_t maximumLength, std::uint32_t channelCount,
                               std::uint32_t responses, std::uint32_t smallestOrder,
                               std::uint32_t largestOrder)
    : minimumOrder(smallestOrder),
      maximumOrder(largestOrder),
      responseCount(responses),
      pool("PartConvNoLockLocalFFTPool"),
      responseSpectra(responses),
      channels(channelCount) {
    assert(minimumOrder <= maximumOrder && responseCount > 0);
    for (auto order = minimumOrder; order <= maximumOrder; ++order)
        pool.Prepare(order + 1);
    // The longest layout comes first so that the vectors get their capacity here, and later
    // layouts up to maximumLength fit into it. What remains is a single tap of 1, which passes the
    // input through.
    SetupPartitions(std::max(maximumLength, 1u));
    SetupPartitions(1);
    const float impulse = 1;
    SetImpulseResponse(std::vector<const float*>(responseCount, &impulse).data());
}

// Forgets the sound and leaves the response spectra at zero, so SetImpulseResponse has to follow
// before anything is heard.
void PartConvNoLock::SetupPartitions(std::uint32_t length) {
    responseLength = length;
    partitions.clear();
    std::uint32_t start = 0;
    std::size_t offset = 0;
    const auto append = [&](std::uint32_t order) {
        partitions.push_back({start, order, offset});
        start += std::uint32_t(1) << order;
        offset += SpectrumSize(order);
    };
    // Orders 6 to 8 and 1000 taps give the sizes 64, 64, 128, 256, 256 and 256. From the second
    // partition up to the first of the largest order, each starts as far into the response as it
    // is long, which Process counts on.
    append(minimumOrder);
    auto order = minimumOrder;
    for (; start < length; order = std::min(order + 1, maximumOrder))
        append(order);

    // Partitions from firstTail on all have the largest size, so ProcessTail can serve them with
    // one input transform for each channel. In the example above it is 3.
    firstTail = 1;
    while (firstTail < partitions.size() && partitions[firstTail].order < maximumOrder)
        ++firstTail;
    const auto largest = partitions.back().order;
    ringSize = partitions.back().GetSize();
    for (auto& spectra : responseSpectra)
        spectra.assign(offset, 0);
    for (auto& channel : channels) {
        channel.ring.assign(ringSize, 0);
        channel.tail.assign((partitions.size() - firstTail) * SpectrumSize(maximumOrder), 0);
        channel.outputs.resize(responseCount);
        for (auto& output : channel.outputs)
            output.Setup(2 * ringSize);
    }
    time.assign(SpectrumSize(largest), 0);
    spectrum.assign(SpectrumSize(largest), 0);
    product.assign(SpectrumSize(largest), 0);
    position = 0;
    tailIndex = 0;
}

void PartConvNoLock::SetImpulseResponse(const float* const* responses) {
    for (std::uint32_t i = 0; i < responseCount; ++i)
        for (const auto& partition : partitions) {
            const auto count = std::min(partition.GetSize(), responseLength - partition.start);
            Transform(responses[i] + partition.start, count, partition.order,
                      responseSpectra[i].data() + partition.spectrum);
        }
}

void PartConvNoLock::Reset() {
    for (auto& channel : channels) {
        std::fill(channel.ring.begin(), channel.ring.end(), 0.0f);
        std::fill(channel.tail.begin(), channel.tail.end(), 0.0f);
        for (auto& output : channel.outputs)
            output.Clear();
    }
    position = 0;
    tailIndex = 0;
}

void PartConvNoLock::Process(std::uint32_t frames, const float* const* input, float* const* const* outputs,
                             bool accumulate) {
    // With a smallest size of 64, 100 frames at position 48 are split into 16, 64 and 20.
    const auto smallest = partitions.front().GetSize();
    for (std::uint32_t done = 0; done < frames;) {
        // Never across the end of a block of the smallest size.
        const auto count = std::min(frames - done, smallest - position % smallest);
        for (std::size_t c = 0; c < channels.size(); ++c)
            std::copy_n(input[c] + done, count, channels[c].ring.begin() + position);
        // This partition starts at tap 0, so its piece is convolved at once, whatever its length.
        // Take then moves the adders on to the next sample, and only after that may the later
        // partitions add theirs at offset 0.
        ProcessPartition(partitions.front(), position, count);
        for (std::size_t c = 0; c < channels.size(); ++c)
            for (std::uint32_t i = 0; i < responseCount; ++i)
                channels[c].outputs[i].Take(outputs[i][c] + done, count, accumulate);

        done += count;
        position += count;
        // A partition as far into the response as its block is long comes just in time after that block.
        for (std::size_t i = 1; i < firstTail && position % partitions[i].GetSize() == 0; ++i)
            ProcessPartition(partitions[i], position - partitions[i].GetSize(), partitions[i].GetSize());
        // The ring is a multiple of the smallest size and no piece crosses such a boundary, so
        // position meets the end exactly. ProcessTail takes remainders by the number of tail
        // partitions and needs at least one.
        if (position == ringSize) {
            if (firstTail < partitions.size())
                ProcessTail();
            position = 0;
        }
    }
}

void PartConvNoLock::Transform(const float* samples, std::uint32_t count, std::uint32_t order,
                               float* result) {
    std::copy_n(samples, count, time.begin());
    std::fill(time.begin() + count, time.begin() + (std::ptrdiff_t(2) << order), 0.0f);
    pool.Get(order + 1)->Forward(time.data(), result);
}

void PartConvNoLock::ProcessPartition(const Partition& partition, std::uint32_t start, std::uint32_t count) {
    for (auto& channel : channels) {
        Transform(channel.ring.data() + start, count, partition.order, spectrum.data());
        for (std::uint32_t i = 0; i < responseCount; ++i) {
            VectorMath::MultiplyComplex(spectrum.data(), responseSpectra[i].data() + partition.spectrum,
                                        product.data(), partition.GetSize() + 1);
            // A piece of 16 frames and a partition of 64 taps make 79 samples, so adding 80 is
            // enough, not the 128 of the transform.
            AddProduct(channel.outputs[i], partition.order, count + partition.GetSize());
        }
    }
}

// Multiplies every tail partition by the spectrum of the block that is as many blocks old as the partition
// comes late.
void PartConvNoLock::ProcessTail() {
    const auto count = partitions.size() - firstTail;
    const auto size = SpectrumSize(maximumOrder);
    for (auto& channel : channels) {
        Transform(channel.ring.data(), ringSize, maximumOrder, channel.tail.data() + tailIndex * size);
        // Summing the products first takes one inverse transform for each response instead of one
        // for each partition. Age 0 meets the partition that starts one block into the response,
        // age 1 the one two blocks in, so all of it is due now.
        for (std::uint32_t i = 0; i < responseCount; ++i) {
            std::fill(product.begin(), product.end(), 0.0f);
            for (std::size_t age = 0; age < count; ++age)
                VectorMath::MultiplyAddComplex(channel.tail.data() + (tailIndex + count - age) % count * size,
                                               responseSpectra[i].data() +
                                                   partitions[firstTail + age].spectrum,
                                               product.data(), size / 2);
            AddProduct(channel.outputs[i], maximumOrder, 2 * ringSize);
        }
    }
    // Moves on to the oldest spectrum, which the next full ring replaces.
    tailIndex = (tailIndex + 1) % count;
}

void PartConvNoLock::AddProduct(OverlapAdder& output, std::uint32_t order, std::uint32_t count) {
    pool.Get(order + 1)->Inverse(product.data(), time.data());
    output.Add(0, time.data(), count);
}

} // namespace DSP
