// The shapes and colours that all pictures of the editor share. Lengths are in points.
#pragma once

#include <cairo.h>

#include <string>

namespace Pictures {

struct Color {
    double red, green, blue, alpha = 1;

    static constexpr Color FromRGB(unsigned rgb, double alpha = 1) {
        return {(rgb >> 16 & 255) / 255., (rgb >> 8 & 255) / 255., (rgb & 255) / 255., alpha};
    }

    constexpr Color WithAlpha(double newAlpha) const { return {red, green, blue, newAlpha}; }

    // The other colour's share goes from 0 to 1.
    constexpr Color Mixed(const Color& other, double share) const {
        const auto mix = [share](double a, double b) { return a * (1 - share) + b * share; };
        return {mix(red, other.red), mix(green, other.green), mix(blue, other.blue), mix(alpha, other.alpha)};
    }
};

constexpr Color black = Color::FromRGB(0x13161A), panel = Color::FromRGB(0x171A1F),
                field = Color::FromRGB(0x0F1114), dark = Color::FromRGB(0x313A42),
                slate = Color::FromRGB(0x566068), steel = Color::FromRGB(0x74828C),
                silver = Color::FromRGB(0xA5ACB2), light = Color::FromRGB(0xEBEBEB),
                white = Color::FromRGB(0xFFFFFF), blue = Color::FromRGB(0x009CD0),
                purple = Color::FromRGB(0xAD3693), salmon = Color::FromRGB(0xEF5B5F),
                link = Color::FromRGB(0x09B2DE);

constexpr double iconStroke = 1.5;

class Drawing {
public:
    Drawing(int width, int height, int pictureScale);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    cairo_t* GetContext() const { return context; }

    int GetScale() const { return scale; }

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
    const int scale;
    cairo_surface_t* const surface;
    cairo_t* const context;
};

} // namespace Pictures
