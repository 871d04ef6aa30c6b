/*
 * Decodes PNG data from memory with libpng into a bitmap of 32-bit pixels. DecodePNGImage works in
 * two halves, because the bitmap can be made only once ReadHeader has found the size; ReadRows
 * then writes straight into its rows. Read feeds both halves from one span that shrinks as it is
 * used up. A libpng error in either half jumps through Fail to the setjmp of that half, which
 * returns false.
 */
#include "Canvas/UI/Graphics/PNGDecoder.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "VyxBase/Util/Types.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

namespace UI {

namespace {

using Data = std::span<const std::uint8_t>;

void Read(png_structp png, png_bytep destination, png_size_t length) {
    auto& data = *static_cast<Data*>(png_get_io_ptr(png));
    // Checked before copying, as data cut short would otherwise be read past its end.
    if (data.size() < length)
        png_error(png, "data ends too early");
    std::memcpy(destination, data.data(), length);
    data = data.subspan(length);
}

// libpng's own handlers write to the host's error stream.
[[noreturn]] void Fail(png_structp png, png_const_charp) { png_longjmp(png, 1); }

void Ignore(png_structp, png_const_charp) {}

// libpng leaves these two by longjmp, which runs no destructors: none may be due here.
bool ReadHeader(png_structp png, png_infop info) {
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_read_info(png, info);
    // Every kind of picture becomes the bytes of our pixel words.
    png_set_expand(png);
    // Together with the expansion above, which widens palettes, small grey samples and tRNS, these
    // give four 8-bit channels. Missing alpha becomes 0xFF, and the order blue, green, red, alpha
    // reads as 0xAARRGGBB on a little-endian processor.
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
    png_set_bgr(png);
    png_set_interlace_handling(png);
    // Has to follow the transformations, as it makes the row layout in info match them.
    png_read_update_info(png, info);
    return true;
}

bool ReadRows(png_structp png, png_bytepp rows) {
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_read_image(png, rows);
    png_read_end(png, nullptr);
    return true;
}

void AdjustTone(DIBits& bitmap, float adjustment) {
    // Runs from 1.4 at -100 through 1 at 0 to 0.6 at 100. At 100 a sample of 128 becomes 255 *
    // 0.502^0.6, about 168.6, and so 169; 0 and 255 stay as they are.
    const float power = 1.4f - (adjustment + 100) / 200 * 0.8f;
    std::array<std::uint32_t, 256> tones;
    for (std::size_t i = 0; i < tones.size(); ++i) {
        const float tone = 255 * std::pow(static_cast<float>(i) / 255, power);
        tones[i] = static_cast<std::uint32_t>(std::clamp(tone, 0.0f, 255.0f) + 0.5f);
    }
    const auto count = static_cast<std::size_t>(bitmap.stride) * static_cast<std::size_t>(bitmap.height);
    for (auto& pixel : std::span(bitmap.pixels.get(), count))
        pixel = (pixel & 0xFF000000) | tones[pixel >> 16 & 0xFF] << 16 | tones[pixel >> 8 & 0xFF] << 8 |
                tones[pixel & 0xFF];
}

bool HasAlpha(const DIBits& bitmap) {
    const auto count = static_cast<std::size_t>(bitmap.stride) * static_cast<std::size_t>(bitmap.height);
    const auto pixels = std::span(bitmap.pixels.get(), count);
    return std::any_of(pixels.begin(), pixels.end(), [](auto pixel) { return pixel < 0xFF000000; });
}

} // namespace

std::shared_ptr<DIBits> DecodePNGImage(Data data, float adjustment) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, Fail, Ignore);
    if (!png)
        return {};
    png_infop info = nullptr;
    const Util::ScopeGuard release([&] { png_destroy_read_struct(&png, &info, nullptr); });
    info = png_create_info_struct(png);
    if (!info)
        return {};
    png_set_read_fn(png, &data, Read);
    if (!ReadHeader(png, info))
        return {};

    const std::uint64_t width = png_get_image_width(png, info), height = png_get_image_height(png, info);
    // Multiplied in 64 bits, so the product can't wrap; larger pictures are refused before the
    // bitmap is made.
    if (width * height > std::numeric_limits<std::uint32_t>::max())
        return {};
    auto bitmap = DIBits::Create({static_cast<int>(width), static_cast<int>(height)});
    std::vector<png_bytep> rows(height);
    for (std::size_t y = 0; y < height; ++y)
        rows[y] = reinterpret_cast<png_bytep>(bitmap->GetRow(static_cast<int>(y)));
    if (!ReadRows(png, rows.data()))
        return {};
    bitmap->hasAlpha = HasAlpha(*bitmap);
    if (adjustment != 0)
        AdjustTone(*bitmap, adjustment);
    return bitmap;
}

} // namespace UI
