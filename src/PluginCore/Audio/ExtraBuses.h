// The buses that a host hands over beside the main channels, cut to the chunk that is processed.
#pragma once

#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <cstdint>
#include <span>

// [audio thread]
class ExtraBuses : noncopyable {
public:
    struct Bus {
        std::uint32_t channelCount = 0;
        float* const* channels = nullptr; // null when the host has given no samples
    };

    // Empty outside a chunk.
    std::span<const Bus> Get() const { return {buses.data(), count}; }

    std::uint32_t GetFrames() const { return frames; }

    void Set(const HostRecords::Process& block, std::uint32_t offset, std::uint32_t chunkFrames);

    void Clear() { count = frames = 0; }

private:
    static constexpr std::size_t maxBuses = 16;
    static constexpr std::size_t maxChannels = 24;

    std::array<Bus, maxBuses> buses;
    std::array<std::array<float*, maxChannels>, maxBuses> pointers;
    std::size_t count = 0;
    std::uint32_t frames = 0;
};
