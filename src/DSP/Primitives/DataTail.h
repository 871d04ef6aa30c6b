// Per channel, a stretch of past values in front of the current block: overlap, history, delay line.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace DSP {

// A channel is one array of tail + length elements: the history, then room for the block. Between set-ups the
// users work on the arrays and the position. Only setting up allocates. [one thread at a time]
template <typename T>
class DataTailT {
public:
    DataTailT() = default;

    DataTailT(std::uint32_t channelCount, std::uint32_t blockLength) { Setup(channelCount, blockLength); }

    DataTailT(const DataTailT&) = delete;
    DataTailT& operator=(const DataTailT&) = delete;

    // Without clear, the position stays, and so do the elements as far as they fit. Arrays of channels that
    // are no longer needed stay allocated.
    void Setup(std::uint32_t channelCount, std::uint32_t blockLength, std::uint32_t tailLength = 0,
               bool clear = true) {
        length = blockLength;
        tail = tailLength;
        pointers.resize(channelCount);
        cursors.resize(channelCount);
        arrays.resize(std::max<std::size_t>(arrays.size(), channelCount));
        for (std::uint32_t c = 0; c < channelCount; ++c) {
            arrays[c].resize(std::size_t(tail) + length);
            pointers[c] = arrays[c].data();
        }
        if (clear)
            Clear();
    }

    // Zeroes all elements and puts the position behind the history.
    void Clear() {
        position = tail;
        for (T* const channel : pointers)
            std::fill_n(channel, std::size_t(tail) + length, T());
    }

    // Keeps the history, and nothing else. Without a tail the length is at least 1.
    void SetLength(std::uint32_t newLength) {
        length = std::max(newLength, tail ? 0u : 1u);
        for (std::size_t c = 0; c < pointers.size(); ++c) {
            arrays[c].resize(tail);
            arrays[c].resize(std::size_t(tail) + length);
            pointers[c] = arrays[c].data();
        }
        position = tail;
    }

    std::uint32_t GetChannelCount() const { return static_cast<std::uint32_t>(pointers.size()); }

    std::uint32_t GetTail() const { return tail; }

    std::uint32_t GetLength() const { return length; }

    T* GetChannel(std::uint32_t channel) { return pointers[channel]; }

    const T* GetChannel(std::uint32_t channel) const { return pointers[channel]; }

    T* const* GetChannelPointers() const { return pointers.data(); }

    std::uint32_t position = 0; // where the next block is written

    // The user's own: set-ups keep them, and give new channels a cursor of 0.
    std::vector<std::uint64_t> cursors; // one per channel
    std::uint32_t secondCount = 0;

private:
    std::vector<std::vector<T>> arrays;
    std::vector<T*> pointers; // into the arrays, one per channel
    std::uint32_t tail = 0;
    std::uint32_t length = 0;
};

using DataTail = DataTailT<float>;

// For users that treat each channel as a ring, with its cursor.
class DataTailCirc : public DataTail {
public:
    using DataTail::DataTail;

    void Push(std::uint32_t channel, float value) {
        GetChannel(channel)[cursors[channel]] = value;
        cursors[channel] = (cursors[channel] + 1) % GetSize();
    }

    // The newest value has age 0.
    float GetPast(std::uint32_t channel, std::uint32_t age) const {
        return GetChannel(channel)[(cursors[channel] + GetSize() - 1 - age) % GetSize()];
    }

private:
    std::uint64_t GetSize() const { return std::uint64_t(GetTail()) + GetLength(); }
};

} // namespace DSP
