#include "PluginCore/Audio/ExtraBuses.h"

#include <algorithm>

void ExtraBuses::Set(const HostRecords::Process& block, std::uint32_t offset, std::uint32_t chunkFrames) {
    frames = chunkFrames;
    count = std::min<std::size_t>(block.extraBusCount, maxBuses);
    for (std::size_t i = 0; i < count; ++i) {
        auto& bus = buses[i];
        bus = {block.extraBusChannels[i], nullptr};
        const auto* channels = block.extraBuses[i];
        if (!channels || bus.channelCount == 0)
            continue;
        auto usable = std::min<std::size_t>(bus.channelCount, maxChannels);
        // Some hosts connect only the first channel.
        if (std::find(channels, channels + usable, nullptr) != channels + usable) {
            if (!channels[0])
                continue;
            usable = 1;
        }
        std::transform(channels, channels + usable, pointers[i].begin(),
                       [offset](float* channel) { return channel + offset; });
        bus = {static_cast<std::uint32_t>(usable), pointers[i].data()};
    }
}
