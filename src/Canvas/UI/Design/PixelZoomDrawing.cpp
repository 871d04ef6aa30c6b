// What the loupe shows: magnified pixels, grids, the measured rectangle and the colour in its corner.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/PixelZoom.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

// Alpha is in the top byte, so black also serves as a mask that makes a colour opaque.
constexpr unsigned black = 0xFF000000, white = 0xFFFFFFFF, ground = 0xFFEEEEEE;

// A buffer 800 pixels wide with a scale of 2 covers 400 points. Fractions are cut off.
Size GetSizeInPoints(const Native::DIBSection& pixels) {
    return {static_cast<int>(static_cast<float>(pixels.GetWidth()) / pixels.GetScale()),
            static_cast<int>(static_cast<float>(pixels.GetHeight()) / pixels.GetScale())};
}

// Takes points of the frame: with a scale of 2, x = 10 reads column 20. Positions outside get the
// nearest edge pixel. The buffer mustn't be empty, or the upper limit would fall below 0;
// GetSampledPixels sees to that.
std::uint32_t ReadPixel(const Native::DIBSection& pixels, float x, float y) {
    const int column = std::clamp(static_cast<int>(x * pixels.GetScale()), 0, pixels.GetWidth() - 1);
    const int row = std::clamp(static_cast<int>(y * pixels.GetScale()), 0, pixels.GetHeight() - 1);
    return pixels.GetRow(row)[column];
}

} // namespace

void PixelZoom::Draw(DrawContext& context) {
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, ground, 255);
    const auto pixels = GetSampledPixels();
    if (!pixels)
        return;
    // While frozen, the geometry gets no mouse position. Otherwise the position is asked for
    // relative to the sampled frame, which exists because GetSampledPixels returned its pixels.
    const auto mouse =
        freeze.GetValue()
            ? std::nullopt
            : std::optional(Native::GetPlatformSupportFactory().GetMousePosition(*sampledFrame.Get()));
    // Must come before the drawing below, which takes its areas from the geometry. The mouse
    // handlers too work with what the last update left there.
    if (!geometry.Update(GetClientRect().GetSize(), GetSizeInPoints(*pixels), GetZoom(), mouse)) {
        DrawHint(context);
        return;
    }
    const Point corner = geometry.GetMeasured().GetPosition();
    // Kept in a member because the readout and the colour menu use it after this.
    readColor = ReadPixel(*pixels, static_cast<float>(corner.m_x), static_cast<float>(corner.m_y));
    if (drawCircles)
        DrawCircles(context, *pixels);
    else
        DrawPixels(context, *pixels);
    // The grids go over the pixels and the measured outline over the grids, so the outline stays
    // visible.
    DrawGrids(context);
    DrawMeasured(context);
    DrawReadout(context);
    Window::Draw(context);
}

void PixelZoom::DrawHint(DrawContext& context) const {
    const Font* font = GetFrame()->GetCanvas()->GetFont();
    if (!font)
        return;
    // The two lines are centred 7 points above and below the middle, which puts them 14 apart.
    for (const auto& [text, offset] :
         {std::pair("Make this window larger to", -7), {"use the Pixel Zoom tool.", 7}})
        context.DrawStringAligned(*font, GetClientRect().Moved({0, offset}), {}, text, black, 255, 1, 1);
}

// Fills a bitmap as fine as the target's own pixels by looking up the nearest source pixel for
// each of them, without blending, and then draws it in one go.
void PixelZoom::DrawPixels(DrawContext& context, const Native::DIBSection& pixels) const {
    const Rect& area = geometry.GetSourceArea();
    const Rect& view = geometry.GetViewRect();
    const float scale = context.GetScaleFactor();
    const auto magnified = DIBits::Create(view.GetSize().Scaled(scale));
    magnified->scale = scale;
    // Points of the frame per target pixel: a zoom of 8 and a scale of 2 give 1/16.
    const float step = 1 / (static_cast<float>(geometry.GetZoom()) * scale);
    // Samples at the middle of the target pixel, away from the borders between source pixels. With
    // that step, a start of 100 and a source scale of 2, pixel 0 lies at 100.03 and reads column
    // 200, while pixel 8 lies at 100.53 and reads 201. An area reaching past the buffer repeats
    // its edge.
    const auto find = [&](int start, int pixel, int count) {
        const float point = static_cast<float>(start) + (static_cast<float>(pixel) + 0.5f) * step;
        return std::clamp(static_cast<int>(point * pixels.GetScale()), 0, count - 1);
    };
    // The columns are the same for every row, so they are worked out once.
    std::vector<int> columns(static_cast<std::size_t>(magnified->width));
    for (int x = 0; x < magnified->width; ++x)
        columns[static_cast<std::size_t>(x)] = find(area.left, x, pixels.GetWidth());
    for (int y = 0; y < magnified->height; ++y) {
        const std::uint32_t* source = pixels.GetRow(find(area.top, y, pixels.GetHeight()));
        std::ranges::transform(columns, magnified->GetRow(y),
                               [source](int column) { return source[column]; });
    }
    context.DrawBitmap(*magnified, Rect::At({}, view.GetSize()), view.GetPosition(), 255);
}

void PixelZoom::DrawCircles(DrawContext& context, const Native::DIBSection& pixels) const {
    const AGGInlineRenderer renderer(&context);
    if (!renderer.GetHelper())
        return;
    const Rect& area = geometry.GetSourceArea();
    const Point start = geometry.GetViewRect().GetPosition();
    const int zoom = geometry.GetZoom();
    // One circle stands for one point of the frame, so a buffer with a scale of 2 has just one of
    // the point's pixels read.
    for (int x = 0; x < area.GetWidth(); ++x)
        for (int y = 0; y < area.GetHeight(); ++y) {
            // With a zoom of 8 and an origin of 5, cell 2 has its centre at 5 + 16 + 4 + 0.5 =
            // 25.5. The radius is then 3.5.
            const auto toCentre = [zoom](int origin, int cell) {
                return static_cast<float>(origin + zoom * cell + zoom / 2) + 0.5f;
            };
            renderer->FillCircle(
                toCentre(start.m_x, x), toCentre(start.m_y, y), static_cast<float>(zoom) / 2 - 0.5f,
                ReadPixel(pixels, static_cast<float>(area.left + x), static_cast<float>(area.top + y)) |
                    black);
        }
}

void PixelZoom::DrawGrids(DrawContext& context) const {
    const Rect& view = geometry.GetViewRect();
    const int width = view.GetWidth(), height = view.GetHeight(), zoom = geometry.GetZoom();
    // Kept as a number because it also lengthens the design grids' lines below.
    const int pixelGrid = showPixelGrid.GetValue() ? 1 : 0;
    if (pixelGrid) {
        // The end is included, so a closing line is drawn just past the last cell: a width of 320
        // and a zoom of 8 give 41 lines.
        for (int x = 0; x <= width; x += zoom)
            context.DrawRect({view.left + x, view.left + x, view.top, view.top + height}, ShapeStyle::Filled,
                             black, 255);
        for (int y = 0; y <= height; y += zoom)
            context.DrawRect({view.left, view.left + width, view.top + y, view.top + y}, ShapeStyle::Filled,
                             black, 255);
    }
    constexpr int overhang = 2;
    const auto opacity = static_cast<std::uint8_t>(gridOpacity.GetValue());
    for (std::size_t number = 0; number < GridCount; ++number) {
        const Grid& grid = *grids[number];
        if (!grid.isShown.GetValue())
            continue;
        // A size of 10 at a zoom of 8 puts a line every 80 points. The lower limit of 1 keeps the
        // step above 0, without which the loops wouldn't end.
        const int stepX = zoom * std::max(1, static_cast<int>(grid.width.GetValue()));
        const int stepY = zoom * std::max(1, static_cast<int>(grid.height.GetValue()));
        // Lines stick out by 2 at both ends. For a view from 5 with a height of 320 they run from
        // 3 to 326, or to 327 when the pixel grid adds its closing line.
        for (int x = 0; x <= width; x += stepX)
            context.DrawRect({view.left + x, view.left + x, view.top - overhang,
                              view.top + height + overhang - 1 + pixelGrid},
                             ShapeStyle::Filled, GridColors[number], opacity);
        for (int y = 0; y <= height; y += stepY)
            context.DrawRect({view.left - overhang, view.left + width + overhang - 1 + pixelGrid,
                              view.top + y, view.top + y},
                             ShapeStyle::Filled, GridColors[number], opacity);
    }
}

void PixelZoom::DrawMeasured(DrawContext& context) const {
    constexpr int labelHeight = 13, margin = 2;
    Rect outline = geometry.GetOutline();
    // The pixel grid's closing line lies one further to the right and below, and the outline grows
    // to take it in.
    if (showPixelGrid.GetValue()) {
        ++outline.right;
        ++outline.bottom;
    }
    context.DrawRect(outline, ShapeStyle::Outline, white, 255);
    // A black frame around the white one keeps the outline visible on light and dark pixels.
    context.DrawRect(outline.Inset(-1), ShapeStyle::Outline, black, 255);
    const Rect measured = geometry.GetMeasured();
    const Font* font = GetFrame()->GetCanvas()->GetFont();
    // A single point needs no size label.
    if (measured.GetSize() == Size{1, 1} || !font)
        return;
    const String text = String("%1 x %1")
                            .Arg(String::FromInt(measured.GetWidth()))
                            .Arg(String::FromInt(measured.GetHeight()));
    const int width = font->GetStringWidth(text, context.GetScaleFactor()) + 2 * margin;
    // Centres the label below the outline: a left edge of 100, an outline width of 40 and a label
    // width of 30 give 105, so both have their middle at 120.
    const Rect label = Rect::At(outline.left - width / 2 + outline.GetWidth() / 2, outline.bottom + margin,
                                width, labelHeight);
    context.DrawRect(label, ShapeStyle::Filled, black, 0x88);
    context.DrawString(*font, label.GetPosition() + Point{margin, 0}, text, white, 255);
}

void PixelZoom::DrawReadout(DrawContext& context) const {
    const Font* font = GetFrame()->GetCanvas()->GetFont();
    if (!font)
        return;
    // Has to equal colorLine in PixelZoom.cpp, or a right click on the readout would miss the area
    // that opens the colour menu.
    const int top = GetHeight() - 222;
    context.DrawRect({6, 19, top + 1, top + 14}, ShapeStyle::Filled, readColor, 255);
    context.DrawRect({5, 20, top, top + 15}, ShapeStyle::Outline, black, 255);
    String hexadecimal("0x%1 0x%1 0x%1"), decimal("(%1 %1 %1)");
    // Red comes first. Each Arg call fills one placeholder, so 0xFF102030 gives "0x10 0x20 0x30"
    // and "(16 32 48)".
    for (const unsigned shift : {16u, 8u, 0u}) {
        const unsigned channel = readColor >> shift & 0xFF;
        hexadecimal = hexadecimal.Arg(String::FromUnsigned(channel, 16, 2));
        decimal = decimal.Arg(String::FromUnsigned(channel));
    }
    // In points of the frame, not in pixels of its buffer.
    const Point corner = geometry.GetMeasured().GetPosition();
    context.DrawString(*font, {25, top}, hexadecimal, black, 255);
    context.DrawString(*font, {130, top}, decimal, black, 255);
    context.DrawString(
        *font, {5, top + 17},
        String("Pos in frame: (%1, %1)").Arg(String::FromInt(corner.m_x)).Arg(String::FromInt(corner.m_y)),
        black, 255);
}

} // namespace UI
