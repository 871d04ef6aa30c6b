// Draws the editor's pictures at build time: pictures ICONS FONT FOLDER [SHEET]
// Each becomes NAME.png and, for screens with twice the pixels, NAME@2x.png.
#include "Artwork.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

namespace {

using Pictures::Drawing;
using Pictures::Picture;

void WritePicture(const Picture& picture, const std::filesystem::path& folder) {
    for (const int scale : {1, 2}) {
        if (scale > 1 && picture.isOnlyPlain)
            break;
        const auto file = folder / (picture.name + (scale == 1 ? ".png" : "@2x.png"));
        std::filesystem::create_directories(file.parent_path());
        Drawing drawing(picture.width, picture.height, scale);
        picture.draw(drawing);
        if (!drawing.Write(file))
            throw std::runtime_error(file.string() + " could not be written");
    }
}

// All pictures on the editor's ground, to judge them together.
void WriteSheet(const std::vector<Picture>& pictures, const std::string& file) {
    constexpr int width = 1200, gap = 16, largest = 300;
    Drawing sheet(width, 2200, 2);
    sheet.DrawBox(0, 0, width, 2200, &Pictures::NearBlack);
    int x = gap, y = gap, rowHeight = 0;
    for (const Picture& picture : pictures) {
        const double shrink = std::min(1., double(largest) / std::max(picture.width, picture.height));
        const int shownWidth = int(picture.width * shrink), shownHeight = int(picture.height * shrink);
        if (x + shownWidth + gap > width) {
            x = gap;
            y += rowHeight + gap;
            rowHeight = 0;
        }
        cairo_t* const context = sheet.GetContext();
        cairo_save(context);
        cairo_translate(context, x, y);
        cairo_scale(context, shrink, shrink);
        cairo_rectangle(context, 0, 0, picture.width, picture.height);
        cairo_clip(context);
        picture.draw(sheet);
        cairo_restore(context);
        x += shownWidth + gap;
        rowHeight = std::max(rowHeight, shownHeight);
    }
    if (!sheet.Write(file))
        throw std::runtime_error(file + " could not be written");
}

} // namespace

int main(int count, char** arguments) try {
    if (count < 4 || count > 5) {
        std::fprintf(stderr, "Usage: %s ICONS FONT FOLDER [SHEET]\n", arguments[0]);
        return 2;
    }
    const auto icons = Pictures::ReadIcons(arguments[1]);
    std::vector<Picture> pictures;
    for (const auto& icon : icons)
        pictures.push_back(
            {icon.name, icon.width, icon.height, [&icon](Drawing& to) { icon.Draw(to); }, false});
    for (auto& picture : Pictures::MakeArtwork(icons, arguments[2]))
        pictures.push_back(std::move(picture));
    for (const Picture& picture : pictures)
        WritePicture(picture, arguments[3]);
    if (count == 5)
        WriteSheet(pictures, arguments[4]);
    return 0;
} catch (const std::exception& error) {

    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
