/*
 * Makes bitmaps and deep copies of them. Both ways allocate the pixels uninitialised and take the
 * count from the same helper, so that a fill or copy covers just what was allocated.
 */
#include "Canvas/UI/Graphics/DIBits.h"

#include <algorithm>

namespace UI {

namespace {

// A bitmap made with a negative size keeps extents of -1 and so has one pixel, while 0 by 5 has
// none.
std::size_t CountPixels(int stride, int height) {
    return stride < 0 || height < 0 ? 1 : static_cast<std::size_t>(stride) * static_cast<std::size_t>(height);
}

} // namespace

std::shared_ptr<DIBits> DIBits::Create(Size size, std::optional<std::uint32_t> fill) {
    auto bitmap = std::make_shared<DIBits>();
    if (size.m_xWidth >= 0 && size.m_yHeight >= 0) {
        bitmap->stride = bitmap->width = size.m_xWidth;
        bitmap->height = size.m_yHeight;
    }
    const std::size_t count = CountPixels(bitmap->stride, bitmap->height);
    bitmap->pixels = std::make_shared_for_overwrite<std::uint32_t[]>(count);
    if (fill)
        std::fill_n(bitmap->pixels.get(), count, *fill);
    return bitmap;
}

std::shared_ptr<DIBits> DIBits::Copy() const {
    // The copied members include the pointer, so both bitmaps share pixels until the new array
    // replaces it below.
    auto copy = std::make_shared<DIBits>(*this);
    const std::size_t count = CountPixels(stride, height);
    copy->pixels = std::make_shared_for_overwrite<std::uint32_t[]>(count);
    if (pixels)
        std::copy_n(pixels.get(), count, copy->pixels.get());
    return copy;
}

} // namespace UI
