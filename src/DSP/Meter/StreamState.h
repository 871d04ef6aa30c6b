// Cuts running audio into the blocks that data-stream results carry.
#pragma once

#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/MeterResultDelegate.h"
#include "DSP/Primitives/FixedBlockAdapter.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace DSP::Meter {

// Divides its channels among several streams, which may each be delayed. Only construction and SetDelay
// allocate. [audio thread]
class StreamState {
public:
    // The streams' numbers with their channel counts, in the order of the channels.
    StreamState(MeterResultDelegate<DataStreamResult>& resultDelegate,
                const std::map<std::uint32_t, std::uint32_t>& channelCounts, std::uint32_t blockSize);

    // Delays one stream by this many frames from now on.
    void SetDelay(std::uint32_t stream, std::uint32_t frames);

    // How many frames late the owner's audio comes: times from the host's timeline are set back by it.
    std::uint32_t alignmentOffset = 0;
    std::optional<std::uint32_t> resultTag;   // in place of the delegate's
    std::shared_ptr<const void> registration; // of the owner's; ends with the streams

    // Takes the next frames. A delay acts on them in place. The position is that of the first on the host's
    // timeline, if it has one.
    void StreamBlock(const MultichannelBufferView<float>& block, std::optional<std::int64_t> position);

private:
    struct Stream {
        std::uint32_t index = 0;
        std::uint32_t firstChannel = 0;
        std::vector<std::vector<float>> delayLines; // one per channel
        std::size_t delayPosition = 0;
    };

    void Delay(const MultichannelBufferView<float>& block);
    void Publish(const FixedBlockAdapter::Block& block, std::optional<std::int64_t> position);

    MeterResultDelegate<DataStreamResult>& delegate;
    std::vector<Stream> streams;
    FixedBlockAdapter blocks;
};

} // namespace DSP::Meter
