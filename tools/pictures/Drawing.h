// The shapes and colours that all pictures of the editor share. Lengths are in points.
#pragma once

#include "Platform/Window/QuarterScale.h"
#include "Product/Views/Palette.h"

#include <cairo.h>

#include <string>

namespace Pictures {

using namespace OrvelReverb::UIStyle;

// For icons that take their colour from the editor.
constexpr Color White = Color::FromRGB(0xFFFFFF);

// The other colour's share goes from 0 to 1.
constexpr Color Mix(const Color& color, const Color& other, float share) {
    const auto mix = [share](float a, float b) { return a * (1 - share) + b * share; };
    return {mix(color.red, other.red), mix(color.green, other.green), mix(color.blue, other.blue),
            mix(color.alpha, other.alpha)};
}

constexpr double iconStroke = 1.5;

class Drawing {
public:
    Drawing(int width, int height, Platform::QuarterScale pictureScale);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    cairo_t* GetContext() const { return context; }

    Platform::QuarterScale GetScale() const { return scale; }

    void Fill(const Color& color);
    void Stroke(const Color& color, double width = iconStroke);

    // Paths.
    void AddPath(const std::string& path); // of M, L, C and Z
    void AddBox(double x, double y, double width, double height, double radius = 0);
    void AddCircle(double x, double y, double radius);
    // In degrees, clockwise from three o'clock.
    void AddArc(double x, double y, double radius, double from, double to);

    // With a frame that lies inside.
    void DrawBox(double x, double y, double width, double height, const Color* ground, double radius = 0,
                 const Color* frame = nullptr, double frameWidth = 1);

    // False when the file could not be written.
    bool Write(const std::string& file);

private:
    const Platform::QuarterScale scale;
    cairo_surface_t* const surface;
    cairo_t* const context;
};

} // namespace Pictures
