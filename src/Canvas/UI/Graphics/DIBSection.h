// The pixels in memory that windows are drawn into, the screen shows and animation layers carry.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <cstdint>
#include <vector>

namespace UI::Native {

// One word 0xAARRGGBB per pixel, the top row first; pixel (x, y) is word y * stride + x. Colours are as the
// drawing left them, not premultiplied unless the buffer says so.
class DIBSection {
public:
    DIBSection() = default;
    DIBSection(const DIBSection&) = default;
    DIBSection& operator=(const DIBSection&) = default;
    // The source has no pixels afterwards.
    DIBSection(DIBSection&& other) noexcept;
    DIBSection& operator=(DIBSection&& other) noexcept;

    // In device pixels. Words that exist already keep their values and places: clear or paint the buffer
    // afterwards.
    void Create(Size newSize, float newScale);
    // Makes every pixel transparent black.
    void Clear();

    bool HasPixels() const { return !size.IsEmpty() && !words.empty(); }

    // {-1, -1} until the buffer is first created, and when it would be too large to have pixels.
    Size GetSize() const { return size; }

    int GetWidth() const { return size.m_xWidth; }

    int GetHeight() const { return size.m_yHeight; }

    // Device pixels per point of the content.
    float GetScale() const { return scale; }

    // Words per row: the width rounded up to 16, 0 without pixels.
    int GetStride() const { return stride; }

    // Null while there are none, unless a negative size has left the old words behind.
    std::uint32_t* GetPixels() { return words.empty() ? nullptr : words.data(); }

    const std::uint32_t* GetPixels() const { return words.empty() ? nullptr : words.data(); }

    std::uint32_t* GetRow(int y) { return words.data() + RowOffset(y); }

    const std::uint32_t* GetRow(int y) const { return words.data() + RowOffset(y); }

    // A layer's buffer: what is drawn onto pixels that aren't opaque is blended premultiplied.
    bool IsPremultiplied() const { return premultiplied; }

    void SetPremultiplied(bool newPremultiplied) { premultiplied = newPremultiplied; }

private:
    std::size_t RowOffset(int y) const {
        return static_cast<std::size_t>(y) * static_cast<std::size_t>(stride);
    }

    Size size;
    float scale = 1;
    std::vector<std::uint32_t> words;
    int stride = 0;
    bool premultiplied = false;
};

} // namespace UI::Native
