/*
 * Turns drawing in points into operations on one pixel buffer. Typically an operation adds the
 * origin, converts to device pixels and hands the buffer with the device clip rectangle to Raster
 * or Blit. Shapes that need smoothing or scaling can go to the AGG renderer instead, which gets
 * the context itself, and text goes to the font. Drawing needs a buffer, which SetSize or
 * ResizePixelBuffer makes, but only SetSize also sets the size that clip rectangles are cut to.
 */
#include "Canvas/UI/Graphics/MemoryDrawContext.h"

#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/HotDraw.h"
#include "Canvas/UI/Graphics/PixelMath.h"
#include "Canvas/UI/Graphics/Raster.h"
#include "Canvas/UI/Graphics/Stretch.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/Text/Font.h"

#include <algorithm>
#include <array>

namespace UI {

namespace {

// For calls that get the opacity as an argument of its own.
constexpr std::uint32_t MakeOpaque(std::uint32_t colour) { return colour | Blit::Opaque; }

// For the AGG renderer, which gets the opacity within the colour: 0x00FF0000 at 128 becomes
// 0x80FF0000.
constexpr std::uint32_t WithAlpha(std::uint32_t colour, std::uint8_t opacity) {
    return (colour & ~Blit::Opaque) | static_cast<std::uint32_t>(opacity) << 24;
}

// Right and bottom are inclusive. Nothing is clipped here, so the caller has to cut the rectangle
// to the target first.
void BlendRect(Blit::PixelTarget target, const Rect& rect, std::uint32_t colour, std::uint8_t opacity) {
    for (int y = rect.top; y <= rect.bottom; ++y)
        for (int x = rect.left; x <= rect.right; ++x) {
            std::uint32_t& pixel = *target.At(x, y);
            pixel = Blit::Blend(colour, pixel, opacity, target.premultiplied);
        }
}

// Falls back to the bitmap for scale 1, which DrawBitmap then stretches if the context has another
// scale. The result may still be null.
std::shared_ptr<DIBits> FindBitmap(Image& image, float scale) {
    const auto bitmap = image.GetBitmapForScale(scale);
    return bitmap ? bitmap : image.GetBitmapForScale(1);
}

} // namespace

BaseMemoryDrawContext::~BaseMemoryDrawContext() = default;

void BaseMemoryDrawContext::SetSize(Size newSize, float scale) {
    // The device size alone doesn't tell: 100 points at scale 2 and 200 at scale 1 both give 200
    // pixels, but need buffers of different scale.
    if (!buffer || buffer->GetSize() != newSize.Scaled(scale) || buffer->GetScale() != scale)
        ResizePixelBuffer(newSize, scale);
    // Set even if the buffer stays, because EndDrawing has emptied the size and every new clip
    // rectangle is cut to it.
    size = newSize;
    clip = Rect::At({}, size);
}

// Size and clip rectangle stay as they were. GetDeviceClipRect cuts to the new buffer, so a
// smaller one still bounds the operations that use it.
void BaseMemoryDrawContext::ResizePixelBuffer(Size newSize, float scale) {
    auto newBuffer = std::make_shared<Native::DIBSection>();
    newBuffer->Create(newSize.Scaled(scale), scale);
    // The setting belongs to the context and has to be carried over to each new buffer.
    newBuffer->SetPremultiplied(premultiplied);
    if (newBuffer->HasPixels())
        std::fill_n(newBuffer->GetPixels(), newBuffer->GetStride() * newBuffer->GetHeight(), Blit::Opaque);
    renderHelper.reset(); // points at the old pixels
    // Whoever got the old buffer from GetPixelBuffer still holds it, with the old pixels, and has
    // to ask again to see new drawing.
    buffer = std::move(newBuffer);
}

void BaseMemoryDrawContext::SetPremultiplied(bool newPremultiplied) {
    premultiplied = newPremultiplied;
    if (buffer)
        buffer->SetPremultiplied(premultiplied);
}

void BaseMemoryDrawContext::Clear() {
    if (buffer)
        buffer->Clear();
}

// Without a buffer, 1 leaves coordinates as they are when they are converted.
float BaseMemoryDrawContext::GetScaleFactor() const { return buffer ? buffer->GetScale() : 1; }

std::shared_ptr<DIBits> BaseMemoryDrawContext::CreateCompatibleBitmap() const {
    auto bitmap = DIBits::Create(buffer ? buffer->GetSize() : Size());
    // DrawBitmap compares this scale with that of its context to choose between blending directly
    // and stretching, so a snapshot has to carry it.
    bitmap->scale = GetScaleFactor();
    if (buffer)
        Blit::CopyPixelBufferToBitmap(*buffer, Rect::At({}, buffer->GetSize()), *bitmap, {}, false, 255);
    return bitmap;
}

void BaseMemoryDrawContext::SetClipRect(const Rect& rect) { clip = rect.Intersected(Rect::At({}, size)); }

Rect BaseMemoryDrawContext::GetDeviceClipRect() const {
    // Scales below 1 give a column and a row too many.
    return buffer ? ToDevice(clip).Intersected(Rect::At({}, buffer->GetSize())) : Rect();
}

// Without a buffer, the default target goes together with the default rectangle from
// GetDeviceClipRect. DrawRect and SetPixel pass both on without a check of their own.
Blit::PixelTarget BaseMemoryDrawContext::GetTarget() const {
    return buffer ? Blit::GetTarget(*buffer) : Blit::PixelTarget();
}

Rect BaseMemoryDrawContext::ToDevice(const Rect& rect) const {
    return rect.ScaledForDrawing(GetScaleFactor());
}

Point BaseMemoryDrawContext::ToDevice(Point point) const { return point.Scaled(GetScaleFactor()); }

void BaseMemoryDrawContext::DrawRect(const Rect& rect, ShapeStyle style, std::uint32_t colour,
                                     std::uint8_t opacity) {
    const Blit::PixelTarget target = GetTarget();
    const Rect deviceClip = GetDeviceClipRect(), deviceRect = ToDevice(rect.Moved(origin));
    if (style == ShapeStyle::Filled)
        return Raster::FillRect(target, deviceClip, deviceRect, MakeOpaque(colour), opacity);
    // The outline grows inwards, one frame per device pixel: at scale 2 there are two, the second
    // inset by 1. At 0.25 the rounded scale is 0, and the lower limit still gives one frame.
    const int thickness = std::max(RoundToInt(GetScaleFactor()), 1);
    for (int i = 0; i < thickness; ++i)
        Raster::FrameRect(target, deviceClip, deviceRect.Inset(i), MakeOpaque(colour), opacity);
}

void BaseMemoryDrawContext::DrawRoundRect(const Rect& rect, unsigned radius, ShapeStyle style,
                                          std::uint32_t colour, std::uint8_t opacity) {
    if (rect.IsEmpty() || !buffer)
        return;
    const auto corner = static_cast<float>(radius);
    const bool filled = style == ShapeStyle::Filled;
    // The empty rectangle was turned away above, so the shorter side isn't zero. With a side of
    // 20, a radius of 7 gives 0.35 and goes to Raster, while 10 gives 0.5 and goes to AGG.
    if (GetScaleFactor() == 1 &&
        corner / static_cast<float>(std::min(rect.GetWidth(), rect.GetHeight())) < 0.4f)
        return Raster::RoundRect(GetTarget(), GetDeviceClipRect(), rect.Moved(origin),
                                 static_cast<int>(radius), filled, MakeOpaque(colour), opacity);
    // From here on the rectangle is passed without origin or scale; the renderer has the context
    // to read them from.
    const AGGInlineRenderer renderer(this);
    if (filled)
        renderer->FillRoundRect(corner, corner, rect, WithAlpha(colour, opacity));
    else
        renderer->StrokeRoundRect(corner, corner, 1, 1, rect, WithAlpha(colour, opacity));
}

void BaseMemoryDrawContext::DrawRoundRectFrame(const Rect& rect, unsigned radius, unsigned thickness,
                                               std::uint32_t colour, std::uint8_t opacity) {
    // Only the rectangle is converted. At scale 2, a radius of 8 stays 8 pixels while a side of 20
    // points becomes about 40.
    Raster::RoundRectFrame(GetTarget(), GetDeviceClipRect(), ToDevice(rect.Moved(origin)),
                           static_cast<int>(radius), static_cast<int>(thickness), MakeOpaque(colour),
                           opacity);
}

void BaseMemoryDrawContext::DrawLine(Point from, Point to, std::uint32_t colour, bool antialiased,
                                     std::uint8_t opacity, float width) {
    if (!buffer)
        return;
    // Raster gets neither a width nor a scale, so only lines of width 1 at scale 1 can go there.
    if (!antialiased && width == 1 && GetScaleFactor() == 1)
        return Raster::DrawLine(GetTarget(), GetDeviceClipRect(), from + origin, to + origin,
                                MakeOpaque(colour), opacity);
    // A coordinate names a pixel, whose centre lies half a unit further: a line from 3 to 7 runs
    // from 3.5 to 7.5.
    const auto middle = [](int coordinate) { return static_cast<float>(coordinate) + 0.5f; };
    AGGInlineRenderer(this)->DrawLine(middle(from.m_x), middle(from.m_y), middle(to.m_x), middle(to.m_y),
                                      width, WithAlpha(colour, opacity));
}

void BaseMemoryDrawContext::DrawDottedLine(bool vertical, int position, int from, int to,
                                           std::uint32_t colour, std::uint8_t opacity) {
    if (!buffer)
        return;
    if (GetScaleFactor() != 1) {
        const auto across = static_cast<float>(position);
        const std::array<float, 2> along{static_cast<float>(from), static_cast<float>(to)},
            fixed{across, across};
        // The two arrays are the x and the y coordinates of both ends. A vertical line has the
        // same x twice and runs along y, a horizontal one the other way round.
        AGGInlineRenderer(this)->DrawDashedPolyline(1, {}, 1, vertical ? fixed : along,
                                                    vertical ? along : fixed, WithAlpha(colour, opacity));
        return;
    }
    const Rect area = GetDeviceClipRect();
    // The beginning before clipping, kept because it decides which positions get a dot.
    const int first = WrapAdd(from, vertical ? origin.m_y : origin.m_x);
    const int last =
        std::min(WrapAdd(to, vertical ? origin.m_y : origin.m_x), vertical ? area.bottom : area.right);
    int along = std::max(first, vertical ? area.top : area.left);
    // With a beginning of 3 and a clip rectangle from 10, the distance of 7 is odd, so the first
    // dot is at 11, as in 3, 5, 7, 9, 11. Without this step the dots would shift with the clip
    // rectangle and not join up after a partial repaint. The 64-bit difference can't overflow.
    along += (static_cast<std::int64_t>(along) - first) % 2 != 0 ? 1 : 0; // the dots stay where they were
    for (; along <= last; along += 2) {
        const Point dot = vertical ? Point{WrapAdd(position, origin.m_x), along}
                                   : Point{along, WrapAdd(position, origin.m_y)};
        // The loop is limited only along the line; the intersection drops dots that lie outside
        // the area across it.
        BlendRect(GetTarget(), Rect::At(dot, {1, 1}).Intersected(area), MakeOpaque(colour), opacity);
    }
}

void BaseMemoryDrawContext::SetPixel(Point point, std::uint32_t colour, std::uint8_t opacity) {
    // A point becomes a square: at scale 2 without an origin, the point 3, 4 fills columns 6 and 7
    // of rows 8 and 9.
    const int side = RoundToInt(GetScaleFactor());
    BlendRect(GetTarget(), Rect::At(ToDevice(point + origin), {side, side}).Intersected(GetDeviceClipRect()),
              MakeOpaque(colour), opacity);
}

void BaseMemoryDrawContext::DrawString(const Font& font, Point point, const String& text,
                                       std::uint32_t colour, std::uint8_t opacity) {
    // With alignment 0 both ways the text begins at the point, so the rectangle can be empty.
    DrawStringAligned(font, {}, point, text, colour, opacity, 0, 0);
}

void BaseMemoryDrawContext::DrawStringAligned(const Font& font, const Rect& rect, Point point,
                                              const String& text, std::uint32_t colour, std::uint8_t opacity,
                                              int horizontal, int vertical) {
    if (!buffer)
        return;
    // Centred text has its place from the rectangle.
    const Point offset{horizontal == 1 ? 0 : origin.m_x, vertical == 1 ? 0 : origin.m_y};
    // The rectangle always gets the origin, so adding it to the point too would move centred text
    // twice. With an origin of 10, 5 and text centred only across, the point moves by 0, 5 and the
    // rectangle by 10, 5. Unlike the blits, the font gets the clip rectangle in points.
    const Rect covered = font.DrawString(point + offset, text, MakeOpaque(colour), opacity, clip, buffer,
                                         {horizontal, vertical, rect.Moved(origin)});
    if (!covered.IsEmpty())
        NotifyTextDrawn(text, covered);
}

void BaseMemoryDrawContext::DrawImage(Image& image, Point point, std::uint8_t opacity) {
    const auto bitmap = FindBitmap(image, GetScaleFactor());
    // Dividing by the scale turns pixels into points: 64 pixels at scale 2 are 32 points. For a
    // fallback of scale 1 both numbers are the same, so the rectangle also fits the stretching,
    // which counts in the bitmap's own pixels.
    if (bitmap)
        DrawBitmap(*bitmap, Rect::At({}, bitmap->GetSize().Scaled(1 / bitmap->scale)), point, opacity);
}

void BaseMemoryDrawContext::DrawImagePart(Image& image, const Rect& source, Point point,
                                          std::uint8_t opacity) {
    if (const auto bitmap = FindBitmap(image, GetScaleFactor()))
        DrawBitmap(*bitmap, source, point, opacity);
}

void BaseMemoryDrawContext::DrawBitmap(const DIBits& bitmap, const Rect& source, Point point,
                                       std::uint8_t opacity) {
    if (!buffer)
        return;
    // The source's size in pixels becomes the destination's size in points: 32 pixels cover 32
    // points, which are 64 device pixels at scale 2. The point goes without the origin, because
    // Stretch adds it.
    if (bitmap.scale != GetScaleFactor())
        return DrawBitmapScaled(bitmap, source, Rect::At(point, source.GetSize()), opacity);
    const Rect area = GetDeviceClipRect();
    Blit::BlendBitmapToPixelBuffer(bitmap, ToDevice(source), *buffer, ToDevice(point + origin), opacity,
                                   &area);
}

void BaseMemoryDrawContext::DrawPixelBuffer(const Native::DIBSection& source, const Rect& rect, Point point,
                                            bool hasAlpha, std::uint8_t opacity) {
    if (!buffer)
        return;
    const Rect area = GetDeviceClipRect();
    const float scale = GetScaleFactor();
    // Position and size are scaled separately here, not through ToDevice, which uses
    // ScaledForDrawing for rectangles.
    Blit::BlendBitmap(source, Rect::At(rect.GetPosition().Scaled(scale), rect.GetSize().Scaled(scale)),
                      *buffer, ToDevice(point + origin), hasAlpha, opacity, &area);
}

void BaseMemoryDrawContext::DrawContextContent(const BaseMemoryDrawContext& context, const Rect& source,
                                               Point point, bool hasAlpha, std::uint8_t opacity) {
    // Null if the other context has no buffer yet; then nothing is drawn. The local pointer also
    // keeps the pixels alive during the call.
    const std::shared_ptr<Native::DIBSection> pixels = context.GetPixelBuffer();
    if (!buffer || !pixels)
        return;
    if (pixels->GetScale() != GetScaleFactor())
        return Stretch(Blit::GetSource(*pixels), pixels->GetSize(), source, Rect::At(point, source.GetSize()),
                       opacity, Blit::ScaleFilter::Box);
    const Rect area = GetDeviceClipRect();
    Blit::BlendBitmap(*pixels, ToDevice(source), *buffer, ToDevice(point + origin), hasAlpha, opacity, &area);
}

void BaseMemoryDrawContext::ComposeContextContent(const BaseMemoryDrawContext& context, const Rect& source,
                                                  Point point, bool hasAlpha, std::uint8_t opacity) {
    const std::shared_ptr<Native::DIBSection> pixels = context.GetPixelBuffer();
    // Neither point, origin nor clip rectangle is scaled. At scale 2 with an origin of 10, a point
    // of 5 lands on pixel 15, where DrawContextContent would put it on 30.
    if (buffer && pixels)
        Blit::BlendPixelBufferKeepAlpha(*pixels, source, *buffer, point + origin, hasAlpha, opacity, &clip);
}

void BaseMemoryDrawContext::DrawBitmapDithered(const DIBits& bitmap, const Rect& source, Point point,
                                               std::uint8_t opacity) {
    // Origin and clip rectangle count as device pixels here too.
    if (buffer)
        Blit::BlendBitmapDithered(bitmap, source, *buffer, point + origin, opacity, &clip);
}

void BaseMemoryDrawContext::DrawBitmapScaled(const DIBits& bitmap, const Rect& source,
                                             const Rect& destination, std::uint8_t opacity) {
    DrawBitmapScaledFiltered(bitmap, source, destination, opacity, Blit::ScaleFilter::Box);
}

void BaseMemoryDrawContext::DrawBitmapScaledFiltered(const DIBits& bitmap, const Rect& source,
                                                     const Rect& destination, std::uint8_t opacity,
                                                     Blit::ScaleFilter filter) {
    // Needs no check for a buffer, since Stretch makes it.
    Stretch(Blit::GetSource(bitmap), bitmap.GetSize(), source, destination, opacity, filter);
}

void BaseMemoryDrawContext::Stretch(Blit::PixelSource source, Size sourceSize, const Rect& sourceRect,
                                    const Rect& destination, std::uint8_t opacity, Blit::ScaleFilter filter) {
    // Keeps the blit from reading outside the source. The destination isn't cut along with it.
    const Rect from = sourceRect.Intersected(Rect::At({}, sourceSize));
    if (buffer && !from.IsEmpty())
        Blit::StretchBlit(source, from, GetTarget(), ToDevice(destination.Moved(origin)), GetDeviceClipRect(),
                          true, opacity, filter);
}

void MemoryDrawContext::FlushRects(std::span<const Rect> rects) {
    for (const Rect& rect : rects)
        FlushRect(rect);
    // Comes after the loop because it empties the size. The current clip rectangle stays, but any
    // set later is empty until SetSize.
    EndDrawing();
}

void MemoryDrawContext::NotifyTextDrawn(const String& text, const Rect& rect) {
    const RedrawDiagnostics& diagnostics = RedrawDiagnostics::Get();
    // The report is optional and comes before the check below, so it is made even when no text is
    // marked.
    if (diagnostics.report.function)
        diagnostics.report.function(diagnostics.report.context, nullptr, text.GetLength());
    if (!diagnostics.flag || !HotDraw::IsActive())
        return;
    // Clip rectangle and origin are state that the caller of DrawString goes on using, so both are
    // put back at the end.
    const Rect oldClip = GetClipRect();
    const Point oldOrigin = GetOrigin();
    SetClipRect(rect);
    // The covered rectangle already contains the origin, which DrawRect would add a second time.
    SetOrigin({});
    // Painted after the text and at full opacity, so it hides the text. DrawRect doesn't call
    // NotifyTextDrawn, so this can't recurse.
    DrawRect(rect, ShapeStyle::Filled, HotDraw::GetNextRed(), 255);
    SetClipRect(oldClip);
    SetOrigin(oldOrigin);
}

} // namespace UI
