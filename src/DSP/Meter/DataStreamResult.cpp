// Set-up of and access to the buffers of a data-stream result.
#include "DSP/Meter/DataStreamResult.h"

#include <stdexcept>

namespace DSP::Meter {

// Keeps one buffer per stream number beside a table of names, and joins the two only when views by
// name are asked for. SetData fills both maps, and writers then reach the samples by number. The
// size counts samples over all channels, so a stream of 2 channels and 512 frames adds 1024.
std::uint32_t DataStreamResult::GetDataSize() const {
    std::uint32_t size = 0;
    for (const auto& [stream, buffer] : m_mapIndexToData)
        size += buffer.GetChannelCount() * buffer.GetFrames();
    return size;
}

void DataStreamResult::SetData(std::map<std::uint32_t, String> streamIDs,
                               const std::map<std::uint32_t, std::uint32_t>& channelCounts,
                               std::uint32_t frames) {
    m_mapIndexToID = std::move(streamIDs);
    // A stream that already has a buffer keeps it, with its samples and its old channel and frame
    // counts.
    for (const auto& [stream, channels] : channelCounts)
        m_mapIndexToData.try_emplace(stream, channels, frames);
}

MultichannelBufferView<float> DataStreamResult::GetBufferView(std::uint32_t stream) {
    return m_mapIndexToData[stream].GetView();
}

std::map<String, MultichannelBufferView<const float>> DataStreamResult::GetNamedViews() const {
    std::map<String, MultichannelBufferView<const float>> views;
    for (const auto& [stream, buffer] : m_mapIndexToData) {
        if (buffer.GetChannelCount() > maxChannels)
            throw std::out_of_range("A stream has too many channels.");
        views.try_emplace(m_mapIndexToID.at(stream), buffer.GetView());
    }
    return views;
}

} // namespace DSP::Meter
