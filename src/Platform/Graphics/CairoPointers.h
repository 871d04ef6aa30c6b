// Owners of cairo's objects. Only for source files.
#pragma once

#include "Platform/Graphics/Pixels.h"

#include <cairo.h>

#include <memory>

namespace Platform::Graphics {

// Each call gives up one reference. Cairo frees the object with its last one, so a context can
// outlive the SurfacePointer it was made from.
struct CairoDeleter {
    void operator()(cairo_t* context) const { cairo_destroy(context); }

    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }

    void operator()(cairo_pattern_t* pattern) const { cairo_pattern_destroy(pattern); }
};

using ContextPointer = std::unique_ptr<cairo_t, CairoDeleter>;
using SurfacePointer = std::unique_ptr<cairo_surface_t, CairoDeleter>;
using PatternPointer = std::unique_ptr<cairo_pattern_t, CairoDeleter>;

// Reads the pixels where they are.
inline SurfacePointer MakeSurface(const ConstPixels& pixels) {
    // Cairo wants writable bytes even for a source, so only read from a surface over constant
    // pixels.
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(pixels.data));
    // Strides here count pixels, cairo's count bytes: 100 becomes 400.
    return SurfacePointer(cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, pixels.width,
                                                              pixels.height, pixels.stride * 4));
}

} // namespace Platform::Graphics
