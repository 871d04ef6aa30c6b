#include "Fennick/DrawContext.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DrawContext.h"

#include <cmath>

namespace Fennick {

namespace {

namespace Graphics = Platform::Graphics;
using Kelvane::ToCanvas;

Graphics::Rect ToCanvas(const Kelvane::Rect& rect) {
    return Graphics::Rect::FromXYWH(rect.x, rect.y, rect.width, rect.height);
}

Graphics::Canvas::CornerRadii ToCanvas(const Kelvane::CornerRadius& radius) {
    if (const float* const all = std::get_if<float>(&radius))
        return {*all, *all, *all, *all};
    return std::get<Graphics::Canvas::CornerRadii>(radius);
}

UI::BufferCanvas::Options GetOptions(const UI::DrawContext& context) {
    const UI::Rect clip = context.GetClipRect();
    const UI::Point origin = context.GetOrigin();
    return {Graphics::Rect::FromXYWH(static_cast<float>(clip.left), static_cast<float>(clip.top),
                                     static_cast<float>(clip.GetWidth()),
                                     static_cast<float>(clip.GetHeight())),
            Graphics::Point{static_cast<float>(origin.m_x), static_cast<float>(origin.m_y)}};
}

} // namespace

DrawContext::DrawContext(UI::DrawContext& classicContext)
    : canvas(Kelvane::MakeSkiaSurface(GetOptions(classicContext), classicContext.GetPixelBuffer())) {}

float DrawContext::GetScale() const { return canvas.GetBuffer() ? canvas.GetBuffer()->GetScale() : 1; }

void DrawContext::Clear() {
    if (canvas.GetBuffer())
        canvas.GetBuffer()->Clear();
}

void DrawContext::FillRect(const Kelvane::Rect& rect) { canvas->DrawRect(ToCanvas(rect), MakeFillPaint()); }

void DrawContext::FillRoundedRect(const Kelvane::Rect& rect, const Kelvane::CornerRadius& radius) {
    canvas->DrawRoundedRect(ToCanvas(rect), ToCanvas(radius), MakeFillPaint());
}

void DrawContext::FillRectWithGradient(const std::vector<Kelvane::Color>& colors, const Kelvane::Rect& rect,
                                       Kelvane::Point start, Kelvane::Point end) {
    Graphics::Paint paint = MakeFillPaint();
    paint.gradient = Graphics::LinearGradient{ToCanvas(start), ToCanvas(end), {}};
    for (const Kelvane::Color& color : colors)
        paint.gradient->colors.push_back(Kelvane::MakeSkiaColor(color));
    canvas->DrawRect(ToCanvas(rect), paint);
}

void DrawContext::FillOval(const Kelvane::Rect& rect) { canvas->DrawOval(ToCanvas(rect), MakeFillPaint()); }

void DrawContext::StrokeRect(const Kelvane::Rect& rect) {
    canvas->DrawRect(ToCanvas(rect), MakeStrokePaint());
}

void DrawContext::StrokeRoundedRect(const Kelvane::Rect& rect, const Kelvane::CornerRadius& radius) {
    canvas->DrawRoundedRect(ToCanvas(rect), ToCanvas(radius), MakeStrokePaint());
}

void DrawContext::StrokeOval(const Kelvane::Rect& rect) {
    canvas->DrawOval(ToCanvas(rect), MakeStrokePaint());
}

void DrawContext::DrawPoint(Kelvane::Point point) { canvas->DrawPoint(ToCanvas(point), MakeStrokePaint()); }

void DrawContext::DrawLine(Kelvane::Point start, Kelvane::Point end) {
    canvas->DrawLine(ToCanvas(start), ToCanvas(end), MakeStrokePaint());
}

void DrawContext::DrawLines(const std::vector<Segment>& segments) {
    const Graphics::Paint paint = MakeStrokePaint();
    for (const auto& [start, end] : segments)
        canvas->DrawLine(ToCanvas(start), ToCanvas(end), paint);
}

void DrawContext::DrawImage(const Kelvane::Image& image, Kelvane::Point point) {
    const Kelvane::Size size = image.GetSize();
    DrawImage(image, Kelvane::Rect::At({}, size), Kelvane::Rect::At(point, size));
}

void DrawContext::DrawImage(const Kelvane::Image& image, const Kelvane::Rect& source, Kelvane::Point point) {
    DrawImage(image, source, Kelvane::Rect::At(point, image.GetSize()));
}

void DrawContext::DrawImage(const Kelvane::Image& image, const Kelvane::Rect& source,
                            const Kelvane::Rect& target) {
    const float scale = GetScale();
    const Graphics::ImagePointer bitmap = image.GetImageForScale(scale);
    if (!bitmap)
        return;
    Graphics::Paint paint;
    paint.color = static_cast<Graphics::Color>(std::lround(opacity * 255) & 255) << 24;
    if (const auto& tint = image.GetTint())
        paint.tint = Graphics::Tint{tint->red, tint->green, tint->blue};

    // In the bitmap's own pixels, so that the borders of a nine-patch keep their size.
    const auto toPixels = [&](const Kelvane::Rect& rect) {
        return Graphics::Rect::FromXYWH(rect.x * scale, rect.y * scale, rect.width * scale,
                                        rect.height * scale);
    };
    canvas->Save();
    canvas->Scale(1 / scale, 1 / scale);
    if (const auto& insets = image.GetStretchInsets()) {
        const auto edge = [&](int points) { return static_cast<int>(static_cast<float>(points) * scale); };
        canvas->DrawNinePatch(bitmap,
                              {edge(insets->left), edge(insets->top),
                               bitmap->GetWidth() - edge(insets->right),
                               bitmap->GetHeight() - edge(insets->bottom)},
                              toPixels(target), paint);
    } else {
        canvas->DrawImage(bitmap, toPixels(source), toPixels(target), paint);
    }
    canvas->Restore();
}

void DrawContext::DrawText(const Kelvane::Typeface& typeface, const std::string& text, Kelvane::Point point,
                           TextAlign align) {
    Graphics::Font font{Kelvane::ResolveTypeface(typeface), typeface.size};
    const std::string& prepared = PrepareText(text, font, typeface);
    canvas->DrawText(prepared, ToCanvas(point), font, MakeStrokePaint(), align);
}

void DrawContext::DrawText(const Kelvane::SingleFamilyFont& font, const String& text, Kelvane::Point point,
                           TextAlign align) {
    canvas->DrawText(text.GetView(), ToCanvas(point), {Kelvane::MakeSkTypeface(font), font.size},
                     MakeStrokePaint(), align);
}

Kelvane::Size DrawContext::MeasureText(const Kelvane::Typeface& typeface, const std::string& text) {
    const Graphics::Rect bounds =
        Graphics::Font{Kelvane::ResolveTypeface(typeface), typeface.size}.GetTextBounds(text);
    return {bounds.GetWidth(), bounds.GetHeight()};
}

} // namespace Fennick
