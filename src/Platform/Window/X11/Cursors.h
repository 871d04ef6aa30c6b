// The pointer's shapes, made when first asked for.
#pragma once

#include "Platform/Window/Cursor.h"
#include "Platform/Window/QuarterScale.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <memory>
#include <vector>

struct xcb_cursor_context_t;

namespace Platform::X11 {

class Cursors {
public:
    explicit Cursors(const Connection& itsConnection);
    ~Cursors();
    Cursors(const Cursors&) = delete;
    Cursors& operator=(const Cursors&) = delete;

    // The server's id of the cursor. That of an image is valid until the next call, or for as long as someone
    // keeps the image.
    std::uint32_t Get(const Cursor& cursor, QuarterScale scale);

private:
    struct Made {
        Cursor cursor;
        QuarterScale scale;
        std::uint32_t id = 0;
    };

    std::uint32_t Load(CursorShape shape);
    std::uint32_t Draw(const CursorImage& image, QuarterScale scale);

    const Connection& connection;
    xcb_cursor_context_t* context = nullptr;
    std::uint32_t format = 0; // of pictures with alpha
    std::vector<Made> made;
};

} // namespace Platform::X11
