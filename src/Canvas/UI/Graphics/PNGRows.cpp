/*
 * Turns a bitmap's float planes into the bytes that a PNG stores. Where a palette is allowed,
 * MakePNGRows tries FillWithPalette first, which gathers the colours, numbers them and writes one
 * index per pixel. A translucent pixel or too many colours make it decline; it has then left the
 * rows alone, and FillWithSamples writes the channels of each pixel side by side instead.
 */
#include "Canvas/UI/Graphics/PNGRows.h"

#include "Canvas/UI/Graphics/Bitmap.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace UI {

namespace {

using Color = std::uint32_t;

constexpr std::size_t largestPalette = 256;

std::uint32_t Round(float sample, float largest) {
    return static_cast<std::uint32_t>(std::lrint(std::clamp(sample, 0.0f, largest)));
}

Color GetColor(const Bmp::Bitmap& bitmap, std::size_t pixel) {
    return Round(bitmap.red[pixel], 255) << 16 | Round(bitmap.green[pixel], 255) << 8 |
           Round(bitmap.blue[pixel], 255);
}

// Recolours transparent pixels, so that they add no colour of their own.
void FillTransparentPixels(Bmp::Bitmap& bitmap) {
    const auto& alpha = bitmap.alpha;
    // The first visible pixel lends its colour to the transparent ones, so they add nothing to the
    // colours collected later. With nothing visible they become white.
    const auto first = static_cast<std::size_t>(
        std::find_if(alpha.begin(), alpha.end(), [](float sample) { return sample != 0; }) - alpha.begin());
    for (auto* plane : {&bitmap.red, &bitmap.green, &bitmap.blue}) {
        const float fill = first < alpha.size() ? (*plane)[first] : 255;
        for (std::size_t i = 0; i < alpha.size(); ++i)
            if (alpha[i] == 0)
                (*plane)[i] = fill;
    }
}

// In the order of their first pixels; ends with the first that is too many.
std::vector<Color> CollectColors(const std::vector<Color>& pixels) {
    // Stops at 257 entries, which tells the caller that there are too many. Comparing with the
    // pixel before saves the search through the palette in runs of one colour.
    std::vector<Color> palette;
    for (std::size_t i = 0; i < pixels.size() && palette.size() <= largestPalette; ++i)
        if ((i == 0 || pixels[i] != pixels[i - 1]) &&
            std::find(palette.begin(), palette.end(), pixels[i]) == palette.end())
            palette.push_back(pixels[i]);
    return palette;
}

float GetLuma(Color color) {
    return 0.587f * static_cast<float>(color >> 8 & 0xFF) + 0.299f * static_cast<float>(color >> 16) +
           0.114f * static_cast<float>(color & 0xFF);
}

// PNG allows 1, 2, 4 or 8 bits per index, so 5 colours already take 4.
int GetBitDepth(std::size_t colors) {
    if (colors <= 2)
        return 1;
    if (colors <= 4)
        return 2;
    return colors <= 16 ? 4 : 8;
}

bool FillWithPalette(PNGRows& rows, Bmp::Bitmap& bitmap, bool hasAlpha, bool sortPalette) {
    const auto& alpha = bitmap.alpha;
    if (hasAlpha) {
        if (!std::all_of(alpha.begin(), alpha.end(), [](float each) { return each == 0 || each == 255; }))
            return false;
        FillTransparentPixels(bitmap);
    }
    std::vector<Color> pixels(bitmap.red.size());
    for (std::size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = GetColor(bitmap, i);
    auto palette = CollectColors(pixels);
    // The transparent entry needs a place too, which leaves 255 for visible colours.
    if (palette.size() + (hasAlpha ? 1 : 0) > largestPalette)
        return false;
    if (hasAlpha) {
        // Steps through the 256 values of red; at most 255 colours are present, so one is free.
        // With 0x000000 and 0x010000 taken, it ends at 0x020000.
        Color unused = 0; // black or a pure red
        while (std::find(palette.begin(), palette.end(), unused) != palette.end())
            unused += 0x10000;
        palette.insert(palette.begin(), unused);
        for (std::size_t i = 0; i < pixels.size(); ++i)
            if (alpha[i] == 0)
                pixels[i] = unused;
    }
    // The transparent entry stays at index 0, where isFirstTransparent needs it. Colours of equal
    // luma keep the order of their first pixels.
    if (sortPalette)
        std::stable_sort(palette.begin() + (hasAlpha ? 1 : 0), palette.end(),
                         [](Color a, Color b) { return GetLuma(a) < GetLuma(b); });

    // Built after sorting, as the bytes must hold positions in the final order.
    std::unordered_map<Color, std::uint8_t> indices;
    for (std::size_t i = 0; i < palette.size(); ++i)
        indices[palette[i]] = static_cast<std::uint8_t>(i);
    rows.kind = PNGRows::Kind::Palette;
    rows.bitDepth = GetBitDepth(palette.size());
    rows.stride = rows.width;
    rows.bytes.resize(pixels.size());
    for (std::size_t i = 0; i < pixels.size(); ++i)
        rows.bytes[i] = i > 0 && pixels[i] == pixels[i - 1] ? rows.bytes[i - 1] : indices[pixels[i]];
    rows.palette = std::move(palette);
    rows.isFirstTransparent = hasAlpha;
    return true;
}

void FillWithSamples(PNGRows& rows, const Bmp::Bitmap& bitmap, bool hasAlpha, bool sixteenBit) {
    std::vector planes = {&bitmap.red, &bitmap.green, &bitmap.blue};
    if (hasAlpha)
        planes.push_back(&bitmap.alpha);
    rows.kind = hasAlpha ? PNGRows::Kind::RGBA : PNGRows::Kind::RGB;
    rows.bitDepth = sixteenBit ? 16 : 8;
    // Three channels of 16 bits at a width of 100 make 600 bytes.
    rows.stride = planes.size() * (sixteenBit ? 2 : 1) * rows.width;
    rows.bytes.reserve(rows.stride * rows.height);
    for (std::size_t i = 0; i < bitmap.red.size(); ++i) {
        for (const auto* plane : planes) {
            if (!sixteenBit) {
                rows.bytes.push_back(static_cast<std::uint8_t>(Round((*plane)[i], 255)));
                continue;
            }
            // PNG stores 16-bit samples with the high byte first: 127.5 becomes 32640, or 0x7F80,
            // and is stored as 0x7F, 0x80.
            const auto sample = Round((*plane)[i] * 256, 65535);
            rows.bytes.push_back(static_cast<std::uint8_t>(sample >> 8));
            rows.bytes.push_back(static_cast<std::uint8_t>(sample));
        }
    }
}

} // namespace

PNGRows MakePNGRows(Bmp::Bitmap& bitmap, bool sixteenBit, bool tryPalette, bool sortPalette) {
    PNGRows rows{.width = bitmap.GetWidth(), .height = bitmap.GetHeight()};
    const bool hasAlpha = !sixteenBit && std::any_of(bitmap.alpha.begin(), bitmap.alpha.end(),
                                                     [](float sample) { return sample != 255; });
    // An attempt that fails on the number of colours has already recoloured the transparent
    // pixels, so the samples then come from the changed bitmap.
    if (sixteenBit || !tryPalette || !FillWithPalette(rows, bitmap, hasAlpha, sortPalette))
        FillWithSamples(rows, bitmap, hasAlpha, sixteenBit);
    return rows;
}

} // namespace UI
