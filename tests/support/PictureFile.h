// Writes what was drawn to a file beside the test program, for a look at it.
#pragma once

#include "Platform/Graphics/Pixels.h"

#include <cairo.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace TestSupport {

// Beside the test program, so that working copies don't overwrite each other's.
inline std::string GetPictureFile(const std::string& name) {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / (name + ".png");
}

// Only when the environment variable WRITE_PICTURES is set.
inline void WritePicture(const std::string& name, const Platform::Graphics::ConstPixels& pixels) {
    if (!std::getenv("WRITE_PICTURES"))
        return;
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(pixels.data));
    cairo_surface_t* surface = cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, pixels.width,
                                                                   pixels.height, pixels.stride * 4);
    EXPECT_EQ(cairo_surface_write_to_png(surface, GetPictureFile(name).c_str()), CAIRO_STATUS_SUCCESS);
    cairo_surface_destroy(surface);
}

} // namespace TestSupport
