/*
 * Reads the icon list line by line and paints the icons that result. A line that starts with a
 * space adds a shape to the icon above it, other lines start a new icon, and empty lines and those
 * with # are skipped. Reading stops with an exception at the first line that doesn't fit.
 */
#include "IconTable.h"

#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace Pictures {

namespace {

const std::map<std::string, Color> colors{{"white", White}, {"light", Light}, {"silver", Silver},
                                          {"steel", Steel}, {"slate", Slate}, {"link", Link}};

} // namespace

void Icon::Draw(Drawing& drawing, const Color& inColor) const {
    // The order in the list counts, as later shapes cover earlier ones. A tile ignores the icon's
    // colour.
    for (const auto& [kind, path] : shapes) {
        drawing.AddPath(path);
        if (kind == "line")
            drawing.Stroke(inColor);
        else
            drawing.Fill(kind == "tile" ? DarkGrey : inColor);
    }
}

std::vector<Icon> ReadIcons(const std::string& file) {
    std::ifstream input(file);
    std::vector<Icon> icons;
    std::string line;
    for (int number = 1; std::getline(input, line); ++number) {
        if (line.empty() || line.front() == '#')
            continue;
        std::istringstream words(line);
        bool ok = true;
        if (line.front() == ' ') {
            Icon::Shape shape;
            words >> shape.kind;
            std::getline(words, shape.path);
            ok = !icons.empty() && (shape.kind == "line" || shape.kind == "fill" || shape.kind == "tile");
            if (ok)
                icons.back().shapes.push_back(shape);
        } else {
            Icon icon;
            std::string color, word, mark;
            char separator = 0;
            std::getline(words, icon.name, '|');
            icon.name.erase(icon.name.find_last_not_of(' ') + 1);
            // Takes a line such as "gear | 24 x 24 white", where the name ends at the bar.
            words >> icon.width >> separator >> icon.height >> separator >> color;
            const auto known = colors.find(color);
            // Has to be checked before the loop below, which ends only when the stream fails.
            ok = words && known != colors.end();
            // Joining the words again evens out the spaces between them, so "|   scales" also
            // matches.
            while (words >> word)
                mark += ' ' + word;
            icon.isForEachScale = mark == " | scales";
            ok = ok && (icon.isForEachScale || mark.empty());
            if (ok) {
                icon.color = known->second;
                icons.push_back(std::move(icon));
            }
        }
        if (!ok)
            throw std::runtime_error(file + ":" + std::to_string(number) + ": not understood");
    }
    if (icons.empty())
        throw std::runtime_error(file + ": no icons");
    return icons;
}

} // namespace Pictures
