// Saves and restores a whole plug-in instance for whoever keeps a history of it.
#pragma once

#include <cstdint>

namespace Util {

// [main thread]
class HistoryDelegate {
public:
    virtual ~HistoryDelegate() = default;

    virtual std::uint32_t GetStateChunkSize() = 0;
    virtual std::uint32_t GetAltStateChunkSize() = 0;
    virtual std::uint32_t GetStateVersion() const = 0;

    // True only when the size is exactly the chunk's; a larger buffer gets the chunk all the same.
    virtual bool GetStateChunk(std::uint32_t size, std::uint8_t* buffer) = 0;
    virtual bool GetAltStateChunk(std::uint32_t size, std::uint8_t* buffer) = 0;
    // False leaves everything as it was.
    virtual bool SetStateChunk(std::uint32_t size, const std::uint8_t* chunk, std::uint32_t version) = 0;

    virtual void RefreshEditor() = 0;
};

} // namespace Util
