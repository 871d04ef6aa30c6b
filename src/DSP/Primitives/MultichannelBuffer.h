// Owns the samples of a set of channels, grows on demand and hands out views.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"
#include "Platform/Base/LargePages.h"

#include <cstdint>
#include <utility>
#include <vector>

namespace DSP {

// Growing makes earlier views invalid. [one thread at a time]
template <typename T>
class MultichannelBuffer {
public:
    MultichannelBuffer() = default;

    explicit MultichannelBuffer(std::uint32_t channelCount, std::uint32_t frameCount = 0) {
        Resize(channelCount, frameCount);
    }

    MultichannelBuffer(const MultichannelBuffer& other)
        : storage(other.storage),
          pointers(other.pointers.size()),
          capacity(other.capacity),
          frames(other.frames) {
        RebuildChannelPointers();
    }

    MultichannelBuffer(MultichannelBuffer&& other) noexcept { Swap(other); }

    MultichannelBuffer& operator=(MultichannelBuffer other) noexcept {
        Swap(other);
        return *this;
    }

    std::uint32_t GetChannelCount() const { return static_cast<std::uint32_t>(pointers.size()); }

    std::uint32_t GetFrames() const { return frames; }

    T* GetChannel(std::uint32_t channel) { return pointers[channel]; }

    const T* GetChannel(std::uint32_t channel) const { return pointers[channel]; }

    T* const* GetChannelPointers() { return pointers.data(); }

    // Makes room for newCapacity frames per channel; those in use are kept, new ones are zero.
    void Reserve(std::uint32_t newCapacity) {
        if (newCapacity <= capacity)
            return;
        Storage grown(std::size_t(newCapacity) * pointers.size());
        for (std::size_t c = 0; c < pointers.size(); ++c)
            std::copy_n(storage.begin() + c * capacity, frames, grown.begin() + c * newCapacity);
        storage.swap(grown);
        capacity = newCapacity;
        RebuildChannelPointers();
    }

    // Allocates only to add channels, or for more frames than ever before.
    void Resize(std::uint32_t channelCount, std::uint32_t frameCount) {
        if (channelCount != pointers.size()) {
            frames = 0;
            storage.assign(std::size_t(channelCount) * capacity, T());
            pointers.resize(channelCount);
            RebuildChannelPointers();
        }
        Reserve(frameCount);
        frames = frameCount;
    }

    void Clear() { std::fill(storage.begin(), storage.end(), T()); }

    MultichannelBufferView<T> GetView() { return {GetChannelCount(), frames, pointers.data()}; }

    MultichannelBufferView<const T> GetView() const {
        return MultichannelBufferView<T>(GetChannelCount(), frames, pointers.data());
    }

private:
    using Storage = Platform::LargePageVector<T>;

    void Swap(MultichannelBuffer& other) noexcept {
        storage.swap(other.storage);
        pointers.swap(other.pointers);
        std::swap(capacity, other.capacity);
        std::swap(frames, other.frames);
    }

    void RebuildChannelPointers() {
        for (std::size_t c = 0; c < pointers.size(); ++c)
            pointers[c] = storage.data() + c * capacity;
    }

    Storage storage;          // channel after channel
    std::vector<T*> pointers; // one per channel
    std::uint32_t capacity = 0;
    std::uint32_t frames = 0;
};

} // namespace DSP
