/*
 * Turns a cursor's shape or image into a server cursor and keeps it for the next time. Get looks
 * among those already made, then clears out images that nobody else holds, and then either loads
 * the shape from the theme or draws the image through the RENDER extension. The theme context and
 * the picture format are set up on first use. An id of 0 means that no cursor could be made, and
 * it is kept like any other, so it must be skipped when freeing.
 */
#include "Platform/Window/X11/Cursors.h"

#include <xcb/render.h>
#include <xcb/xcb.h>
#include <xcb/xcb_cursor.h>

#include <algorithm>

namespace Platform::X11 {

namespace {

// In the order of CursorShape: names in themes, the second for those that lack the first.
constexpr const char* shapeNames[][2] = {
    {"left_ptr", "default"},
    {"hand2", "pointer"},
    {"openhand", "grab"},
    {"grabbing", "closedhand"},
    {"sb_v_double_arrow", "ns-resize"},
    {"sb_h_double_arrow", "ew-resize"},
    {"xterm", "text"},
    {"vertical-text", "xterm"},
    {"crosshair", "cross"},
};

// Finds the format whose pixels are 0xAARRGGBB, as Draw fills them in. 0 if the server has none,
// in which case Draw asks again for the next image.
std::uint32_t FindAlphaFormat(const Connection& connection) {
    // Asking an extension that isn't there would end the connection.
    const xcb_query_extension_reply_t* const extension = xcb_get_extension_data(connection, &xcb_render_id);
    if (!extension || !extension->present)
        return 0;
    const ReplyPointer<xcb_render_query_pict_formats_reply_t> reply(
        xcb_render_query_pict_formats_reply(connection, xcb_render_query_pict_formats(connection), nullptr));
    if (!reply)
        return 0;
    for (auto formats = xcb_render_query_pict_formats_formats_iterator(reply.get()); formats.rem > 0;
         xcb_render_pictforminfo_next(&formats)) {
        const auto& direct = formats.data->direct;
        // RENDER gives masks as they are after shifting, so alpha is 0xFF with a shift of 24, not
        // 0xFF000000.
        if (formats.data->depth == 32 && direct.alpha_mask == 0xFF && direct.alpha_shift == 24 &&
            direct.red_shift == 16 && direct.green_shift == 8 && direct.blue_shift == 0)
            return formats.data->id;
    }
    return 0;
}

// RENDER takes colours already multiplied by their alpha. Half transparent red, 0x80FF0000, has an
// alpha of 128, so red becomes (255 * 128 + 127) / 255 = 128 and the result is 0x80800000.
std::uint32_t Premultiply(std::uint32_t color) {
    const std::uint32_t alpha = color >> 24;
    const auto part = [&](int shift) { return (((color >> shift) & 0xFF) * alpha + 127) / 255 << shift; };
    return alpha << 24 | part(16) | part(8) | part(0);
}

} // namespace

Cursors::Cursors(const Connection& itsConnection) : connection(itsConnection) {}

Cursors::~Cursors() {
    for (const Made& entry : made) {
        if (entry.id != 0)
            xcb_free_cursor(connection, entry.id);
    }
    if (context)
        xcb_cursor_context_free(context);
}

std::uint32_t Cursors::Get(const Cursor& cursor, QuarterScale scale) {
    // A shape is loaded without regard to the scale, so one entry serves all scales. An image is
    // drawn anew for each.
    const auto known = std::ranges::find_if(made, [&](const Made& entry) {
        return entry.cursor == cursor && (!cursor.image || entry.scale == scale);
    });
    if (known != made.end())
        return known->id;
    // A count of 1 means that just this list holds the image. Shapes have no image and a count of
    // 0, so they stay. If the wanted image is here at another scale, the caller's cursor holds it
    // as well and that entry survives. The server keeps a freed cursor alive while a window still
    // shows it.
    std::erase_if(made, [&](const Made& entry) { // of images that nobody else keeps
        const bool isUnused = entry.cursor.image.use_count() == 1;
        if (isUnused && entry.id != 0)
            xcb_free_cursor(connection, entry.id);
        return isUnused;
    });
    const std::uint32_t id = cursor.image ? Draw(*cursor.image, scale) : Load(cursor.shape);
    made.push_back({cursor, scale, id});
    return id;
}

std::uint32_t Cursors::Load(CursorShape shape) {
    if (!context) {
        // The context wants the screen itself, but the connection keeps just its root, so the
        // screen is found by that.
        auto screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
        while (screens.rem > 1 && screens.data->root != connection.GetRoot())
            xcb_screen_next(&screens);
        if (xcb_cursor_context_new(connection, screens.data, &context) < 0) {
            // Null lets the next shape try again and keeps the destructor from freeing it.
            context = nullptr;
            return 0;
        }
    }
    for (const char* const name : shapeNames[std::size_t(shape)]) {
        if (const std::uint32_t id = xcb_cursor_load_cursor(context, name))
            return id;
    }
    return 0;
}

std::uint32_t Cursors::Draw(const CursorImage& image, QuarterScale scale) {
    if (format == 0)
        format = FindAlphaFormat(connection);
    const int width = scale.ToPixels(image.width);
    const int height = scale.ToPixels(image.height);
    // The last check keeps the loop below from reading past an image with fewer pixels than its
    // size promises.
    if (format == 0 || width <= 0 || height <= 0 ||
        image.pixels.size() < std::size_t(image.width) * std::size_t(image.height))
        return 0;
    std::vector<std::uint32_t> pixels(std::size_t(width) * height);
    for (int y = 0; y < height; ++y) {
        // Each pixel takes the colour of one point of the image, without blending, so enlarged
        // images keep hard edges.
        for (int x = 0; x < width; ++x)
            pixels[std::size_t(y) * width + x] =
                Premultiply(image.pixels[std::size_t(scale.ToPoints(y)) * image.width + scale.ToPoints(x)]);
    }
    const std::uint32_t pixmap = xcb_generate_id(connection);
    const std::uint32_t context32 = xcb_generate_id(connection);
    const std::uint32_t picture = xcb_generate_id(connection);
    const std::uint32_t cursor = xcb_generate_id(connection);
    xcb_create_pixmap(connection, 32, pixmap, connection.GetRoot(), std::uint16_t(width),
                      std::uint16_t(height));
    // A graphics context works just with drawables of its own depth, so the pixmap of 32 bits gets
    // one for itself.
    xcb_create_gc(connection, context32, pixmap, 0, nullptr);
    connection.PutImage(pixmap, context32, 32, {0, 0, width, height}, pixels);
    xcb_render_create_picture(connection, picture, pixmap, format, 0, nullptr);
    xcb_render_create_cursor(connection, cursor, picture, std::uint16_t(scale.ToPixels(image.hotSpot.x)),
                             std::uint16_t(scale.ToPixels(image.hotSpot.y)));
    // The cursor no longer needs its picture once the server has made it. Requests are carried out
    // in order, so all three can be freed right away.
    xcb_render_free_picture(connection, picture);
    xcb_free_gc(connection, context32);
    xcb_free_pixmap(connection, pixmap);
    return cursor;
}

} // namespace Platform::X11
