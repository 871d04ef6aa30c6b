/*
 * Compresses prepared rows into a complete PNG file in memory, using libpng. CompressPNG builds
 * the palette entries and one pointer per row, then hands them to WriteAll, which sets up the
 * header and the compression and writes the picture in one call. The finished bytes come back
 * through Write into a Target, which also watches the cancel flag. A libpng error in WriteAll goes
 * through Fail back to its setjmp, and CompressPNG then returns nothing.
 */
#include "Canvas/UI/Graphics/PNGCompressor.h"

#include "VyxBase/Util/Types.h"

#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <new>

namespace UI {

namespace {

struct Target {
    std::vector<std::uint8_t> file{};
    const std::atomic<bool>* cancelled = nullptr;

    bool Append(png_bytep bytes, png_size_t count) {
        // Asked at each write, so a cancelled compression ends with the next piece that libpng
        // hands over.
        if (cancelled && *cancelled)
            return false;
        // The exception is caught here because it mustn't travel through libpng's C code; Write
        // turns the false into a libpng error instead.
        try {
            file.insert(file.end(), bytes, bytes + count);
            return true;
        } catch (const std::bad_alloc&) {
            return false;
        }
    }
};

void Write(png_structp png, png_bytep bytes, png_size_t count) {
    if (!static_cast<Target*>(png_get_io_ptr(png))->Append(bytes, count))
        png_error(png, "no room");
}

void Flush(png_structp) {}

// libpng's own handlers write to the host's error stream.
[[noreturn]] void Fail(png_structp png, png_const_charp) { png_longjmp(png, 1); }

void Ignore(png_structp, png_const_charp) {}

int GetColorType(PNGRows::Kind kind) {
    switch (kind) {
    case PNGRows::Kind::RGBA: return PNG_COLOR_TYPE_RGB_ALPHA;
    case PNGRows::Kind::Palette: return PNG_COLOR_TYPE_PALETTE;
    default: return PNG_COLOR_TYPE_RGB;
    }
}

// libpng leaves this by longjmp, which runs no destructors: none may be due here.
bool WriteAll(png_structp png, png_infop info, const PNGRows& rows, const png_color* palette,
              png_bytepp rowStarts, const PNGEncodeOptions& options) {
    constexpr int strategies[] = {Z_DEFAULT_STRATEGY, Z_FILTERED, Z_RLE};
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_IHDR(png, info, rows.width, rows.height, rows.bitDepth, GetColorType(rows.kind),
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (!rows.palette.empty())
        png_set_PLTE(png, info, palette, static_cast<int>(rows.palette.size()));
    constexpr png_byte transparent = 0;
    // One entry is enough: palette entries after the end of tRNS count as opaque.
    if (rows.isFirstTransparent)
        png_set_tRNS(png, info, &transparent, 1, nullptr);
    png_set_filter(png, PNG_FILTER_TYPE_BASE, GetPNGFilterMask(options.filter));
    png_set_compression_strategy(png, strategies[std::clamp(options.strategy, 0, 2)]);
    png_set_compression_level(png, 9);
    png_set_compression_mem_level(png, options.memLevel);
    png_set_compression_window_bits(png, 15);
    png_set_compression_buffer_size(png, 8192);
    png_set_rows(png, info, rowStarts);
    // The rows hold one byte per palette index; packing squeezes these to the bit depth, so at 1
    // bit eight pixels share a byte.
    png_write_png(png, info, PNG_TRANSFORM_PACKING, nullptr);
    return true;
}

} // namespace

int GetPNGFilterMask(int filter) {
    // Numbers 0 to 5 pick an entry here. libpng's own masks start at 8, so a mask such as Sub with
    // Up, 0x30, comes through unchanged.
    constexpr std::array masks = {PNG_FILTER_NONE, PNG_FILTER_SUB,   PNG_FILTER_UP,
                                  PNG_FILTER_AVG,  PNG_FILTER_PAETH, PNG_ALL_FILTERS};
    return filter >= 0 && filter < static_cast<int>(masks.size()) ? masks[static_cast<std::size_t>(filter)]
                                                                  : filter;
}

std::optional<std::vector<std::uint8_t>> CompressPNG(const PNGRows& rows, const PNGEncodeOptions& options,
                                                     const std::atomic<bool>* cancelled) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, Fail, Ignore);
    if (!png)
        return {};
    png_infop info = nullptr;
    // Captures by reference, so that the info struct made afterwards is freed too.
    const Util::ScopeGuard release([&] { png_destroy_write_struct(&png, &info); });
    info = png_create_info_struct(png);
    if (!info)
        return {};

    Target target{.cancelled = cancelled};
    png_set_write_fn(png, &target, Write, Flush);
    std::vector<png_color> palette;
    for (const auto color : rows.palette)
        palette.push_back({static_cast<png_byte>(color >> 16), static_cast<png_byte>(color >> 8),
                           static_cast<png_byte>(color)});
    std::vector<png_bytep> rowStarts(rows.height);
    for (std::size_t y = 0; y < rowStarts.size(); ++y)
        rowStarts[y] = const_cast<png_bytep>(rows.bytes.data()) + y * rows.stride; // only read
    if (!WriteAll(png, info, rows, palette.data(), rowStarts.data(), options))
        return {};
    return std::move(target.file);
}

} // namespace UI
