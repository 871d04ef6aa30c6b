// The plain icons, read from icons.txt.
#pragma once

#include "Drawing.h"

#include <string>
#include <vector>

namespace Pictures {

struct Icon {
    struct Shape {
        std::string kind; // line, fill or tile
        std::string path;
    };

    std::string name;
    int width = 0;
    int height = 0;
    Color color{};
    bool isForEachScale = false;
    std::vector<Shape> shapes;

    void Draw(Drawing& drawing) const { Draw(drawing, color); }

    void Draw(Drawing& drawing, const Color& inColor) const;
};

// Throws a std::runtime_error that names the line it can't read.
std::vector<Icon> ReadIcons(const std::string& file);

} // namespace Pictures
