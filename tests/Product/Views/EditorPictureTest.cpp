/*
 * Renders the editor into memory and compares it with stored pictures, or with itself when silent.
 * The comparison goes tile by tile and allows small shifts in brightness, more of them where a
 * tile has strong contrast. Neighbouring tiles that differ are joined, so that a failure names
 * places rather than single tiles. When a picture differs, the new one is written out for a person
 * to compare. Geometry is in points throughout and becomes pixels only where pixels are read.
 */
#include "snapshot/EditorPicture.h"

#include "Platform/Graphics/Image.h"
#include "Platform/Window/Geometry.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/File.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iostream>
#include <vector>

namespace OrvelReverb {
namespace {

using Platform::Rect, Platform::Graphics::ConstPixels;

constexpr int scale = 2, tileSize = 8; // points
// Where the README's picture shows the spectrum of its music. Other pictures show none.
constexpr Rect spectrum{0, 488, 788, 56};

// Sums up one colour channel of a tile: its average, and the distance between its darkest and
// brightest pixel, both on the scale of 0 to 255.
struct Tone {
    float mean, contrast;
};

// The tile must not be empty, as the sum is divided by its area, and must lie within the picture.
Tone Measure(const ConstPixels& picture, const Rect& tile, int channel) {
    unsigned sum = 0, darkest = 255, brightest = 0;
    for (int y = tile.y * scale; y < (tile.y + tile.height) * scale; ++y)
        for (int x = tile.x * scale; x < (tile.x + tile.width) * scale; ++x) {
            // Multiplication binds tighter than the shift, and the shift tighter than the mask:
            // channel 1 of 0x11223344 is 0x33.
            const unsigned value = picture.GetRow(y)[x] >> 8 * channel & 0xFF;
            sum += value;
            darkest = std::min(darkest, value);
            brightest = std::max(brightest, value);
        }
    // Counts pixels, not points: a full tile has 8 x 8 x 2 x 2 = 256 of them, and one cut to 8 x 6
    // points has 192.
    return {float(sum) / float(tile.width * tile.height * scale * scale), float(brightest - darkest)};
}

// Other versions of the drawing libraries smooth edges differently. This moves the mean by less than a
// thirtieth of the contrast, even where letters are hinted.
bool AreAlike(const ConstPixels& one, const ConstPixels& other, const Rect& tile) {
    // The highest byte of a pixel is left out.
    return std::ranges::all_of(std::array{0, 1, 2}, [&](int channel) {
        const Tone a = Measure(one, tile, channel), b = Measure(other, tile, channel);
        // Plain tiles may differ by 2, and tiles with a contrast of 160 by 2 + 5 = 7. The larger
        // contrast counts, so the order of the pictures does not matter.
        return std::abs(a.mean - b.mean) <= 2 + std::max(a.contrast, b.contrast) / 32;
    });
}

// Where the pictures differ, in points. Tiles that are close together are one place.
std::vector<Rect> FindDifferences(const ConstPixels& one, const ConstPixels& other) {
    const Rect whole{0, 0, one.width / scale, one.height / scale};
    // Tiles of pictures with different sizes cannot be paired, and reading them could leave the
    // smaller picture.
    if (one.width != other.width || one.height != other.height)
        return {whole};
    std::vector<Rect> places;
    for (int y = 0; y < whole.height; y += tileSize)
        for (int x = 0; x < whole.width; x += tileSize) {
            // Cuts the tiles at the right and lower edge to what the picture holds.
            const Rect tile = whole.Intersect({x, y, tileSize, tileSize});
            // The spectrum reaches from 488 to 544, both multiples of 8, so this skips exactly
            // seven rows of tiles.
            if (!tile.Intersect(spectrum).IsEmpty() || AreAlike(one, other, tile))
                continue;
            // Reaches two tiles to each side. On one row, a tile at x = 40 looks from 24 to 64: it
            // joins a place that is a tile at 24, but not one at 16, which ends where the search
            // begins.
            const Rect around{x - 2 * tileSize, y - 2 * tileSize, 5 * tileSize, 5 * tileSize};
            const auto place = std::ranges::find_if(
                places, [&around](const Rect& known) { return !known.Intersect(around).IsEmpty(); });
            if (place == places.end())
                places.push_back(tile);
            else
                *place = place->Unite(tile);
        }
    return places;
}

Platform::MemoryView::Picture Draw(Tools::EditorState state, int milliseconds) {
    // The path has to be in the settings before the editor is drawn, so that it is there to be
    // read.
    Util::ConfigFile settings("com.quellmark.VYHL");
    settings.SetString("InstallPath", FACTORY_FOLDER);
    auto picture = Tools::DrawEditor(REVERB_BUNDLE "/", state, milliseconds);
    settings.SetString("InstallPath", "");
    return picture;
}

void CompareWith(const std::string& folder, const std::string& name, Tools::EditorState state) {
    const std::string picture = SOURCE_FOLDER + folder + name + ".png";
    const auto file = Util::File::ReadWholeFile(FilePath(String(picture)));
    // A failed assertion leaves only this function, which must return void for that.
    ASSERT_TRUE(file);
    const auto expected = Platform::Graphics::Image::Decode(file.GetValue());
    ASSERT_TRUE(expected);
    const auto shown = Draw(state, 0);

    const auto places =
        FindDifferences({shown.pixels.data(), shown.width, shown.height, shown.width}, expected->GetPixels());
    if (places.empty())
        return;
    // These failures do not end the function, so all places are reported and the new picture is
    // still written.
    for (const auto& [x, y, width, height] : places)
        ADD_FAILURE() << "The editor looks different at " << x << ", " << y << ", on " << width << " x "
                      << height << " points";
    const std::string newPicture = TestSupport::GetPictureFile(name);
    EXPECT_TRUE(Tools::Write(shown, newPicture.c_str()));
    std::cout << "Compare " << newPicture << " with " << picture
              << ". If it looks right, retake that picture, as CONTRIBUTING.md describes.\n";
}

TEST(EditorPictureTest, TheEditorLooksAsInTheReadme) {
    CompareWith("docs/", "editor", Tools::EditorState::Preset);
}

TEST(EditorPictureTest, WhatIsOffLooksAsBefore) {
    CompareWith("tests/Product/Views/", "PartsOff", Tools::EditorState::PartsOff);
}

// Spectra move in real time, and a fast computer renders short music before they have risen.
TEST(EditorPictureTest, TheEqualiserShowsTheSpectrumOfMusic) {
    const auto silent = Draw(Tools::EditorState::Preset, 0);
    constexpr int bottom = spectrum.y + spectrum.height;
    // Starting at the bottom means that no line has been found yet.
    int bass = bottom, treble = bottom; // where the line is at 200 Hz and 6 kHz, in points
    // Tries 1, 2, 4, 8 and 16 seconds of music, and stops at the first that raises the treble.
    for (int milliseconds = 1000; milliseconds <= 16000 && treble == bottom; milliseconds *= 2) {
        const auto playing = Draw(Tools::EditorState::Preset, milliseconds);
        // Goes down a column until a pixel differs from the silent picture. If none does, the
        // result is the bottom, which keeps the loop going.
        const auto findLine = [&](int x) {
            int y = spectrum.y * scale;
            while (y < bottom * scale && playing.GetPixel(x * scale, y) == silent.GetPixel(x * scale, y))
                ++y;
            return y / scale;
        };
        bass = findLine(200);
        treble = findLine(620);
    }
    EXPECT_LT(treble, bottom);
    // Smaller values are higher up, so the bass must stand at least 6 points above the treble.
    EXPECT_LT(bass, treble - 5);
}

} // namespace
} // namespace OrvelReverb
