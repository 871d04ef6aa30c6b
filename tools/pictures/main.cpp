// Draws the editor's pictures at build time: pictures ICONS FONT FOLDER [SHEET]
// Each becomes NAME.png and, in most cases, NAME@2x.png for screens with twice the pixels. Some become one
// for every scale.
#include "Artwork.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sstream>
#include <stdexcept>

namespace {

using Pictures::Drawing;
using Pictures::Picture;
using Platform::QuarterScale;

// Scales are counted in quarters, so 4 is a factor of 1 and 8 a factor of 2.
constexpr QuarterScale plain(4), twice(8);

bool IsNeeded(const Picture& picture, QuarterScale scale) {
    // The plain size is written for all pictures, the double size unless the editor scales the
    // picture itself, and the other scales only on request.
    return scale == plain || picture.isForEachScale || (scale == twice && !picture.isOnlyPlain);
}

void WritePicture(const Picture& picture, const std::filesystem::path& folder) {
    for (int quarters = QuarterScale::smallest; quarters <= QuarterScale::largest; ++quarters) {
        const QuarterScale scale(quarters);
        if (!IsNeeded(picture, scale))
            continue;
        std::ostringstream name;
        name << picture.name;
        // The plain picture has no suffix. The stream leaves out trailing zeros, so 8 quarters
        // give "@2x" and 5 would give "@1.25x".
        if (scale != plain)
            name << '@' << scale.GetFactor() << 'x';
        const auto file = folder / (name.str() + ".png");
        // A picture's name may contain folders, which have to exist before cairo can write there.
        std::filesystem::create_directories(file.parent_path());
        Drawing drawing(picture.width, picture.height, scale);
        picture.draw(drawing);
        if (!drawing.Write(file))
            throw std::runtime_error(file.string() + " could not be written");
    }
}

// All pictures on the editor's background, to judge them together.
void WriteSheet(const std::vector<Picture>& pictures, const std::string& file) {
    constexpr int width = 1200, gap = 16, largest = 300;
    Drawing sheet(width, 2200, twice);
    sheet.DrawBox(0, 0, width, 2200, &Pictures::NearBlack);
    int x = gap, y = gap, rowHeight = 0;
    for (const Picture& picture : pictures) {
        // Shrinks large pictures but never enlarges small ones: 600 by 200 gets 0.5 and is shown
        // as 300 by 100.
        const double shrink = std::min(1., double(largest) / std::max(picture.width, picture.height));
        const int shownWidth = int(picture.width * shrink), shownHeight = int(picture.height * shrink);
        // Starts a new row when the picture and its right margin don't fit: at x = 900, a width of
        // 300 needs 1216 of the 1200 points.
        if (x + shownWidth + gap > width) {
            x = gap;
            y += rowHeight + gap;
            rowHeight = 0;
        }
        cairo_t* const context = sheet.GetContext();
        // Saving and restoring keeps this picture's offset, shrinking and clip from adding up with
        // those of the next.
        cairo_save(context);
        cairo_translate(context, x, y);
        cairo_scale(context, shrink, shrink);
        // The clip keeps a picture from painting over its neighbours, and it also clears the
        // rectangle from the path, so that the picture's first shape doesn't include it.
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
    // The function keeps a reference to the icon, so the icons must stay in place for as long as
    // the pictures are drawn.
    for (const auto& icon : icons)
        pictures.push_back({icon.name, icon.width, icon.height, [&icon](Drawing& to) { icon.Draw(to); },
                            false, icon.isForEachScale});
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
