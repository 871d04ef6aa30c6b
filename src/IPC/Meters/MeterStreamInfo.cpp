/*
 * Turns a stream's description and its batches into bytes and back with the generic codec. One
 * table of fields serves both directions of the description, so it has to precede Encode and
 * Decode.
 */
#include "IPC/Meters/MeterStreamInfo.h"

#include "IPC/Codec/Record.h"

namespace IPC {

using RemoteKVC::MeterStreamInfo;

template <>
inline constexpr auto fieldsOf<MeterStreamInfo> =
    std::tuple{Field{"dataStreamName", &MeterStreamInfo::dataStreamName},
               Field{"channelConfig", &MeterStreamInfo::channelConfig},
               Field{"samplingRate", &MeterStreamInfo::samplingRate},
               Field{"decimationFactor", &MeterStreamInfo::decimationFactor}};

} // namespace IPC

namespace RemoteKVC {

IPC::Bytes MeterStreamInfo::Encode() const { return IPC::Encode(*this); }

std::optional<MeterStreamInfo> MeterStreamInfo::Decode(IPC::BytesView bytes) {
    return IPC::Decode<MeterStreamInfo>(bytes);
}

// The elements are already encoded results, so a batch can be taken apart without knowing their
// type.
IPC::Bytes EncodeBatch(const MeterBatch& batch) { return IPC::Encode(batch); }

std::optional<MeterBatch> DecodeBatch(IPC::BytesView bytes) { return IPC::Decode<MeterBatch>(bytes); }

} // namespace RemoteKVC
