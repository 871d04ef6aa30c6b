// A short block of audio in one or more named streams.
#pragma once

#include "DSP/Meter/ResultBase.h"
#include "DSP/Primitives/MultichannelBuffer.h"

#include <map>

namespace DSP::Meter {

class DataStreamResult final : public ResultBase {
public:
    // The number of samples held.
    std::uint32_t GetDataSize() const override;

    // Replaces the names, and makes a silent buffer for each stream that has none yet. [main thread]
    void SetData(std::map<std::uint32_t, String> streamIDs,
                 const std::map<std::uint32_t, std::uint32_t>& channelCounts, std::uint32_t frames);

    // Inserts an empty buffer for an unknown stream.
    MultichannelBufferView<float> GetBufferView(std::uint32_t stream);

    // The streams by name; of equal names, the first stream. Throws a std::out_of_range for a stream without
    // a name or with more channels than a view has.
    std::map<String, MultichannelBufferView<const float>> GetNamedViews() const;

    std::map<std::uint32_t, String> m_mapIndexToID;
    std::map<std::uint32_t, MultichannelBuffer<float>> m_mapIndexToData;
    std::int64_t m_runningSettleCount = 0; // handed on as it came
};

} // namespace DSP::Meter
