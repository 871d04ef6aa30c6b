// The description of a stream of meter results, and the bytes of its batches.
#pragma once

#include "IPC/MessageClientInterface.h"

#include <optional>

namespace RemoteKVC {

struct MeterStreamInfo {
    IPC::Bytes Encode() const;
    static std::optional<MeterStreamInfo> Decode(IPC::BytesView bytes);

    friend bool operator==(const MeterStreamInfo&, const MeterStreamInfo&) = default;

    String dataStreamName = "";
    std::uint32_t channelConfig = 0;
    float samplingRate = 0;
    std::uint32_t decimationFactor = 0;
};

// The bytes of one result each, in order.
using MeterBatch = std::vector<IPC::Bytes>;

IPC::Bytes EncodeBatch(const MeterBatch& batch);
std::optional<MeterBatch> DecodeBatch(IPC::BytesView bytes);

} // namespace RemoteKVC
