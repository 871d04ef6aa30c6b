/*
 * Decodes PNG data into 32-bit cairo pixels, and copies, cuts and rescales pictures. An Image is a
 * rectangle within a shared Source: Decode, Copy and Rescale make a new Source, while MakeSubset
 * only refers to another part of the same one. With Decoding::WhenDrawn the Source keeps just the
 * encoded data, and the first GetPixels on any image that shares it decodes the whole picture.
 */
#include "Platform/Graphics/Image.h"

#include "Platform/Graphics/CairoPointers.h"

#include <cstring>
#include <mutex>
#include <utility>
#include <vector>

namespace Platform::Graphics {

namespace {

// cairo's own limit for a side.
constexpr std::uint32_t MaxSide = 32767;

std::uint32_t ReadBigEndian(const std::uint8_t* bytes) {
    return std::uint32_t(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
}

// Width and height from the file's head; empty when it isn't a picture that we can hold.
PixelRect ReadPNGSize(std::span<const std::uint8_t> data) {
    constexpr std::uint8_t head[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n',
                                     0,    0,   0,   13,  'I',  'H',  'D',  'R'};
    // The length check also keeps the reads of bytes 16 to 23 below within the data.
    if (data.size() < 33 || std::memcmp(data.data(), head, sizeof head) != 0)
        return {};
    const std::uint32_t width = ReadBigEndian(&data[16]), height = ReadBigEndian(&data[20]);
    // Checked while still unsigned, so the casts to int can't turn negative. A side of 0 passes,
    // but makes the result empty, which Decode refuses.
    if (width > MaxSide || height > MaxSide)
        return {};
    return {0, 0, static_cast<int>(width), static_cast<int>(height)};
}

// Called by cairo for each next piece of the file. The span behind closure shrinks from the front,
// so it always holds what is still unread; asking for more than that is an error.
cairo_status_t ReadBytes(void* closure, unsigned char* destination, unsigned length) {
    auto& rest = *static_cast<std::span<const std::uint8_t>*>(closure);
    if (rest.size() < length)
        return CAIRO_STATUS_READ_ERROR;
    std::memcpy(destination, rest.data(), length);
    rest = rest.subspan(length);
    return CAIRO_STATUS_SUCCESS;
}

// The picture's pixels; nothing when it is damaged or of another size than its head says.
std::vector<std::uint32_t> DecodePNG(std::span<const std::uint8_t> data, const PixelRect& size) {
    // The reader moves this function's own copy of the span; the caller's stays as it was. cairo
    // returns a surface even on failure, so its status has to be asked.
    const SurfacePointer picture(cairo_image_surface_create_from_png_stream(ReadBytes, &data));
    if (cairo_surface_status(picture.get()) != CAIRO_STATUS_SUCCESS ||
        cairo_image_surface_get_width(picture.get()) != size.right ||
        cairo_image_surface_get_height(picture.get()) != size.bottom)
        return {};
    std::vector<std::uint32_t> words(std::size_t(size.right) * size.bottom);
    // The decoded surface may have another format or longer rows. Painting it onto the vector's
    // memory gives ARGB32 with rows of exactly size.right words.
    const SurfacePointer target(
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(words.data()),
                                            CAIRO_FORMAT_ARGB32, size.right, size.bottom, size.right * 4));
    const ContextPointer context(cairo_create(target.get()));
    // Replaces the target's pixels, alpha included, instead of blending with them.
    cairo_set_operator(context.get(), CAIRO_OPERATOR_SOURCE);
    cairo_set_source_surface(context.get(), picture.get(), 0, 0);
    cairo_paint(context.get());
    return words;
}

} // namespace

// The pixels, shared by all images made from parts of the picture.
class Image::Source {
public:
    Source(const PixelRect& imageSize, std::span<const std::uint8_t> encodedData)
        : size(imageSize), encoded(encodedData) {}

    Source(const PixelRect& imageSize, std::vector<std::uint32_t> pixels)
        : size(imageSize), words(std::move(pixels)) {}

    ConstPixels GetPixels() const {
        // A Source made from pixels has nothing encoded, and its words are complete from the
        // start. Otherwise one thread decodes while others that ask meanwhile wait for it.
        if (!encoded.empty())
            std::call_once(decoded, [this] {
                words = DecodePNG(encoded, size);
                // After a failed decoding the vector is empty; this fills it with zeros, so that
                // the size promised by the header still holds and the picture is transparent.
                // After a good one it changes nothing.
                words.resize(std::size_t(size.right) * size.bottom);
            });
        // Points into words, so it is valid only while the Source lives.
        return {words.data(), size.right, size.bottom, size.right};
    }

private:
    const PixelRect size;
    const std::span<const std::uint8_t> encoded{};
    // Mutable, because images share the Source as const and decoding still has to fill it in.
    mutable std::once_flag decoded;
    mutable std::vector<std::uint32_t> words;
};

ImagePointer Image::Decode(std::span<const std::uint8_t> data, Decoding decoding) {
    const PixelRect size = ReadPNGSize(data);
    if (size.IsEmpty())
        return {};
    if (decoding == Decoding::WhenDrawn)
        return std::make_shared<Image>(std::make_shared<const Source>(size, data), size);
    auto words = DecodePNG(data, size);
    // The size isn't empty here, so a decoded picture has at least one word, and no words mean
    // failure.
    return words.empty() ? nullptr : Own(size, std::move(words));
}

ImagePointer Image::Own(const PixelRect& size, std::vector<std::uint32_t> words) {
    return std::make_shared<Image>(std::make_shared<const Source>(size, std::move(words)), size);
}

ImagePointer Image::Copy(const ConstPixels& pixels) {
    std::vector<std::uint32_t> words;
    words.reserve(std::size_t(pixels.width) * pixels.height);
    // Goes row by row, since the given rows may be farther apart than their width. The copy has no
    // gaps.
    for (int y = 0; y < pixels.height; ++y)
        words.insert(words.end(), pixels.GetRow(y), pixels.GetRow(y) + pixels.width);
    return Own({0, 0, pixels.width, pixels.height}, std::move(words));
}

ConstPixels Image::GetPixels() const {
    const ConstPixels all = source->GetPixels();
    // The stride stays that of the whole picture, as the part's rows lie within its rows.
    return {all.GetRow(part.top) + part.left, part.GetWidth(), part.GetHeight(), all.stride};
}

ImagePointer Image::MakeSubset(const PixelRect& subset) const {
    // The rectangle counts from this image's corner, not the source's. If this part spans x from
    // 10 to 30, a subset from 5 to 40 is cut to 5 to 20 and stored as 15 to 30.
    const PixelRect inside = subset.Intersected({0, 0, GetWidth(), GetHeight()});
    if (inside.IsEmpty())
        return {};
    return std::make_shared<Image>(source, PixelRect{part.left + inside.left, part.top + inside.top,
                                                     part.left + inside.right, part.top + inside.bottom});
}

ImagePointer Image::Rescale(int newWidth, int newHeight, Quality quality) const {
    if (newWidth <= 0 || newHeight <= 0 || newWidth > int(MaxSide) || newHeight > int(MaxSide))
        return {};
    std::vector<std::uint32_t> words(std::size_t(newWidth) * newHeight);
    {
        const SurfacePointer target(
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(words.data()),
                                                CAIRO_FORMAT_ARGB32, newWidth, newHeight, newWidth * 4));
        const ContextPointer context(cairo_create(target.get()));
        // Lets the picture be painted in its own coordinates: from 100 to 250 pixels wide, the
        // factor is 2.5.
        cairo_scale(context.get(), double(newWidth) / GetWidth(), double(newHeight) / GetHeight());
        const SurfacePointer picture = MakeSurface(GetPixels());
        cairo_set_source_surface(context.get(), picture.get(), 0, 0);
        // At the borders the filter also reads beyond the picture. Repeating the edge pixels there
        // keeps the borders from fading into transparency.
        cairo_pattern_set_extend(cairo_get_source(context.get()), CAIRO_EXTEND_PAD);
        cairo_pattern_set_filter(cairo_get_source(context.get()),
                                 quality == Quality::High ? CAIRO_FILTER_BEST : CAIRO_FILTER_GOOD);
        cairo_set_operator(context.get(), CAIRO_OPERATOR_SOURCE);
        cairo_paint(context.get());
    }
    // The block above has released the surfaces by now, so cairo no longer refers to the words
    // when they move into the Source.
    const PixelRect size{0, 0, newWidth, newHeight};
    return std::make_shared<Image>(std::make_shared<const Source>(size, std::move(words)), size);
}

} // namespace Platform::Graphics
