/*
 * Draws shapes, given in points, onto a cairo image that has the scale's number of pixels. The Add
 * methods only extend the context's current path; Fill and Stroke paint that path and clear it, so
 * a shape has to be painted before the next one begins. DrawBox does both steps itself, and Write
 * saves what has been painted so far as a PNG.
 */
#include "Drawing.h"

#include <numbers>
#include <sstream>

namespace Pictures {

Drawing::Drawing(int width, int height, Platform::QuarterScale pictureScale)
    : scale(pictureScale),
      surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, scale.ToPixels(width), scale.ToPixels(height))),
      context(cairo_create(surface)) {
    // From here on coordinates and line widths are points: at a factor of 2, a stroke of 1.5
    // covers 3 pixels.
    cairo_scale(context, scale.GetFactor(), scale.GetFactor());
    cairo_set_line_cap(context, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
}

Drawing::~Drawing() {
    cairo_destroy(context);
    cairo_surface_destroy(surface);
}

void Drawing::Fill(const Color& color) {
    cairo_set_source_rgba(context, color.red, color.green, color.blue, color.alpha);
    cairo_fill(context);
}

void Drawing::Stroke(const Color& color, double width) {
    cairo_set_source_rgba(context, color.red, color.green, color.blue, color.alpha);
    cairo_set_line_width(context, width);
    cairo_stroke(context);
}

void Drawing::AddPath(const std::string& path) {
    std::string spaced;
    // Spaces around the capitals let the stream split letters from numbers: "M1 2L3 4" is read as
    // " M 1 2 L 3 4". Each segment needs its own letter.
    for (const char c : path)
        spaced += c >= 'A' && c <= 'Z' ? std::string{' ', c, ' '} : std::string{c};
    std::istringstream input(spaced);
    char command = 0;
    double p[6];
    while (input >> command) {
        const int count = command == 'C' ? 6 : command == 'Z' ? 0 : 2;
        for (int i = 0; i < count; ++i)
            input >> p[i];
        switch (command) {
        case 'M': cairo_move_to(context, p[0], p[1]); break;
        case 'L': cairo_line_to(context, p[0], p[1]); break;
        case 'C': cairo_curve_to(context, p[0], p[1], p[2], p[3], p[4], p[5]); break;
        default: cairo_close_path(context);
        }
    }
}

void Drawing::AddBox(double x, double y, double width, double height, double radius) {
    if (radius <= 0) {
        cairo_rectangle(context, x, y, width, height);
        return;
    }
    constexpr double quarter = std::numbers::pi / 2;
    // Without a new sub-path, cairo would draw a line from the current point to the first arc.
    cairo_new_sub_path(context);
    // The arcs go clockwise from the top right corner, and cairo joins each to the one before with
    // a straight line, which makes the sides.
    cairo_arc(context, x + width - radius, y + radius, radius, -quarter, 0);
    cairo_arc(context, x + width - radius, y + height - radius, radius, 0, quarter);
    cairo_arc(context, x + radius, y + height - radius, radius, quarter, 2 * quarter);
    cairo_arc(context, x + radius, y + radius, radius, 2 * quarter, 3 * quarter);
    cairo_close_path(context);
}

void Drawing::AddCircle(double x, double y, double radius) {
    cairo_new_sub_path(context);
    cairo_arc(context, x, y, radius, 0, 2 * std::numbers::pi);
    cairo_close_path(context);
}

void Drawing::AddArc(double x, double y, double radius, double from, double to) {
    constexpr double degree = std::numbers::pi / 180;
    cairo_new_sub_path(context);
    cairo_arc(context, x, y, radius, from * degree, to * degree);
}

void Drawing::DrawBox(double x, double y, double width, double height, const Color* ground, double radius,
                      const Color* frame, double frameWidth) {
    if (ground) {
        AddBox(x, y, width, height, radius);
        Fill(*ground);
    }
    if (frame) {
        // A stroke lies half on each side of its path. With a frame of 1, the path moves in by
        // 0.5, so the frame covers 0 to 1 and stays inside the box.
        const double inset = frameWidth / 2;
        AddBox(x + inset, y + inset, width - frameWidth, height - frameWidth,
               radius > 0 ? radius - inset : 0);
        Stroke(*frame, frameWidth);
    }
}

bool Drawing::Write(const std::string& file) {
    return cairo_surface_write_to_png(surface, file.c_str()) == CAIRO_STATUS_SUCCESS;
}

} // namespace Pictures
