// One sheet with everything that the 2D layer draws, at both scales.
#include "Platform/Graphics/Canvas.h"
#include "Platform/Graphics/Lottie.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

using namespace Platform::Graphics;

namespace {

// Both are multiples of 8, so the comparison at the end covers the sheet in 80 by 65 whole blocks
// and never reads past an edge.
constexpr int Width = 640, Height = 520;

// A Lottie animation of 60 frames with a single filled circle, 80 wide, in the middle of a 100 by
// 100 picture. None of its properties is animated, so the moment at which it is drawn doesn't
// change the result.
constexpr const char* Spinner =
    R"({"v":"5.5.2","fr":30,"ip":0,"op":60,"w":100,"h":100,"layers":[{"ty":4,"ip":0,"op":60,"st":0,"ks":
    {"o":{"a":0,"k":100},"r":{"a":0,"k":0},"p":{"a":0,"k":[50,50,0]},"a":{"a":0,"k":[0,0,0]},"s":{"a":0,"k":
    [100,100,100]}},"shapes":[{"ty":"gr","it":[{"ty":"el","p":{"a":0,"k":[0,0]},"s":{"a":0,"k":[80,80]}},{"ty":"fl",
    "c":{"a":0,"k":[0.1,0.7,0.9,1]},"o":{"a":0,"k":100}},{"ty":"tr","p":{"a":0,"k":[0,0]},"a":{"a":0,"k":[0,0]},"s":
    {"a":0,"k":[100,100]},"r":{"a":0,"k":0},"o":{"a":0,"k":100}}]}]}]})";

ImagePointer MakeButton() {
    std::vector<std::uint32_t> words(24 * 24);
    Canvas canvas({words.data(), 24, 24, 24});
    canvas.DrawRoundedRect({0, 0, 24, 24}, 8, {.color = 0xFF1BAED8, .antiAlias = true});
    // Covers all but a rim of 2 pixels. The radius is smaller by the same 2, which keeps the rim
    // equally wide around the corners.
    canvas.DrawRoundedRect({2, 2, 22, 22}, 6, {.color = 0xFF56606A, .antiAlias = true});
    return Image::Copy({words.data(), 24, 24, 24});
}

void DrawShapes(Canvas& canvas) {
    const Paint fill{.color = 0xFF1BAED8, .antiAlias = true};
    // One stroke is changed step by step below, and each setting lasts until it is set again, so
    // moving a call changes how it looks.
    Paint stroke{.color = 0xFFFFFFFF, .style = Paint::Style::Stroke, .antiAlias = true, .strokeWidth = 2};
    canvas.DrawRect({10, 10, 70, 50}, fill);
    canvas.DrawRoundedRect({80, 10, 140, 50}, 10, fill);
    canvas.DrawRoundedRect({150, 10, 210, 50}, {0, 5, 20, 40}, fill);
    canvas.DrawOval({220, 10, 280, 50}, fill);
    canvas.DrawRect({10, 60, 70, 100}, stroke);
    canvas.DrawRoundedRect({80, 60, 140, 100}, 10, stroke);
    canvas.DrawOval({150, 60, 210, 100}, stroke);
    stroke.strokeWidth = 0;
    canvas.DrawOval({220, 60, 280, 100}, stroke);

    Path wave;
    wave.MoveTo({300, 30});
    wave.CubicTo({320, -10}, {340, 70}, {360, 30});
    wave.LineTo({380, 10});
    wave.LineTo({385, 50});
    stroke.strokeWidth = 3;
    canvas.DrawPath(wave, stroke);
    stroke.dashes = {8, 4};
    // The first dash runs from x = 300 to 308 and the stroke covers y from 63.5 to 66.5. The test
    // reads the pixel at (305, 65) and expects pure white, so it must be adapted if this line or
    // its dashes move.
    canvas.DrawLine({300, 65}, {390, 65}, stroke);
    stroke.dashes = {};
    stroke.cap = Paint::Cap::Round;
    stroke.strokeWidth = 8;
    canvas.DrawLine({305, 80}, {385, 80}, stroke);
    // A point has no length, so its shape comes from the cap and the stroke width alone.
    canvas.DrawPoint({305, 95}, stroke);
    stroke.cap = Paint::Cap::Butt;
    canvas.DrawPoint({325, 95}, stroke);

    // The gradient begins 10 points inside the rectangle and ends 10 points before its right edge,
    // so the colours beyond both of its ends are drawn too.
    canvas.DrawRect({400, 10, 500, 50},
                    {.gradient = LinearGradient{{410, 0}, {490, 0}, {0xFFFF0000, 0xFF00FF00, 0xFF0000FF}}});
    // The first stop is at a quarter of the way from 60 to 100, so the fade begins at y = 70.
    canvas.DrawRoundedRect(
        {400, 60, 500, 100}, 12,
        {.color = 0x80000000,
         .antiAlias = true,
         .gradient = LinearGradient{{0, 60}, {0, 100}, {0xFFFFFFFF, 0x00FFFFFF}, {0.25F, 1}}});
    Path fillet;
    fillet.MoveTo({510, 10});
    fillet.LineTo({510, 50});
    // The circle has its centre at (550, 50) and a radius of 40, so the arc starts at (510, 50),
    // just where the line before it ended. It goes on to (550, 10), which leaves the corner
    // outside the circle as the filled area.
    fillet.AddArc({510, 10, 590, 90}, 180, 90);
    fillet.LineTo({510, 10});
    fillet.Close();
    canvas.DrawPath(fillet, fill);
    Path pie;
    pie.AddArc({560, 50, 620, 110}, 0, 270);
    // No line leads to the centre, so closing joins the ends of the arc, (590, 50) and (620, 80),
    // by a straight chord.
    pie.Close();
    canvas.DrawPath(pie, {.color = 0x80FFC040, .antiAlias = true});
}

void DrawPictures(Canvas& canvas) {
    const ImagePointer button = MakeButton();
    canvas.DrawImage(button, {10, 120});
    canvas.DrawImage(button, {0, 0, 12, 12}, {44, 120, 92, 168});
    // Borders of 8 match the button's corner radius, so the round corners lie outside the
    // stretched parts.
    canvas.DrawNinePatch(button, {8, 8, 16, 16}, {100, 120, 220, 160});
    canvas.DrawImage(button, {230, 120}, {.color = 0x80000000});
    canvas.DrawImage(button, {264, 120}, {.tint = Tint{1, 0.3F, 0.3F}});
    canvas.Save();
    // (320, 140) is the centre of the button drawn next, 12 points from each side, so it turns on
    // the spot.
    canvas.Rotate(30, {320, 140});
    canvas.DrawImage(button, {308, 128});
    canvas.Restore();
    canvas.Save();
    canvas.ClipRect({350, 120, 390, 150});
    // The circle covers the whole clip and shows as a green rectangle. The turned clip reaches
    // some 14 points from (370, 135) and fits inside the first, so Clear paints a dark diamond on
    // the green.
    canvas.DrawOval({340, 110, 400, 170}, {.color = 0xFF60C060, .antiAlias = true});
    canvas.Rotate(45, {370, 135});
    canvas.ClipRect({360, 125, 380, 145});
    canvas.Clear(0xFF202020);
    canvas.Restore();
    Lottie::Parse({reinterpret_cast<const std::uint8_t*>(Spinner), std::strlen(Spinner)})
        ->Draw(canvas, {400, 115, 460, 175}, 0.5);
}

void DrawTexts(Canvas& canvas) {
    const Paint white{.color = 0xFFEBEBEB};
    // The baseline moves down with each line: five at 22 points lead from 200 to 310, three more
    // to 376. A line added to a loop pushes down the ones below it, towards the turned and the
    // huge text, which have fixed places.
    float y = 200;
    for (const char* file : {"Regular", "Italic", "Bold", "Medium", "Thin"}) {
        const auto typeface =
            Typeface::FromFile(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-" + file + ".ttf");
        canvas.DrawText(std::string("Roboto ") + file + ", 12 points: Reverb Time 2.45 s", {10, y},
                        {typeface, 12}, white);
        canvas.DrawText("10 points WAVE", {330, y}, {typeface, 10}, white);
        canvas.DrawText("18 points", {430, y}, {typeface, 18}, white);
        y += 22;
    }
    for (const char* family : {"Arial", "Times New Roman", "Courier"}) {
        canvas.DrawText(family, {10, y}, {Typeface::FromName(family), 14}, white);
        canvas.DrawText(family, {150, y}, {Typeface::FromName(family, 700), 14}, white);
        canvas.DrawText(family, {300, y}, {Typeface::FromName(family, 400, true), 14}, white);
        y += 22;
    }
    for (const char* text : {"한국어 잔향", "混響時間"}) {
        const Font font{Typeface::FromCharacters(text, "Arial"), 18};
        canvas.DrawText(text, {10, y}, font, white);
        // The same x means the left end, the middle or the right end of the text, depending on the
        // alignment.
        canvas.DrawText(text, {320, y}, font, white, Canvas::Align::Centre);
        canvas.DrawText(text, {620, y}, font, white, Canvas::Align::Right);
        y += 26;
    }
    canvas.Save();
    // Turns around the start of the baseline, so the text begins at (10, 500) and rises to the
    // right.
    canvas.Rotate(-10, {10, 500});
    canvas.DrawText("Turned text", {10, 500}, {Typeface::FromName("Arial"), 18}, white);
    canvas.Restore();
    canvas.DrawText("Huge", {200, 505}, {Typeface::FromName("Arial"), 80}, {.color = 0x60FFFFFF});
}

} // namespace

TEST(GraphicsSheet, LooksTheSameAtBothScales) {
    std::vector<std::uint32_t> pictures[2];
    for (const int scale : {1, 2}) {
        auto& words = pictures[scale - 1];
        words.assign(std::size_t(Width) * Height * scale * scale, 0xFF2A2E33);
        const Pixels pixels{words.data(), Width * scale, Height * scale, Width * scale};
        Canvas canvas(pixels);
        // All coordinates above are in points, so the same calls fill a picture twice as wide and
        // high.
        canvas.Scale(static_cast<float>(scale), static_cast<float>(scale));
        DrawShapes(canvas);
        DrawPictures(canvas);
        DrawTexts(canvas);
        TestSupport::WritePicture("graphics-" + std::to_string(scale),
                                  {words.data(), pixels.width, pixels.height, pixels.stride});
    }

    // Over blocks of 8 points, the brightness of both is alike.
    const auto sum = [&](int scale, int left, int top) {
        // Adds up the green channel alone as a measure of brightness. Dividing by the pixel count,
        // 64 at scale 1 and 256 at scale 2, makes both blocks comparable.
        double total = 0;
        for (int y = top * scale; y < (top + 8) * scale; ++y)
            for (int x = left * scale; x < (left + 8) * scale; ++x)
                total += pictures[scale - 1][std::size_t(y) * Width * scale + x] >> 8 & 255;
        return total / (64 * scale * scale);
    };
    // The largest difference counts, not the mean, so a shape missing from a single block can't be
    // hidden by the others.
    double worst = 0;
    for (int y = 0; y < Height; y += 8)
        for (int x = 0; x < Width; x += 8)
            worst = std::max(worst, std::abs(sum(1, x, y) - sum(2, x, y)));
    EXPECT_LT(worst, 24);

    // A dash is too fine to matter in a block.
    for (const int scale : {1, 2})
        EXPECT_EQ(pictures[scale - 1][std::size_t(65 * scale) * Width * scale + 305 * scale], 0xFFFFFFFF);
}
