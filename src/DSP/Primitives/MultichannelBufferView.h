// A view of up to 24 channels of samples that somebody else owns.
#pragma once

#include <algorithm>
#include <array>
#include <cassert>
#include <cstdint>
#include <cstring>
#include <new>
#include <span>
#include <type_traits>

namespace DSP {

// The most channels that the program processes.
inline constexpr std::uint32_t maxChannels = 24;

// Lives entirely inside the object: making, copying and slicing views allocates nothing. [any thread]
template <typename T>
class MultichannelBufferView {
public:
    MultichannelBufferView() = default;

    // Throws std::bad_alloc above 24 channels.
    MultichannelBufferView(std::uint32_t channelCount, std::uint32_t frameCount, T* const* channelPointers)
        : count(channelCount), frames(frameCount) {
        if (count > maxChannels)
            throw std::bad_alloc();
        std::copy_n(channelPointers, count, pointers.begin());
    }

    // A read-only view of writable samples.
    template <typename U>
        requires(std::is_const_v<T> && std::is_same_v<U, std::remove_const_t<T>>)
    MultichannelBufferView(const MultichannelBufferView<U>& other)
        : count(other.GetChannelCount()), frames(other.GetFrames()) {
        for (std::uint32_t c = 0; c < count; ++c)
            pointers[c] = other.GetChannel(c);
    }

    std::uint32_t GetChannelCount() const { return count; }

    std::uint32_t GetFrames() const { return frames; }

    bool IsEmpty() const { return count == 0 || frames == 0; }

    T* GetChannel(std::uint32_t channel) const { return pointers[channel]; }

    std::span<T> operator[](std::uint32_t channel) const { return {pointers[channel], frames}; }

    T* const* GetChannelPointers() const { return pointers.data(); }

    // Leaves out the first frames, at most all of them.
    MultichannelBufferView Drop(std::uint32_t dropped) const {
        auto result = *this;
        dropped = std::min(dropped, frames);
        for (std::uint32_t c = 0; c < count; ++c)
            if (pointers[c])
                result.pointers[c] += dropped;
        result.frames -= dropped;
        return result;
    }

    // Keeps only the first frames.
    MultichannelBufferView Keep(std::uint32_t kept) const {
        auto result = *this;
        result.frames = std::min(kept, frames);
        return result;
    }

    // Copies nothing between views of different shapes; the samples may overlap.
    void CopyFrom(const MultichannelBufferView<const std::remove_const_t<T>>& source) const
        requires(!std::is_const_v<T>)
    {
        if (source.GetChannelCount() != count || source.GetFrames() != frames || frames == 0)
            return;
        for (std::uint32_t c = 0; c < count; ++c)
            std::memmove(pointers[c], source.GetChannel(c), frames * sizeof(T));
    }

    void Fill(std::remove_const_t<T> value) const
        requires(!std::is_const_v<T>)
    {
        for (std::uint32_t c = 0; c < count; ++c)
            std::fill_n(pointers[c], frames, value);
    }

private:
    std::array<T*, maxChannels> pointers{};
    std::uint32_t count = 0;
    std::uint32_t frames = 0;
};

} // namespace DSP
