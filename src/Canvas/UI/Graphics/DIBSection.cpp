#include "Canvas/UI/Graphics/DIBSection.h"

#include <algorithm>
#include <utility>

namespace UI::Native {

namespace {

// More than any screen shows, but windows may be given any size.
constexpr std::int64_t mostPixels = 1 << 25;

} // namespace

DIBSection::DIBSection(DIBSection&& other) noexcept
    : size(std::exchange(other.size, {})),
      scale(other.scale),
      words(std::exchange(other.words, {})),
      stride(std::exchange(other.stride, 0)),
      premultiplied(other.premultiplied) {}

DIBSection& DIBSection::operator=(DIBSection&& other) noexcept {
    if (this != &other) {
        size = std::exchange(other.size, {});
        scale = other.scale;
        words = std::exchange(other.words, {});
        stride = std::exchange(other.stride, 0);
        premultiplied = other.premultiplied;
    }
    return *this;
}

void DIBSection::Create(Size newSize, float newScale) {
    size = newSize;
    scale = newScale;
    stride = 0;
    if (newSize.m_xWidth < 0 || newSize.m_yHeight < 0)
        return;
    if (std::int64_t(newSize.m_xWidth) * newSize.m_yHeight > mostPixels) {
        size = {};
        words.clear();
        return;
    }
    // Rows begin at multiples of 64 bytes.
    const int newStride = (newSize.m_xWidth + 15) / 16 * 16;
    words.resize(static_cast<std::size_t>(newStride) * static_cast<std::size_t>(newSize.m_yHeight));
    stride = newStride;
}

void DIBSection::Clear() {
    if (HasPixels())
        std::fill(words.begin(), words.end(), 0);
}

} // namespace UI::Native
